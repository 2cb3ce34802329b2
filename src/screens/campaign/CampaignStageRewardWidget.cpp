/*
 * Shows how many stars a chapter has earned and the reward tiers they unlock, and lets the player
 * take a tier or look at it beforehand. The chapter's widget adds up the stars and hands each tier
 * element the total, from which the element works out its state. A click returns that state with
 * the tier: an unreached tier opens the preview window, a reached one is requested from the
 * server. After a successful answer the rewards are shown and the chapter is filled again, which
 * moves the tier to its new state.
 */
#include "screens/campaign/CampaignStageRewardWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/SingleGameRequests.h"
#include "player/MonsterHunt.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "screens/campaign/CampaignRewards.h"
#include "tables/TableIndex.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/CampaignData.h"

using TBL::HuntTable::ChapterInfo;
using TBL::HuntTable::MonsterHunt;
using UIExtension::TextExtension;

static constexpr int kTitleMessage_Campaign = 110235, kHelpMessage_Campaign = 130347, kTitleMessage_Mission = 160458,
                     kHelpMessage_Mission = 160459;

// ---- A tier

ComponentParts CampaignStageRewardElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignStageRewardElement, _text, _campaignStageRewardStatesObject, _button);
  static constexpr NamedOperation operations[] = {OPERATION(CampaignStageRewardElement, OnClick)};
  return {fields, operations};
}

// The stars passed in are the whole chapter's, not one stage's. The state is worked out once here
// and kept until the next Set, so the caller has to set the element again when stars or taken
// rewards change.
void CampaignStageRewardElement::Set(const Tier& tier, int stars,
                                     Callback<CampaignStageRewardState, const Tier&> action) {
  using enum CampaignStageRewardState;
  using Database::game::t_hunt_stage_reward;
  tier_ = tier;
  action_ = std::move(action);
  SetText(_text, std::to_string(tier->StarReward_NeedStar));
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto taken = FindRow(player.m_t_hunt_stage_reward_List, &t_hunt_stage_reward::reward_id, tier->StarReward_ID);
  // A taken tier counts as clear whatever the stars. For a tier that needs 10 stars and has no row
  // yet, 12 stars give able and 9 give disable.
  state_ = taken ? clear : stars >= tier->StarReward_NeedStar ? able : disable;
  // The enum value is used as the index, so the objects in the scene must stand in the order able,
  // disable, clear. Reordering the enum would show the wrong one.
  ShowOnly(_campaignStageRewardStatesObject, static_cast<int>(state_));
}

void CampaignStageRewardElement::OnClick() {
  // Clicks before the first Set are ignored, since there is neither a tier nor an action yet.
  if (tier_) action_(state_, tier_);
}

// ---- A chapter's

ComponentParts CampaignStageRewardWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignStageRewardWidget, _userClearedPointText, _gauge, _campaignStageRewardElement);
  return {fields, {}};
}

void CampaignStageRewardWidget::Set(int chapterId) {
  _chapterId = chapterId;
  std::vector<Tier> tiers = ChapterInfo::All();
  // The table holds one row for each tier of each chapter, so the chapter's tiers are those that
  // remain, still in table order.
  std::erase_if(tiers, [=](const Tier& tier) { return tier->ChapterID != chapterId; });
  int stars = 0, highest = 0;
  for (const MonsterHunt* stage : TableIndex<&MonsterHunt::ChapterID>::Find(chapterId)) {
    stars += UIExtension::Table::MonsterHunt::Function::GetClearPoint(*stage);
  }
  // The highest requirement serves as the full mark. With tiers at 10, 20 and 30 stars and 12
  // earned, the text reads 12/30 and the gauge stands at 0.4.
  for (const Tier& tier : tiers) highest = std::max(highest, tier->StarReward_NeedStar);
  for (std::size_t i = 0; i < _campaignStageRewardElement.size(); ++i) {
    // Elements beyond the number of tiers are hidden, so a chapter with fewer tiers than the last
    // one leaves no old tier on screen.
    const bool exists = i < tiers.size();
    SetActive(_campaignStageRewardElement[i], exists);
    if (exists) {
      _campaignStageRewardElement[i]->Set(tiers[i], stars, {this, &CampaignStageRewardWidget::OnReceiveitems});
    }
  }
  SetText(_userClearedPointText, fmt::format("{}/{}", stars, highest));
  // A chapter without tiers has a highest value of 0, and the test keeps that from becoming a
  // division by zero.
  if (_gauge) _gauge->fillAmount = highest > 0 ? static_cast<float>(stars) / static_cast<float>(highest) : 0;
}

// A tier that was taken already matches neither branch, so clicking it does nothing.
void CampaignStageRewardWidget::OnReceiveitems(CampaignStageRewardState state, const Tier& tier) {
  if (state == CampaignStageRewardState::disable) {
    Global::PageManager()->AddWidget("Widgets/CampaignStageRewardWindowWidget",
                                     CampaignStageRewardInfoClass{GetRewardCollection(*tier)});
  } else if (state == CampaignStageRewardState::able) {
    Requests<SingleGameRequests>().RequestSingleGameStageReward(
        tier->StarReward_ID, {this, &CampaignStageRewardWidget::ReceivedSingleGameStageReward}, ShowFailure());
  }
}

void CampaignStageRewardWidget::ReceivedSingleGameStageReward(bool isDone, int tierId) {
  if (!isDone) return;
  if (const auto tier = ChapterInfo::Find(tierId)) {
    Global::UIManager()->ShowRewards(TextExtension::GetText(kTitleMessage_Campaign),
                                     std::make_shared<RewardItemCollection>(GetRewardCollection(*tier)));
  }
  // Reads the taken rewards again for the same chapter. It runs even if the tier from the answer
  // is not in the table, when no rewards are shown.
  Set(_chapterId);
}

// ---- The window

ComponentParts CampaignStageRewardWindowWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignStageRewardWindowWidget, _rewardItemUIModule, EffectObject, NotEnoughText, _titleText, _helpText);
  return {fields, {}};
}

void CampaignStageRewardWindowWidget::InitializeWidget(const Value& rewardInfo) {
  const auto* const info = rewardInfo.Get<CampaignStageRewardInfoClass>();
  // A value of another type closes the window before the base class is initialized with it.
  if (!info) return OnRemoveSelf();
  Widget::InitializeWidget(rewardInfo);
  const bool isMission = info->_parentPageType == CampaignStageRewardInfoClass::eParentPageType::Mission;
  SetText(_titleText, TextExtension::GetText(isMission ? kTitleMessage_Mission : kTitleMessage_Campaign));
  SetText(_helpText, TextExtension::GetText(isMission ? kHelpMessage_Mission : kHelpMessage_Campaign));
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(info->_collection);
  // The effect and the "not enough" text exclude each other, and both follow the same flag.
  SetActive(EffectObject, info->_isRewardState);
  SetActive(NotEnoughText, !info->_isRewardState);
}

Task CampaignStageRewardWindowWidget::RemoveDelay() {
  co_await Seconds(3);
  OnRemoveSelf();
}
