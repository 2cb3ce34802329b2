/*
 * Fills the panel of one stage, or of a hunt mission with its linked stage, and starts a battle or
 * a ticket run from it. Both Set overloads first store stage_ and battleType_, because the helpers
 * that fill texts, monsters, rewards, stars and ticket buttons read stage_ rather than a
 * parameter. Playing goes from the start button through StartIngame to a request, and the battle
 * begins when the answer allows it. Ticket runs are checked here before they are requested, and
 * their result opens a widget of its own.
 */
#include "screens/campaign/CampaignStageInfoWidget.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "network/BattleResultData.h"
#include "network/requests/SingleGameRequests.h"
#include "player/MonsterHunt.h"
#include "player/OpeningHours.h"
#include "protocol/Collection.h"
#include "protocol/Containers.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "screens/campaign/CampaignBattle.h"
#include "screens/campaign/CampaignRewards.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/rewards/Rewards.h"

using UIExtension::TextExtension;
using UIExtension::Table::MonsterHunt::Function;

ComponentParts CampaignStageInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignStageInfoWidget, _starMarkObject, StarMarks, _stageTitleText, _moppingUpItemText,
              _moppingUpButtonObject, _moppingUp1Button, _moppingUp10Button, _campaignStartButtonUIModule,
              _huntStage_boss_RewardObject, _classRewardItemElement, _classRewardClearObject,
              _Stage_Boss_rewardItemUIModule, _huntStage_normal_RewardObject, _stage_normal_rewardItemUIModule,
              _huntMissionRewardObject, _MissionItemUIModule, _stage_mission_rewardItemUIModule);
  return {fields, {}};
}

// ---- What is shown

void CampaignStageInfoWidget::Set(const Stage& stage) {
  // A null stage leaves the panel as it was, with the earlier stage still in stage_.
  if (!stage) return;
  stage_ = stage;
  battleType_ = BattleTypeOf(*stage);
  Show(stage->Hunt_Title, stage->Hunt_Description);
  if (_campaignStartButtonUIModule) {
    _campaignStartButtonUIModule->SetHuntPlayButton(stage_, {this, [this](const Stage&) { StartIngame(); }});
  }
  SetRewardItems(nullptr);
  SetClearPoint(true);
  SetmoppingUpItem(true);
  // The stage is captured by value, so a refresh repeats this whole method for the same stage and
  // picks up new stars, tickets and entries.
  RegRefreshAction({this, [this, stage] { Set(stage); }});
}

void CampaignStageInfoWidget::Set(const Mission& mission) {
  if (!mission) return;
  // The linked stage may not be found. The mission's texts are still shown then, but without
  // monsters, rewards or ticket buttons, and the start button is locked.
  stage_ = TBL::HuntTable::MonsterHunt::Find(mission->LinkHuntGroup_ID);
  battleType_ = IngameBattleType::HuntMission;
  const bool isPlayable = GetHuntMissionPlayable();
  Show(mission->HuntMissionTitle, mission->HuntMissionDescription);
  if (const auto& button = _campaignStartButtonUIModule) {
    if (!stage_) {
      button->Lock(NotOpenYet());
    } else if (isPlayable) {
      // A playable mission still goes through the stage's own conditions, so too little stamina or
      // a level limit can hold it back here as well.
      button->SetHuntPlayButton(stage_, {this, [this](const Stage&) { StartIngame(); }});
    } else {
      button->SetMissionLock(stage_);
    }
  }
  SetRewardItems(mission);
  SetClearPoint(false);
  SetmoppingUpItem(isPlayable);
  RegRefreshAction({this, [this, mission] { Set(mission); }});
}

void CampaignStageInfoWidget::Show(const std::string& title, const std::string& description) {
  SetText(_stageTitleText, title);
  SetText(_huntDescText, description);
  std::vector<int> monsters;
  if (stage_) {
    // The main monster goes first and the others follow in table order. Without a stage the list
    // stays empty, which clears the monsters of an earlier one.
    monsters.push_back(stage_->MainMonster);
    monsters.insert(monsters.end(), stage_->SubMonster.begin(), stage_->SubMonster.end());
  }
  SetMonsterInfoUI(monsters);
}

void CampaignStageInfoWidget::SetRewardItems(const Mission& mission) {
  // A Hunt_SubType other than 0 marks a stage with a boss. Rewards, stars and ticket buttons in
  // this panel all depend on that test.
  const bool hasBoss = stage_ && stage_->Hunt_SubType != 0;
  // The three conditions exclude each other, so at most one group is visible. With no stage they
  // are all false, and the early return below leaves the hidden lists unfilled.
  SetActive(_huntMissionRewardObject, stage_ && mission);
  SetActive(_huntStage_boss_RewardObject, !mission && hasBoss);
  SetActive(_huntStage_normal_RewardObject, stage_ && !mission && !hasBoss);
  if (!stage_) return;
  // A mission fills two lists: its own gold and item here, and further down the rewards of the
  // stage it is played on.
  if (mission && _MissionItemUIModule) {
    RewardItemCollection own;
    own.AddRewards({.gold = mission->Reward_gold});
    own.Additem(mission->Reward_item, mission->Reward_quantity);
    _MissionItemUIModule->SetInfo(own);
  }
  if (!mission && hasBoss) SetClassReward();
  const auto& list = mission   ? _stage_mission_rewardItemUIModule
                     : hasBoss ? _Stage_Boss_rewardItemUIModule
                               : _stage_normal_rewardItemUIModule;
  if (list) list->SetInfo(GetRewardCollection(*stage_));
}

// Whoever clears the stage first gets something for his class.
void CampaignStageInfoWidget::SetClassReward() {
  using Database::game::t_alarm_dictionary_hunt;
  if (!_classRewardItemElement) return;
  const auto reward = FindClassReward(*stage_);
  _classRewardItemElement->Set(reward ? &*reward : nullptr);
  const auto& player = *Global::DataManager()->GameDataTable();
  // Both are needed: the stage must be cleared, and the player must have a row for its group in
  // the hunt alarm list. A clear without that row does not show the reward as given.
  const bool wasGiven =
      IsStageCleared(stage_->HuntGroup) && FindRow(player.m_t_alarm_dictionary_hunt_List,
                                                   &t_alarm_dictionary_hunt::hunt_group, stage_->HuntGroup) != nullptr;
  SetActive(_classRewardClearObject, wasGiven);
}

void CampaignStageInfoWidget::SetClearPoint(bool isShown) {
  // Stars appear for boss stages alone. A mission passes false, so its linked stage's stars stay
  // hidden even if that stage has a boss.
  const bool hasStars = isShown && stage_ && stage_->Hunt_SubType != 0;
  SetActive(_starMarkObject, hasStars);
  if (hasStars) ShowFirst(StarMarks, Function::GetClearPoint(*stage_));
}

void CampaignStageInfoWidget::SetmoppingUpItem(bool isPlayable) {
  constexpr int kAllDone = 11000228;
  const bool isDeveloping = Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE;
  // In a release build the ticket buttons need a stage with a boss. Other builds show them for any
  // stage, which helps testing.
  const bool isShown = stage_ && (isDeveloping || stage_->Hunt_SubType != 0);
  SetActive(_moppingUpButtonObject, isShown);
  if (!isShown) return;
  SetText(_moppingUpItemText, std::to_string(GetMoppingUpItemCount()));
  // The braces make copies of the two buttons, which are gone after the loop. Set and SetLock must
  // therefore leave nothing behind that points to the button struct itself.
  for (const moppingUpButton& button : {_moppingUp1Button, _moppingUp10Button}) {
    if (isPlayable) {
      button.Set(stage_, {this, &CampaignStageInfoWidget::RequestSingleGameMoppingUpTicket});
    } else {
      button.SetLock(TextExtension::GetMessageText(kAllDone));
    }
  }
}

// ---- Playing it

// The answer may bring another day's missions, and with them another stage into the panel.
void CampaignStageInfoWidget::StartIngame() {
  // The stage and its battle type are kept as a pair, so that a mission's battle does not start
  // with the type of whatever the panel shows by then.
  asked_ = stage_;
  askedType_ = battleType_;
  RequestCampaignBattle(stage_, {this, &CampaignStageInfoWidget::ReceivedInGameStart});
}

void CampaignStageInfoWidget::ReceivedInGameStart(bool isAllowed) {
  if (isAllowed) StartCampaignBattle(asked_, askedType_);
}

void CampaignStageInfoWidget::RequestSingleGameMoppingUpTicket(int count) {
  constexpr int kAllStars = 3, kNeedsStars = 11000207, kNoTickets = 11000206, kNoStamina = 130093;
  if (!stage_) return;
  UIManager& ui = *Global::UIManager();
  // The checks run in the order stars, tickets, stamina, and the first that fails decides the
  // message. With 2 stars and no tickets, the player is told about the stars.
  if (Function::GetClearPoint(*stage_) < kAllStars) return ui.ShowToast(TextExtension::GetMessageText(kNeedsStars));
  if (GetMoppingUpItemCount() < count) return ui.ShowToast(TextExtension::GetMessageText(kNoTickets));
  const std::int64_t stamina = Global::DataManager()->GameDataTable()->m_t_stamina->point;
  // The cost is widened to 64 bits before it is multiplied, so a large cost cannot overflow. A
  // stage that needs 6 stamina asks for 60 for ten runs, and 59 ends here with a message.
  if (stamina < std::int64_t{stage_->Need_Stamina} * count) return ui.ShowToast(TextExtension::GetText(kNoStamina));
  Requests<SingleGameRequests>().RequestSingleGameMoppingUpTicket(
      stage_->HuntGroup, count, {this, &CampaignStageInfoWidget::ReceivedSingleGameMoppingUpTicket}, ShowFailure());
}

void CampaignStageInfoWidget::ReceivedSingleGameMoppingUpTicket(bool isDone,
                                                                const std::shared_ptr<BattleResultData>& result) {
  // Nothing is opened on failure, as the request was already given ShowFailure for that case.
  if (isDone) Global::PageManager()->AddWidget("Widgets/FastClearResultWidget", result);
}
