/*
 * Shows what a won campaign battle has brought and offers the ways on from it. OnEnterPage() takes
 * the battle result, and Set() fills the page from it before the guide's model is loaded and the
 * base page is entered. Rewards are gathered from gold, first clear, drops and reward lists into
 * one collection. The retry button asks for permission before it starts the battle again, while
 * the next button leads to the campaign page. The result stays in _battleResultData, on which the
 * button handlers rely.
 */
#include "screens/campaign/CampaignResultSettlePage.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "player/HotTime.h"
#include "player/MonsterHunt.h"
#include "protocol/Collection.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "protocol/Rewards.h"
#include "screens/campaign/CampaignBattle.h"
#include "screens/campaign/CampaignChapters.h"
#include "screens/campaign/CampaignRewards.h"
#include "screens/campaign/ExpGauges.h"
#include "tables/DropgroupTable.h"
#include "tables/HotTimes.h"
#include "tables/Messages.h"
#include "tables/WaveTable.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::HuntTable::MonsterHunt;
using UIExtension::TextExtension;

ComponentParts CampaignResultSettlePage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CampaignResultSettlePage, _titleText, _stageText, _huntRankText, _backdrop, _starsObject, _starMarks,
              _characterExpGauges, _rewardItemUIModule, _gamebuttonModuleUIs, _nextbuttonModuleUI, _retrybuttonUIModule,
              _detailViewerButton, _npcSlot, _hottimeEvent_Exp_Obj, _hottimeEvent_Exp_Text);
  static constexpr NamedOperation operations[] = {OPERATION(CampaignResultSettlePage, OnConfirm),
                                                  OPERATION(CampaignResultSettlePage, OnLobbyButton)};
  return {fields, operations};
}

// ---- Coming and going

Task CampaignResultSettlePage::OnEnterPage(Value battleResultData) {
  constexpr int kGuide = 1;
  _battleResultData = ResultIn(battleResultData);
  // The methods below use the result and its stage without a check, so the page goes back if
  // either is missing.
  if (!_battleResultData || !_battleResultData->Tbl_MonsterHunt) {
    Global::PageManager()->OnBackPage();
    co_return;
  }
  // Hidden until the model has come, as the callback below sets up the viewer with it.
  SetActive(_detailViewerButton, false);
  Set();
  co_await npc_.Show(kGuide, _npcSlot, {this, [this](const Ref<SceneObject>& model) {
                                          ShowViewer(_detailViewerButton, model);
                                          // A model that failed to load has no animator to
                                          // trigger.
                                          if (model) SetTrigger(model->GetBelow<Animator>(), NameHash("clear"));
                                        }});
  co_await Page::OnEnterPage(battleResultData);
  ShowCompletedMissions(*_battleResultData, eRewardItemType::CampaignMission);  // it would close while the page loads
}

void CampaignResultSettlePage::OnExitPage() {
  // The guide is let go while the page is still whole, before the base leaves it.
  npc_.Release();
  Page::OnExitPage();
}

void CampaignResultSettlePage::OpenCampaign(const Stage& stage) {
  Global::PageManager()->TransitionWithData("CampaignPage",
                                            CampaignData{HuntType::None, stage->ChapterID, stage->HuntGroup});
}
void CampaignResultSettlePage::OnConfirm() { OpenCampaign(_battleResultData->Tbl_MonsterHunt); }
void CampaignResultSettlePage::OnLobbyButton() { OnPageTransition("LobbyPage"); }

// ---- What the battle has brought

void CampaignResultSettlePage::Set() {
  const BattleResultData& result = *_battleResultData;
  // There may be no hot time for this chapter. Each ratio then falls back to 1, which changes
  // nothing.
  const auto hotTime = FindHotTime(result.Tbl_MonsterHunt->ChapterID);
  if (_backdrop) _backdrop->Show(result.Tbl_MonsterHunt->Area_ID);
  SetTitleText();
  SetText(_huntRankText, std::to_string(result.huntRankScore));
  // The gains are measured against the tables from before the battle, so without them the gauges
  // are not filled.
  if (result.before_GameTables) ShowGains(_characterExpGauges, *result.before_GameTables);
  const float expRatio = hotTime ? hotTime->Event_RatioExp : 1;
  SetText(_hottimeEvent_Exp_Text, "x" + Numbers::Write(expRatio));
  // The text is written in any case, but "x1" stays hidden.
  SetActive(_hottimeEvent_Exp_Obj, expRatio > 1);
  SetReward(hotTime ? hotTime->Event_RatioGold : 1, hotTime ? hotTime->Event_RatioItemDrop : 1);
  SetActive(_gamebuttonModuleUIs, result.BattleType != IngameBattleType::HuntMission);
  SetRetryStartButton();
  SetNextButton();
}

void CampaignResultSettlePage::SetTitleText() {
  using TBL::WaveTable::WaveTable;
  const Stage& stage = _battleResultData->Tbl_MonsterHunt;
  const auto isOfStage = [&](const WaveTable& wave) { return wave.WaveGroup == stage->WaveGroupID; };
  // The title shows only if the wave table has a wave of this stage's group.
  SetActive(_titleText, WaveTable::FindIf(isOfStage) != nullptr);
  SetText(_stageText, stage->Hunt_Title);
  SetActive(_starsObject, stage->Hunt_SubType != 0);  // the others have none to give
  ShowFirst(_starMarks, UIExtension::Table::MonsterHunt::Function::GetClearPoint(*stage));
}

void CampaignResultSettlePage::SetReward(float goldRatio, float dropRatio) {
  using enum eRewardItemType;
  using Database::game::t_dictionary_hunt;
  const BattleResultData& result = *_battleResultData;
  const MonsterHunt& stage = *result.Tbl_MonsterHunt;
  RewardItemCollection rewards;
  // The gold goes in as the battle counted it, with the ratio beside it. The item amounts further
  // down pass through AtHotTime() first.
  rewards.AddRewards({.gold = result.resultGold}, {}, None, goldRatio);
  // The class reward is for the first clear: the stage must be missing from the old tables and
  // cleared in the present ones. Without old tables it counts as not cleared before.
  const bool wasCleared = result.before_GameTables && FindRow(result.before_GameTables->m_t_dictionary_hunt_List,
                                                              &t_dictionary_hunt::hunt_group, stage.HuntGroup);
  if (!wasCleared && IsStageCleared(stage.HuntGroup)) {
    if (const auto reward = FindClassReward(stage)) {
      rewards.Additem(reward->item->Item_ID, reward->Quantity, ClassReward);
    }
  }
  for (const int id : result.dropitemids) {
    const auto drop = TBL::DropgroupTable::Dropgroup::Find(id);
    // A drop whose id the table doesn't know is left out.
    if (drop) rewards.Additem(drop->Item_ID, AtHotTime(drop->Item_quantity, dropRatio), DropGroupReward, dropRatio);
  }
  for (const auto& list : result.rewardList) {
    // The kind is decided for a whole list: its items are labelled as rank rewards or else as
    // mission rewards.
    const bool isOfRank = list->reward_type == GameSlice::eRewardType::Rank_List;
    for (const auto& item : list->reward_item_list) {
      rewards.Additem(item->item_id, AtHotTime(item->item_count, dropRatio), isOfRank ? CampaignRank : CampaignMission,
                      dropRatio);
    }
  }
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(rewards);
}

// ---- Where to go now

void CampaignResultSettlePage::SetRetryStartButton() {
  constexpr int kOnlyOnce = 11000335;
  if (!_retrybuttonUIModule) return;
  const Stage& stage = _battleResultData->Tbl_MonsterHunt;
  const bool isRelease = Global::GameManager()->Setting()->buildConfig == BuildConfig::RELEASE;
  // Only a release build holds the player to one clear of a stage with Hunt_SubType 0. Other
  // builds let it be repeated.
  const bool isOver = isRelease && stage->Hunt_SubType == 0;
  // Set before the early return, so that a locked button shows no stamina cost.
  SetActive(_retrybuttonUIModule->_staminaCount, !isOver);
  if (isOver) return _retrybuttonUIModule->Lock(TextExtension::GetMessageText(kOnlyOnce));
  _retrybuttonUIModule->SetHuntPlayButton(stage, {this, [this](const Stage&) { StartIngame(); }});
}

// The next stage that is worth a visit: those that can be played only once, and were, are passed over.
static MonsterHunt::Handle GetNextTable(int huntGroup) {
  // Bounded by the number of stages, so that a chain of Hunt_Next that leads back into itself
  // still ends.
  for (std::size_t step = 0; step < MonsterHunt::Count(); ++step) {
    auto next = MonsterHunt::Find(huntGroup);
    // If 10 and 11 are cleared stages of subtype 0 and 12 is open, a start at 10 returns 12. An
    // unknown group ends the walk with null.
    if (!next || next->Hunt_SubType != 0 || !IsStageCleared(huntGroup)) return next;
    huntGroup = next->Hunt_Next;
  }
  return nullptr;
}

void CampaignResultSettlePage::SetNextButton() {
  constexpr int kLastChapter = 11000224;
  if (!_nextbuttonModuleUI) return;
  const MonsterHunt& stage = *_battleResultData->Tbl_MonsterHunt;
  const auto chapters = CampaignChapters::Of(static_cast<HuntType>(stage.Hunt_Type));
  const bool isLast = chapters.empty() || chapters.back() == stage.ChapterID;
  const auto next = isLast ? nullptr : GetNextTable(stage.Hunt_Next);
  // One message covers both ways of having no next stage: none was looked for, or the chain ran
  // out.
  if (!next) {
    return _nextbuttonModuleUI->Lock(
        System::Linq::MessageExtentions::SystemMessage(kLastChapter, "Last Chapter Clear"));
  }
  // Unlike the retry button, this opens the campaign page at the stage and doesn't start the
  // battle.
  _nextbuttonModuleUI->SetHuntPlayButton(next, {this, &CampaignResultSettlePage::OpenCampaign});
}

void CampaignResultSettlePage::StartIngame() {
  // The battle starts in the callback, once the answer is there. If it is refused, the page just
  // stays.
  RequestCampaignBattle(_battleResultData->Tbl_MonsterHunt, {this, &CampaignResultSettlePage::ReceivedInGameStart});
}

void CampaignResultSettlePage::ReceivedInGameStart(bool isAllowed) {
  const Stage& stage = _battleResultData->Tbl_MonsterHunt;
  if (isAllowed) StartCampaignBattle(stage, BattleTypeOf(*stage));
}
