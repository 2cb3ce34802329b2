/*
 * Lists the rewards for reaching levels, lets the player take them, and celebrates a new level.
 * LevelUpEventWidget pairs table rows with elements; a press on an element's button passes the
 * row's ID up to the widget, which sends the request and shows the reward once the server agrees.
 * The answer itself redraws nothing: the marks follow when the player's data changes and Set runs
 * again. LevelUpWidget stands apart and closes itself after 2.5 seconds or on an "Exit" trigger.
 */
#include "screens/shops/LevelUpEventWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "network/requests/QuestRequests.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/Quests.h"
#include "screens/shops/EventRewards.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using UIExtension::TextExtension;

// Shared by the list and the reward message, so that both name a level in the same words.
static std::string TitleOf(const TBL::EventSystemTable::LevelReward& row) {
  return StringUtil::Format(TextExtension::GetText(160423), row.Level);
}

// ---- A level

ComponentParts LevelUpEventElement::Parts() {
  using Element = LevelUpEventElement;
  static constexpr Member fields[] =
      MEMBERS(Element, _rewardItemElement, _titleText, _completeMark, notifyMark, _buttonUIModule);
  return {fields, {}};
}

void LevelUpEventElement::Set(LevelReward::Handle row, Callback<int> action) {
  using Database::game::t_event_system_level_up_reward;
  tbl_LevelReward_ = std::move(row);
  action_ = std::move(action);
  SetText(_titleText, TitleOf(*tbl_LevelReward_));
  const auto reward = RewardOf(*tbl_LevelReward_, eRewardItemType::LevelEvent);
  // The element has room for the first thing of a reward, and gets null where the reward is empty;
  // the message after a claim is given the whole of it.
  if (_rewardItemElement) _rewardItemElement->Set(reward->Count() > 0 ? &reward->GetList()[0] : nullptr);
  // Being in the player's list is proof enough that the reward was taken; nothing else of the
  // found row is read.
  const bool isReceived = FindRow(Global::DataManager()->GameDataTable()->m_t_event_system_level_up_reward_List,
                                  &t_event_system_level_up_reward::index, tbl_LevelReward_->ID) != nullptr;
  SetActive(_completeMark, isReceived);
  Set_buttonUIModule(isReceived);
}

// Needs tbl_LevelReward_, so Set stores the row first. For a reward of level 10, a player of level
// 9 sees a locked button, one of level 10 an open button with the notify mark, and after the claim
// both are hidden.
void LevelUpEventElement::Set_buttonUIModule(bool isReceived) {
  constexpr int kLevelTooLow = 160443;
  if (!_buttonUIModule) return;
  const bool isReached = Global::DataManager()->GameDataTable()->m_t_character->level >= tbl_LevelReward_->Level;
  SetActive(_buttonUIModule, !isReceived);
  SetActive(notifyMark, isReached && !isReceived);
  if (!isReached) return _buttonUIModule->Lock(TextExtension::GetText(kLevelTooLow));
  _buttonUIModule->SetButtonAction(true, {this, &LevelUpEventElement::RequestLevelUpReward});
}

// ---- All of them

ComponentParts LevelUpEventWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(LevelUpEventWidget, _levelUpEventElement);
  return {fields, {}};
}

void LevelUpEventWidget::InitializeWidget(const Value& data) {
  Set();
  Widget::InitializeWidget(data);
}

void LevelUpEventWidget::Set() {
  const auto& rows = LevelUpEventElement::LevelReward::All();
  if (rows.empty()) return;
  const auto elements = Global::UIManager()->GetListElementArray(_levelUpEventElement, static_cast<int>(rows.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) {
    elements[i]->Set(rows[i], {this, &LevelUpEventWidget::RequestLevelUpReward});
  }
}

void LevelUpEventWidget::RequestLevelUpReward(int index) {
  Requests<QuestRequests>().RequestLevelUpReward(index, {this, &LevelUpEventWidget::ReceiveLevelUpReward},
                                                 ShowFailure());
}

void LevelUpEventWidget::ReceiveLevelUpReward(int index, bool success) {
  const auto row = LevelUpEventElement::LevelReward::Find(index);
  if (success && row) Global::UIManager()->ShowRewards(TitleOf(*row), RewardOf(*row, eRewardItemType::LevelEvent));
}

// ---- A new level

ComponentParts LevelUpWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(LevelUpWidget, _obj, _uIAnimationTrigger, _levelText);
  return {fields, {}};
}

void LevelUpWidget::InitializeWidget(const Value& data) {
  if (_uIAnimationTrigger) _uIAnimationTrigger->RegAction({this, &LevelUpWidget::OnExitTrigger});
  SetText(_levelText, StringUtil::Format("{0:n0}", Global::DataManager()->GameDataTable()->m_t_character->level));
  Widget::InitializeWidget(data);
  SetActive(_obj, true);
  // Ends a wait left from an earlier opening, which would otherwise close this one too soon, and
  // so has to come before the new wait starts.
  StopTasks(this);
  StartCustomCoroutine(Leave());
}

// Its layout moves by itself and raises no event.
Task LevelUpWidget::Leave() {
  co_await Seconds(2.5);
  OnExitTrigger("Exit");
}

void LevelUpWidget::OnExitTrigger(const std::string& trigger) {
  if (trigger == "Exit") OnRemoveSelf();
}

void LevelUpWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  Global::NotificationManager()->EventNotifyRefresh();
}
