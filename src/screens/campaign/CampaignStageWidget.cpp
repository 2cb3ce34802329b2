/*
 * Lists the stages of a chapter and opens the panel of the one that is picked. Initialization and
 * a change of chapter both lead to OnSetList, which loads the stages, has FillList build the rows,
 * and scrolls to a fitting stage. The rows, stages_ and picked_ share one index, so rows and
 * stages have to be replaced together. When the player's data changes, the rows are filled again
 * from the same stages, without moving the list.
 */
#include "screens/campaign/CampaignStageWidget.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/Global.h"
#include "player/HotTime.h"
#include "player/MonsterHunt.h"
#include "player/NotificationManager.h"
#include "screens/campaign/CampaignChapters.h"
#include "ui/UIManager.h"

using UIExtension::Table::MonsterHunt::ConditionFunction;

ComponentParts CampaignStageWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignStageWidget, _campaignListItemElement, _listGrid, _chapternameText, _campaignChapterButtons,
              _campaignStageRewardWidget, _campaignStageInfoWidget, _hotTimeEventModule, _hotTimeText);
  return {fields, {}};
}

void CampaignStageWidget::InitializeWidget(const Value& campaignData) {
  const auto* const data = campaignData.Get<CampaignData>();
  if (!data) return;
  Widget::InitializeWidget(campaignData);
  // The panel has to be ready before OnSetList below, because that may select a stage at once.
  if (_campaignStageInfoWidget) _campaignStageInfoWidget->InitializeWidget();
  _huntType = data->_huntType;
  // A target chapter of 0 or less means none was asked for, so the last one played of this hunt
  // type is taken. _huntType must be set before this line.
  _chapterid = data->_target_ChapterId > 0 ? data->_target_ChapterId : CampaignChapters::LastPlayed(_huntType);
  OnSetList(data->_target_index);
}

void CampaignStageWidget::FinalizeWidget() {
  SlideSection::FinalizeWidget();
  if (_campaignStageInfoWidget) _campaignStageInfoWidget->FinalizeWidget();
}

void CampaignStageWidget::OnChapterChange(int chapterId) {
  // Closes while stages_ still belongs to the old chapter, since the open panel's index refers to
  // it.
  Close();
  _chapterid = chapterId;
  OnSetList(CampaignData::kNone);
}

// ---- The list

void CampaignStageWidget::OnSetList(int targetGroup) {
  stages_ = CampaignChapters::StagesOf(_huntType, _chapterid);
  FillList();
  if (_backdrop && !stages_.empty()) _backdrop->Show(stages_.front()->Area_ID);
  const auto isWanted = [=](const Stage& stage) {
    // With a target only that group fits. Without one, each released stage does, and the backward
    // search below then takes the last of them.
    return targetGroup > 0 ? stage->HuntGroup == targetGroup : ConditionFunction::CheckRelease(*stage);
  };
  // An empty chapter ends here, because place 0 would have no row or stage behind it.
  if (_campaignListItemElementArray.empty()) return;
  const auto found = std::find_if(stages_.rbegin(), stages_.rend(), isWanted);
  // Turns the reverse iterator into a forward index. With 5 stages of which the first 3 are
  // released, the search stops after 2 steps, and 5 - 2 - 1 gives 2. If nothing fits, the first
  // row is used.
  const auto place = found == stages_.rend() ? 0 : static_cast<std::size_t>(stages_.rend() - found - 1);
  const Ref<CampaignListItemElement> element = _campaignListItemElementArray[place];
  if (_listGrid) _listGrid->SetPosition({0, element->Host()->Get<Box>()->Position().y});
  // A stage with a boss can be fought again, one without only until it is cleared. A stage found
  // without a target is scrolled to but not opened.
  const bool canFight = stages_[place]->Hunt_SubType != 0 || !IsStageCleared(stages_[place]->HuntGroup);
  if (targetGroup > 0 && canFight) element->OnSelect();
}

// The numbers count the stages with a boss.
void CampaignStageWidget::FillList() {
  const int power = DataExtension::GetPartyCombatPower();
  _campaignListItemElementArray =
      Global::UIManager()->GetListElementArray(_campaignListItemElement, static_cast<int>(stages_.size()));
  int number = 0;
  for (std::size_t i = 0; i < _campaignListItemElementArray.size(); ++i) {
    // A stage without a boss gets the number of the last boss before it: normal, boss, normal,
    // boss gives 0, 1, 1, 2.
    if (stages_[i]->Hunt_SubType != 0) ++number;
    // The row remembers its index, not its stage. That holds because OnSetList, which replaces
    // stages_, fills the rows again right away.
    const auto pick = [this, i](const Stage&) { Open(static_cast<int>(i)); };
    _campaignListItemElementArray[i]->Set(number, stages_[i], power, {this, pick});
  }
  const std::vector<int> chapters = CampaignChapters::Of(_huntType);
  for (const auto& button : _campaignChapterButtons) {
    if (button) button->Set(chapters, _chapterid, {this, &CampaignStageWidget::OnChapterChange});
  }
  if (_campaignStageRewardWidget) _campaignStageRewardWidget->Set(_chapterid);
  using TBL::HuntTable::ChapterInfo;
  const auto chapter = ChapterInfo::FindIf([this](const auto& row) { return row.ChapterID == _chapterid; });
  if (chapter) SetText(_chapternameText, chapter->ChapterName);
  if (_huntType == HuntType::Hard) {
    Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_campaign_hard, _chapterid);
  }
  ShowHotTime();
}

void CampaignStageWidget::ShowHotTime() {
  const auto hotTime = FindHotTime(_chapterid);
  // Passes 0 when no hot time runs, so that the mark of an earlier chapter does not stay.
  if (_hotTimeEventModule) _hotTimeEventModule->CheckHotTime(hotTime ? hotTime->EventType_ID : 0);
  SetActive(_hotTimeText, hotTime != nullptr);
  if (hotTime) SetText(_hotTimeText, "x" + Numbers::Write(hotTime->Event_RatioExp));
}

// What was just cleared or bought may have opened others.
void CampaignStageWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (IsActive) {
    FillList();
    // FillList fetches the rows anew, so the mark has to be set again afterwards.
    Mark(picked_);
  }
  Widget::OnCSChangeGameDataTable(modifiedDataTypes);
}

// ---- A stage

void CampaignStageWidget::FillPanel(int index) {
  Mark(index);
  if (_campaignStageInfoWidget) _campaignStageInfoWidget->Set(stages_[static_cast<std::size_t>(index)]);
}

void CampaignStageWidget::Mark(int index) {
  // The index is kept for the next refill. The value -1 matches no row and so clears each mark.
  picked_ = index;
  for (int i = 0; i < std::ssize(_campaignListItemElementArray); ++i) {
    const auto& element = _campaignListItemElementArray[static_cast<std::size_t>(i)];
    if (element) element->Mark(i == index);
  }
}
