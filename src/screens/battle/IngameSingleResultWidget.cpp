/*
 * Shows how a battle of a single player ended and offers the ways on from there: to the page it
 * was started from, to the lobby, to pages where the player grows stronger, or into the same
 * battle again. InitializeWidget takes the shared BattleResultData, and Init sets every part from
 * it; Update then reveals the stars one by one. A retry asks the server first, and its answer
 * builds a BattleDescription and starts the battle. The retry buttons are set again when the
 * game's tables change, since stamina and entries may have changed.
 */
#include "screens/battle/IngameSingleResultWidget.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "engine/Math.h"
#include "network/DailyDungeonRequests.h"
#include "network/MineAttackRequests.h"
#include "network/SingleGameRequests.h"
#include "protocol/ContentTypes.h"
#include "protocol/Matches.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/HuntTable.h"
#include "tables/Messages.h"
#include "tables/MonsterAssaultTable.h"
#include "ui/CampaignData.h"
#include "ui/CharacterManagementDataType.h"
#include "ui/DailyEntries.h"
#include "ui/DungeonData.h"
#include "ui/ScreenLinks.h"
#include "ui/UIManager.h"

#include <algorithm>

using enum IngameBattleType;
using System::Linq::MessageExtentions;

namespace {

// These two groups decide the buttons, the victory picture and the retry. A type in neither group
// gets no buttons of its own, and its exit leads to the lobby.
bool IsCampaign(IngameBattleType type) { return type == SingleNormal || type == SingleHard || type == HuntMission; }
bool IsDungeon(IngameBattleType type) { return type == InfinityDungeon || type == DailyDungeon; }

// Whether somebody has taken the floor of the mine from the player.
bool IsInvaded(int floor) {
  // Without data about the mine no floor counts as taken.
  const auto& mine = Global::DataManager()->GameDataTable()->m_t_infinite_dungeon;
  if (!mine) return false;
  const auto invasion =
      std::ranges::find(mine->invation_info, floor, [](const auto& each) { return each->dungeon_id; });
  // An entry for the floor isn't enough: its monster must also have a row in the table, or the
  // floor is treated as free.
  return invasion != mine->invation_info.end() &&
         TBL::MonsterAssaultTable::Invation_Monster::Find((*invasion)->invation_id);
}

}  // namespace

ComponentParts IngameSingleResultWidget::Parts() {
  using Widget = IngameSingleResultWidget;
  static constexpr Member fields[] = {MEMBER(Widget, GameResultImages),
                                      MEMBER(Widget, BattleElapsedTimeText),
                                      MEMBER(Widget, CampaignNormalWinMarkObject),
                                      MEMBER(Widget, StarMarkObject),
                                      MEMBER(Widget, StarMarks),
                                      MEMBER(Widget, StarDelayTime),
                                      MEMBER(Widget, _campaignButtonObjects),
                                      MEMBER(Widget, _dungeonButtonObjects),
                                      MEMBER(Widget, _retry_Campaign_buttonUIModule),
                                      MEMBER(Widget, _dungeon_mineAttack_retryButton),
                                      MEMBER(Widget, _battleStatisticsItem)};
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnConfirm), OPERATION(Widget, OnExitButton),
                                                  OPERATION(Widget, OnLobbyButton)};
  return {fields, operations};
}

void IngameSingleResultWidget::InitializeWidget(const Value& battleResultData) {
  const auto* const result = battleResultData.Get<std::shared_ptr<BattleResultData>>();
  // Data of the wrong type leaves this null, and Init is skipped because it reads the result
  // without a check.
  _battleResultData = result ? *result : nullptr;
  if (_battleResultData) Init();
  Widget::InitializeWidget(battleResultData);
}

void IngameSingleResultWidget::Init() {
  const IngameBattleType type = _battleResultData->BattleType;
  const bool isWin = _battleResultData->GameResult == GameSlice::eGameResult::GameResult_Win;
  SetActive(_campaignButtonObjects, IsCampaign(type));
  SetActive(_dungeonButtonObjects, IsDungeon(type));
  // In the order of GameResultImages: campaign won, dungeon won, lost. A won battle of another
  // kind shows none of them. The loop stops at the shorter list, so a layout may have fewer
  // pictures.
  const bool shown[] = {isWin && IsCampaign(type), isWin && IsDungeon(type), !isWin};
  for (std::size_t i = 0; i < std::min(GameResultImages.size(), std::size(shown)); ++i) {
    SetActive(GameResultImages[i], shown[i]);
  }
  ShowElapsedTime(isWin);
  ShowStars(isWin);
  SetBattleStatistics(isWin);
  SetRetryStartButton();
  LinkToGrowth();
}

// Only stages count their time.
void IngameSingleResultWidget::ShowElapsedTime(bool isWin) {
  const bool isShown = isWin && CurrentIngameSetting().MonterHuntGameType;
  // The seconds become whole milliseconds before they become ticks: 83.456 turns into 83456 ms,
  // shown as "01:23".
  const TimeSpan time(static_cast<std::int64_t>(_battleResultData->BattleElapsedTime * 1000) *
                      TimeSpan::kTicksPerMillisecond);
  SetActive(BattleElapsedTimeText, isShown);
  SetText(BattleElapsedTimeText, isShown ? StringUtil::Format("{0:d2}:{1:d2}", time.Minutes(), time.Seconds()) : "");
}

void IngameSingleResultWidget::ShowStars(bool isWin) {
  const auto& stage = _battleResultData->Tbl_MonsterHunt;
  const bool isStage = isWin && stage && CurrentIngameSetting().MonterHuntGameType;
  // A stage with a Hunt_SubType of 0 has no stars, and a win there shows the plain mark instead;
  // the two are never shown together.
  const bool hasStars = isStage && stage->Hunt_SubType != 0;
  SetActive(CampaignNormalWinMarkObject, isStage && !hasStars);
  SetActive(StarMarkObject, hasStars);
  for (const Ref<SceneObject>& star : StarMarks) SetActive(star, false);
  // Asked once and kept, because the stars appear later and the battle may be gone by then. With 0
  // points UpdateStarImages has nothing to do.
  _clearPoint = hasStars && Level::IngameManager() ? Level::IngameManager()->CalculateClearPoint() : 0;
  UpdateStaridx = 0;
  _deltaTime = 0;
}

void IngameSingleResultWidget::SetBattleStatistics(bool isWin) {
  if (!_battleStatisticsItem) return;
  // The parent is switched, so whatever surrounds the statistics disappears with them after a
  // defeat.
  SetActive(_battleStatisticsItem->Host()->Parent(), isWin);
  if (isWin) ShowBattleStatistics(_battleStatisticsItem);
}

void IngameSingleResultWidget::Update() { UpdateStarImages(); }

void IngameSingleResultWidget::UpdateStarImages() {
  // More points than the layout has marks are cut off, which keeps the index below within the
  // list.
  const int count = std::min(_clearPoint, static_cast<int>(StarMarks.size()));
  if (UpdateStaridx >= count) return;
  _deltaTime += Time().delta;
  // Star i waits for i times StarDelayTime: with a delay of 0.5 the first comes as soon as time
  // has passed, the second after 0.5 seconds and the third after 1. The loop lets one long frame
  // catch up on several stars.
  while (UpdateStaridx < count && _deltaTime > static_cast<float>(UpdateStaridx) * StarDelayTime) {
    SetActive(StarMarks[static_cast<std::size_t>(UpdateStaridx++)], true);
  }
}

void IngameSingleResultWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The tables can change while the widget has no result, and SetRetryStartButton needs one.
  if (_battleResultData) SetRetryStartButton();
  Widget::OnCSChangeGameDataTable(modifiedDataTypes);
}

// ---- Out of the battle

void IngameSingleResultWidget::OnConfirm() {
  // The action runs while the widget is still in place. The dungeon retries come here too when the
  // start isn't agreed to.
  _action();
  OnRemoveSelf();
}

// Leads back to where the battle was chosen. Normal and hard stages reopen the campaign at their
// own chapter and group, so these two types need a stage in the result; a hunt mission opens the
// page without a choice.
void IngameSingleResultWidget::OnExitButton() {
  const auto& stage = _battleResultData->Tbl_MonsterHunt;
  switch (_battleResultData->BattleType) {
    case SingleNormal:
    case SingleHard:
      return OnPageTransition("CampaignPage", CampaignData{HuntType::None, stage->ChapterID, stage->HuntGroup});
    case HuntMission:
      return OnPageTransition("CampaignPage");
    case InfinityDungeon:
      return OnPageTransition("DungeonPage", DungeonData{DungeonContents::MineAttack});
    case DailyDungeon:
      return OnPageTransition("DungeonPage", DungeonData{DungeonContents::Daily});
    default:
      return OnLobbyButton();
  }
}

void IngameSingleResultWidget::OnLobbyButton() { OnPageTransition("LobbyPage"); }

// Where the player becomes stronger.
void IngameSingleResultWidget::LinkToGrowth() {
  // The numbers are places in ButtonList, so the order of the layout's buttons must match these
  // four lines.
  LinkButton(ButtonList, 0, "CharacterManagementPage", CharacterManagementDataType{CharacterManagementType::skill});
  LinkButton(ButtonList, 1, "CharacterManagementPage", CharacterManagementDataType{CharacterManagementType::inven});
  LinkButton(ButtonList, 2, "SmithyPage");
  LinkButton(ButtonList, 3, "CompanionManagementPage1");
}

// ---- Once more

void IngameSingleResultWidget::SetRetryStartButton() {
  if (_retry_Campaign_buttonUIModule) {
    _retry_Campaign_buttonUIModule->SetHuntPlayButton(_battleResultData->Tbl_MonsterHunt,
                                                      {this, [this](const auto&) { StartCampaignIngame(); }});
  }
  if (!_dungeon_mineAttack_retryButton) return;
  using enum GameSlice::eContentType;
  const bool isMine = _battleResultData->BattleType == InfinityDungeon;
  // Mine and daily dungeon have separate counts; the value matters only for the dungeon cases
  // below.
  const int left = isMine ? DailyEntries::Get("MineRaid_EntryCount", CONTENT_MONSTER_ASSAULT_INFINITE_DUNGEON).left
                          : DailyEntries::Get("DailyDungeon_EntryCount", CONTENT_MONSTER_ASSAULT_DAILY_DUNGEON).left;
  constexpr int kNoEntriesLeft = 11000189, kIsCleared = 11000305;
  // The order of the cases decides what is shown: battles outside the dungeons get a way to the
  // lobby, and a mine floor that was won is locked as cleared even if no entries are left. The
  // count is looked at after that.
  if (!IsDungeon(_battleResultData->BattleType)) {
    _dungeon_mineAttack_retryButton->SetButtonAction(false, {this, &IngameSingleResultWidget::OnLobbyButton});
  } else if (isMine && _battleResultData->GameResult == GameSlice::eGameResult::GameResult_Win) {
    _dungeon_mineAttack_retryButton->Lock(MessageExtentions::SystemMessage(kIsCleared, ""));  // the server would refuse
  } else if (left < 1) {
    _dungeon_mineAttack_retryButton->Lock(MessageExtentions::SystemMessage(kNoEntriesLeft, ""));
  } else if (isMine) {
    _dungeon_mineAttack_retryButton->SetButtonAction(true,
                                                     {this, &IngameSingleResultWidget::StartInfinityDungeonIngame});
  } else {
    _dungeon_mineAttack_retryButton->SetButtonAction(true, {this, &IngameSingleResultWidget::StartDailyDungeonIngame});
  }
}

void IngameSingleResultWidget::StartCampaignIngame() {
  // Held by value, because the lambda below keeps the stage until the server answers.
  const auto stage = _battleResultData->Tbl_MonsterHunt;
  if (!stage) return;
  constexpr int kNotEnoughStamina = 130093;
  // Checked before anything is sent. With a cost of 10, 9 points open the message and 10 are
  // enough.
  if (Global::DataManager()->GameDataTable()->m_t_stamina->point < stage->Need_Stamina) {
    return Global::UIManager()->OnPopUp(ePopup::OneBtn,
                                        MessageExtentions::UITextMessage(kNotEnoughStamina, "Not Enough Token"));
  }
  const auto start = [this, stage](bool isAgreed) {
    BattleDescription battle;
    battle.IngameBattleType = _battleResultData->BattleType;
    battle.MonsterHuntItem = stage;
    battle.WaveGroupID = stage->WaveGroupID;
    // A refusal leaves the widget open, unlike in the dungeons, where it closes through OnConfirm.
    if (isAgreed) StartBattle(battle, stage->Area_ID);
  };
  Requests<SingleGameRequests>().RequestSingleGameStart(stage, {this, start}, Global::UIManager()->ShowFailure());
}

void IngameSingleResultWidget::StartInfinityDungeonIngame() {
  const auto floor = _battleResultData->tbl_InfiniteDungeon;
  if (!floor) return;
  // Runs when the answer arrives, not now; the number that comes with it isn't needed.
  const auto start = [this, floor](int, bool isAgreed) {
    if (!isAgreed) return OnConfirm();
    BattleDescription battle;
    battle.IngameBattleType = InfinityDungeon;
    battle.tbl_InfiniteDungeon = floor;
    // Looked up when the answer arrives, so the new battle follows the tables as they are then,
    // while the request carries the flag of the battle just finished.
    battle.IsInvasion = IsInvaded(floor->InfiniteDungeon_ID);
    battle.WaveGroupID = floor->WaveGroupID;
    StartBattle(battle, floor->Area_ID);
  };
  Requests<MineAttackRequests>().MonsterAssaultMineAttackStart(floor->InfiniteDungeon_ID,
                                                               _battleResultData->infinity_isInvasion, {this, start},
                                                               Global::UIManager()->ShowFailure());
}

void IngameSingleResultWidget::StartDailyDungeonIngame() {
  const auto dungeon = _battleResultData->tbl_DailyDungeon;
  if (!dungeon) return;
  // The same course as for the mine, without an invasion: the dungeon's row gives both the wave
  // group and the area for the new battle.
  const auto start = [this, dungeon](bool isAgreed) {
    if (!isAgreed) return OnConfirm();
    BattleDescription battle;
    battle.IngameBattleType = DailyDungeon;
    battle.tbl_DailyDungeon = dungeon;
    battle.WaveGroupID = dungeon->WaveGroupID;
    StartBattle(battle, dungeon->Area_ID);
  };
  Requests<DailyDungeonRequests>().RequestMonsterAssaultDailyStartDungeon(dungeon->DailyDungeon_ID, {this, start},
                                                                          Global::UIManager()->ShowFailure());
}
