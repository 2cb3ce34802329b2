/*
 * Lists the exploration areas and shows the panel of the one that is picked. Each element works
 * out its state in Set, from the area's row, the player's progress and the mission found for that
 * area. From then on Update counts the time down and moves the element to Finished by itself. A
 * touch runs the action that the section gave, which calls Open with the area's id, while
 * FillPanel moves the mark and hands the area's row to the panel. An element needs its first Set
 * before a touch or Area() is of use, since both work on the row stored there.
 */
#include "screens/campaign/CampaignExplorationWidget.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/LockTexts.h"
#include "player/MonsterHunt.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/CampaignData.h"

using TBL::HuntTable::ChapterInfo;
using UIExtension::TextExtension;
using enum ContentsConditionsAttrib;

// The chapter that has to be cleared for the area. It is empty if no row has that id, so test it
// before use.
static ChapterInfo::Handle ChapterOf(const ExplorationArea& area) {
  return ChapterInfo::FindIf([&](const auto& chapter) { return chapter.ChapterID == area->Clear_ChaterID; });
}

// ---- An area

ComponentParts CampaignExplorationListElement::Parts() {
  using Element = CampaignExplorationListElement;
  static constexpr Member fields[] =
      MEMBERS(Element, _areaImage, _areaTitleText, _explorationStateText, _explorationProgressingObj,
              _explorationProgressingTimeText, _newNotifyImage, _NotifyImage, _buttonUIModule);
  return {fields, {}};
}

// Can run again on the same element when the game data changes, so the old mission is dropped
// first. A closed area looks up none, and Update then leaves it alone.
void CampaignExplorationListElement::Set(const ExplorationArea& row, Callback<int> action) {
  row_ = row;
  action_ = std::move(action);
  mission_ = nullptr;
  SetText(_areaTitleText, row->LocalMissionName);
  UIExtension::ImageExtension::SetSprite(_areaImage, row->Icon_Path);
  const bool isOpen = GetIsAreaOpen();
  if (isOpen) mission_ = FindExploration(row->LocalMissionID);
  SetExplorationStateText(mission_ ? State::Running : isOpen ? State::Ready : State::Locked);
  SetActive(_newNotifyImage, state_ == State::Ready && Badges::IsNew(new_campaign_exploration, row->LocalMissionID));
  // A mission found above was set to Running even if its time is already up. This call shows the
  // clock at once, or goes on to Finished.
  Update();
}

// Says also what is in the way.
bool CampaignExplorationListElement::GetIsAreaOpen() {
  // Without a button the area counts as closed, so it shows as Locked and gets no mission.
  if (!_buttonUIModule) return false;
  const auto chapter = ChapterOf(row_);
  if (!chapter) {
    _buttonUIModule->SetButtonAction(false, {});
    return false;
  }
  const auto lock = [this](std::string why) {
    _buttonUIModule->Lock(std::move(why));
    return false;
  };
  // Other builds open every area whose chapter exists. The level is tested before the boss, so a
  // player who lacks both is told about the level. With OpenConditionLV 20, level 19 is locked and
  // level 20 passes.
  if (Global::GameManager()->Setting()->buildConfig == BuildConfig::RELEASE) {
    const int level = Global::DataManager()->GameDataTable()->m_t_character->level;
    if (level < chapter->OpenConditionLV) return lock(OpensAtLevel(chapter->OpenConditionLV));
    // Where no boss is found for the chapter, the level alone decides.
    const auto* const boss = FindChapterBoss(row_->Clear_ChaterID);
    if (boss && !IsStageCleared(boss->HuntGroup)) return lock(ClearFirst(chapter->ChapterName));
  }
  _buttonUIModule->SetButtonAction(true, {this, &CampaignExplorationListElement::OnExplorationInfo});
  return true;
}

void CampaignExplorationListElement::SetExplorationStateText(State state) {
  constexpr int kClearFirst = 130380, kReady = 130379, kRunning = 130387, kFinished = 130378;
  state_ = state;
  std::string text;
  if (state == State::Locked) {
    const auto chapter = ChapterOf(row_);
    if (chapter) text = TextExtension::GetText(kClearFirst, chapter->ChapterName);
  } else {
    text = TextExtension::GetText(state == State::Ready ? kReady : state == State::Running ? kRunning : kFinished);
  }
  // The state's value is the index of its text: Locked 0, Ready 1, Running 2, Finished 3. The
  // order of the enum and of the linked texts must stay the same.
  for (std::size_t i = 0; i < _explorationStateText.size(); ++i) {
    const bool isShown = i == static_cast<std::size_t>(state);
    SetActive(_explorationStateText[i], isShown);
    if (isShown) SetText(_explorationStateText[i], text);
  }
  SetActive(_NotifyImage, state == State::Finished);
  // Takes away the clock of the former state. For Running, the next Update brings it back.
  ShowTime("");
}

void CampaignExplorationListElement::ShowTime(std::string time) {
  SetActive(_explorationProgressingObj, !time.empty());
  SetText(_explorationProgressingTimeText, std::move(time));
}

void CampaignExplorationListElement::Update() {
  // Once Finished, there is nothing left to count, so the texts aren't set again on each update.
  if (!mission_ || state_ == State::Finished) return;
  const TimeSpan left = mission_->expire_date - Global::NetworkManager()->Now();
  // Exactly zero ticks left already counts as finished.
  if (left.Ticks() > 0) {
    ShowTime(UIExtension::ClockText(left));
  } else {
    SetExplorationStateText(State::Finished);
  }
}

// Looking at the area is what ends its new mark. That is saved under the area's id, and the image
// is hidden here without waiting for another Set.
void CampaignExplorationListElement::OnExplorationInfo() {
  action_(row_->LocalMissionID);
  Global::NotificationManager()->SaveNewContentsCondition(new_campaign_exploration, row_->LocalMissionID);
  SetActive(_newNotifyImage, false);
}

// Remembers the answer too, because OnCSChangeGameDataTable has to restore the mark after Set has
// bound the button anew.
void CampaignExplorationListElement::SetPicked(int areaId) {
  isPicked_ = row_ && row_->LocalMissionID == areaId;
  if (_buttonUIModule) _buttonUIModule->SetChosen(isPicked_);
}

void CampaignExplorationListElement::OnCSChangeGameDataTable(const ChangedNames&) {
  if (!row_) return;
  const bool wasPicked = isPicked_;
  // The action is passed by value, so Set gets a copy and can move it back into the same field.
  Set(row_, action_);
  if (wasPicked) SetPicked(row_->LocalMissionID);  // its panel is still shown
}

// ---- The section

ComponentParts CampaignExplorationWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignExplorationWidget, _campaignExplorationListElement, _campaignExplorationSettingWidget);
  return {fields, {}};
}

void CampaignExplorationWidget::InitializeWidget(const Value& campaignData) {
  const auto* const data = campaignData.Get<CampaignData>();
  const int target = data ? data->_target_index : CampaignData::kNone;
  SlideSection::InitializeWidget(campaignData);
  const auto areas = ExplorationArea::element_type::All();
  elements_ = Global::UIManager()->GetListElementArray(_campaignExplorationListElement, static_cast<int>(areas.size()));
  for (std::size_t i = 0; i < elements_.size(); ++i) {
    elements_[i]->Set(areas[i], {this, [this](int areaId) { Open(areaId); }});
  }
  // Once all are there: this opens the panel, or says why it can't.
  for (const auto& element : elements_) {
    if (element->Area()->LocalMissionID == target && element->_buttonUIModule) element->_buttonUIModule->OnClick();
  }
}

void CampaignExplorationWidget::FinalizeWidget() {
  SlideSection::FinalizeWidget();
  if (_campaignExplorationSettingWidget) _campaignExplorationSettingWidget->FinalizeWidget();
}

// Goes through all elements, not just the picked one, so that the former one loses its mark.
void CampaignExplorationWidget::FillPanel(int areaId) {
  for (const auto& element : elements_) {
    element->SetPicked(areaId);
    const bool isIt = element->Area()->LocalMissionID == areaId;
    if (isIt && _campaignExplorationSettingWidget) _campaignExplorationSettingWidget->InitializeWidget(element->Area());
  }
}

void CampaignExplorationWidget::ClearMarks() {
  for (const auto& element : elements_) element->SetPicked(CampaignData::kNone);
}
