/*
 * Shows how a stage or a dungeon has ended and offers the ways on from there. InitializeWidget
 * keeps the result, and Init derives from its mode and outcome which buttons, images, time, stars
 * and statistics appear. The stars light up later, in Update, from counters that ShowStars sets
 * back. The retry button is prepared in Init and again whenever the player's data changes. The
 * handlers of the buttons read the kept result, so they rely on one having been given.
 */
#include "screens/battle/end/IngameSingleResultWidget.h"

#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/util/StringUtil.h"
#include "engine/Math.h"
#include "protocol/Matches.h"
#include "screens/campaign/CampaignBattle.h"
#include "screens/dungeons/DungeonStart.h"
#include "tables/HuntTable.h"
#include "tables/Messages.h"
#include "ui/ScreenLinks.h"
#include "ui/data/CampaignData.h"
#include "ui/data/CharacterManagementDataType.h"
#include "ui/data/DungeonData.h"

#include <algorithm>

using System::Linq::MessageExtentions;
using enum IngameBattleType;

namespace {

bool IsDungeon(IngameBattleType type) { return type == InfinityDungeon || type == DailyDungeon; }

}  // namespace

ComponentParts IngameSingleResultWidget::Parts() {
  using Widget = IngameSingleResultWidget;
  static constexpr Member fields[] =
      MEMBERS(Widget, GameResultImages, BattleElapsedTimeText, CampaignNormalWinMarkObject, StarMarkObject, StarMarks,
              StarDelayTime, _campaignButtonObjects, _dungeonButtonObjects, _retry_Campaign_buttonUIModule,
              _dungeon_mineAttack_retryButton, _battleStatisticsItem);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnConfirm), OPERATION(Widget, OnExitButton),
                                                  OPERATION(Widget, OnLobbyButton)};
  return {fields, operations};
}

void IngameSingleResultWidget::InitializeWidget(const Value& battleResultData) {
  _battleResultData = ResultIn(battleResultData);
  if (_battleResultData) Init();
  Widget::InitializeWidget(battleResultData);
}

void IngameSingleResultWidget::Init() {
  const IngameBattleType type = _battleResultData->BattleType;
  const bool isStage = ModeOf(type).isStage;
  const bool isWin = _battleResultData->GameResult == GameSlice::eGameResult::GameResult_Win;
  SetActive(_campaignButtonObjects, isStage);
  SetActive(_dungeonButtonObjects, IsDungeon(type));
  // The order must match GameResultImages: stage won, dungeon won, lost. The loop stops at the
  // shorter of the two, so a layout may have fewer images.
  const bool shown[] = {isWin && isStage, isWin && IsDungeon(type), !isWin};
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
  // Seconds become milliseconds and then ticks: 83.5 gives 83500 milliseconds, shown as 01:23.
  const TimeSpan time(static_cast<std::int64_t>(_battleResultData->BattleElapsedTime * 1000) *
                      TimeSpan::kTicksPerMillisecond);
  SetActive(BattleElapsedTimeText, isShown);
  SetText(BattleElapsedTimeText, isShown ? StringUtil::Format("{0:d2}:{1:d2}", time.Minutes(), time.Seconds()) : "");
}

void IngameSingleResultWidget::ShowStars(bool isWin) {
  const auto& stage = _battleResultData->Tbl_MonsterHunt;
  const bool isStage = isWin && stage && CurrentIngameSetting().MonterHuntGameType;
  // A stage whose Hunt_SubType is 0 has no stars and gets the plain mark of a win instead.
  // `isStage` already includes the test for null.
  const bool hasStars = isStage && stage->Hunt_SubType != 0;
  SetActive(CampaignNormalWinMarkObject, isStage && !hasStars);
  SetActive(StarMarkObject, hasStars);
  for (const Ref<SceneObject>& star : StarMarks) SetActive(star, false);
  // The points are asked of the battle now and kept for Update. Without stars or without a battle
  // they are 0, and no star lights up.
  _clearPoint = hasStars && Level::IngameManager() ? Level::IngameManager()->CalculateClearPoint() : 0;
  UpdateStaridx = 0;
  _deltaTime = 0;
}

void IngameSingleResultWidget::SetBattleStatistics(bool isWin) {
  if (!_battleStatisticsItem) return;
  // The template lies in the list, so its host's parent is hidden or shown to switch the list as a
  // whole.
  SetActive(_battleStatisticsItem->Host()->Parent(), isWin);
  if (isWin) ShowBattleStatistics(_battleStatisticsItem);
}

void IngameSingleResultWidget::Update() { UpdateStarImages(); }

void IngameSingleResultWidget::UpdateStarImages() {
  // More points than there are images are cut off here, which keeps the index below in range.
  const int count = std::min(_clearPoint, static_cast<int>(StarMarks.size()));
  if (UpdateStaridx >= count) return;
  _deltaTime += Time().delta;
  // Star n, counted from 0, is due once more than n times the delay has passed: with a delay of
  // 0.5 the second comes after 0.5 seconds and the third after 1. The loop lets several appear in
  // one frame if that frame was long.
  while (UpdateStaridx < count && _deltaTime > static_cast<float>(UpdateStaridx) * StarDelayTime) {
    SetActive(StarMarks[static_cast<std::size_t>(UpdateStaridx++)], true);
  }
}

void IngameSingleResultWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The player's data can change while no result is kept, and SetRetryStartButton reads the result
  // without a test.
  if (_battleResultData) SetRetryStartButton();
  Widget::OnCSChangeGameDataTable(modifiedDataTypes);
}

// ---- Out of the battle

void IngameSingleResultWidget::OnConfirm() {
  // The battle's page sets this action to its OutgameTransition. It also serves as the way out
  // when a dungeon refuses to start again.
  _action();
  OnRemoveSelf();
}

void IngameSingleResultWidget::OnExitButton() {
  const auto& stage = _battleResultData->Tbl_MonsterHunt;
  switch (_battleResultData->BattleType) {
    case SingleNormal:
    case SingleHard:
      // A stage battle must have its Tbl_MonsterHunt here; the campaign opens at the chapter and
      // group that were just played.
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
  // The numbers are positions in ButtonList, so the layout's order decides which button leads
  // where.
  LinkButton(ButtonList, 0, "CharacterManagementPage", CharacterManagementDataType{CharacterManagementType::skill});
  LinkButton(ButtonList, 1, "CharacterManagementPage", CharacterManagementDataType{CharacterManagementType::inven});
  LinkButton(ButtonList, 2, "SmithyPage");
  LinkButton(ButtonList, 3, "CompanionManagementPage1");
}

// ---- Once more

void IngameSingleResultWidget::SetRetryStartButton() {
  if (_retry_Campaign_buttonUIModule) {
    // The button goes through StartCampaignIngame, which asks before it starts; the argument it
    // passes isn't needed.
    _retry_Campaign_buttonUIModule->SetHuntPlayButton(_battleResultData->Tbl_MonsterHunt,
                                                      {this, [this](const auto&) { StartCampaignIngame(); }});
  }
  const Ref<ButtonUIModule>& again = _dungeon_mineAttack_retryButton;
  const Callback<> out{this, &IngameSingleResultWidget::OnConfirm};  // where the server refuses
  const BattleResultData& result = *_battleResultData;
  if (result.BattleType == DailyDungeon) {
    // The copy of `out` matters, because the local is gone by the time the button is pressed. The
    // result is read through the member at that moment.
    const auto start = [=, this] { StartDailyDungeon(this, _battleResultData->tbl_DailyDungeon, out); };
    SetDailyStartButton(again, nullptr, {this, start});
  } else if (again && result.BattleType == InfinityDungeon &&
             result.GameResult == GameSlice::eGameResult::GameResult_Win) {
    constexpr int kIsCleared = 11000305;
    again->Lock(MessageExtentions::SystemMessage(kIsCleared, ""));  // the server would refuse
  } else if (result.BattleType == InfinityDungeon) {
    const auto start = [=, this] {
      // Floor and invasion flag are those of the battle that was just lost, so the same one is
      // started once more.
      StartMineFloor(this, _battleResultData->tbl_InfiniteDungeon, _battleResultData->infinity_isInvasion, out);
    };
    SetMineStartButton(again, {this, start});
  } else if (again) {
    // In the remaining modes the button leads to the lobby instead of a new battle.
    again->SetButtonAction(false, {this, &IngameSingleResultWidget::OnLobbyButton});
  }
}

void IngameSingleResultWidget::StartCampaignIngame() {
  const auto start = [this](bool isAgreed) {
    if (isAgreed) StartCampaignBattle(_battleResultData->Tbl_MonsterHunt, _battleResultData->BattleType);
  };
  // The battle starts from the answer to this request; if that isn't an agreement, nothing happens
  // and the result stays on the screen.
  RequestCampaignBattle(_battleResultData->Tbl_MonsterHunt, {this, start});
}
