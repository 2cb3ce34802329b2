/*
 * Brings a battle from the loading screen to the first moment of fighting, then keeps its gauges,
 * clock and notices up to date. OnEnterPage hides the display and calls GameStart, which starts
 * OnGameStart as a task of its own; that task waits for the level, sets up characters, controls
 * and camera, waits for other players, plays the intro and ends in BeginBattle. Update then
 * refreshes the clock and the boss gauge. The steps share CurrentIngameSetting(), which tells the
 * kind of battle, and waitedForPlayers_, the waiting time used up so far.
 */
#include "screens/battle/IngameBattlePage.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Time.h"
#include "protocol/Containers.h"
#include "screens/battle/scenes/CutSceneWidget.h"
#include "screens/battle/scenes/IngameIntroTutorialWidget.h"
#include "tables/HuntTable.h"
#include "tables/Messages.h"
#include "tables/MonsterStatusInfo.h"
#include "tables/WaveTable.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <fmt/format.h>

using enum IngameBattleType;
using Profile = LogManager::LocalElaspsedProfile;

namespace {

// Dereferences without a check, so the manager must exist: OnGameStart waits for it, and methods
// that can run at other times test Level::IngameManager() or Global::IsInGame() first.
IngameManager& Battle() { return *Level::IngameManager(); }

void AddLog(LOG_TYPE type, std::string_view line) { Global::LogManager()->AddLog(type, line); }

template <class T>
void SetActiveAll(const std::vector<Ref<T>>& objects, bool active) {
  for (const Ref<T>& object : objects) SetActive(object, active);
}

}  // namespace

ComponentParts IngameBattlePage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(IngameBattlePage, battleInfoCanvasGroup, autoBattleWidget, _ingameControlWidget, bossMonsterHpGauge,
              playerHpGauge, companionHpGaugeList, _dualMatchMyPlayerHpGauge, _dualMatchOtherPlayerHpGauge,
              _lowRaidPlayerHpGaugeList, waitingForSyncStepText, waitingForResponseText, battleTimeText,
              _MatchBattleTimeGroupObject, _MatchBattleTimeText, StarMarksObject, StarMarks, _inGameNoticeWidget,
              _targetView, _tutorialHidden, _companionBattleHidden, _waitForPlayersTime);
  static constexpr NamedOperation operations[] = {OPERATION(IngameBattlePage, OnGameEnd),
                                                  OPERATION(IngameBattlePage, GameContinue),
                                                  OPERATION(IngameBattlePage, OnToggleCompanionMode)};
  return {fields, operations};
}

// ---- Coming and going

Task IngameBattlePage::OnEnterPage(Value) {
  UIManager& ui = *Global::UIManager();
  ui.ClearAllRankList();
  CurrentIngameSetting().IngameBattlePage = {this, this};
  // The display stays invisible through loading and intro; BeginBattle asks the battle to show it.
  ShowIngameUIs(false);
  SetVisibleUIByGameType();
  ui.OnLoadingProgress(true, false);
  // This returns at the first wait of the start-up task, so the page counts as entered one frame
  // later while the start goes on by itself.
  GameStart();
  co_await NextFrame();
}

void IngameBattlePage::OnStarted() {
  using System::Linq::MessageExtentions;
  SetActive(waitingForSyncStepText, false);
  SetActive(waitingForResponseText, false);
  const auto write = [](const Ref<Text>& label, int id) {
    // The label's present text goes along as the second argument, so the layout's wording is at
    // hand beside the message id.
    if (label) label->Set(MessageExtentions::UITextMessage(id, label->text));
  };
  write(waitingForSyncStepText, 140021);
  write(waitingForResponseText, 140022);
  PutStickBelowGauges();
  if (!_ingameControlWidget || !_ingameControlWidget->CrosshairWidget) return;
  constexpr std::size_t kCrosshair = 5;  // for the tutorial
  // Grows a short list to six places and leaves a longer one as it is. Places between the layout's
  // last entry and the crosshair stay empty, so the indices that the tutorial uses don't shift.
  _tutorialHidden.resize(std::max(_tutorialHidden.size(), kCrosshair + 1));
  _tutorialHidden[kCrosshair] = _ingameControlWidget->CrosshairWidget->Host();
}

// The one over the whole screen would take their touches.
void IngameBattlePage::PutStickBelowGauges() {
  const auto stick = _ingameControlWidget ? _ingameControlWidget->fullTouchStick : nullptr;
  if (!stick || !battleInfoCanvasGroup) return;
  stick->Host()->SetParent(battleInfoCanvasGroup->Host(), Placement::KeepLocal);
  // The first sibling lies beneath the later ones, so gauges and buttons get a touch before the
  // stick does.
  stick->Host()->SetSiblingIndex(0);
}

void IngameBattlePage::Update() {
  UpdateBattleTimeText();
  UpdateMonsterHpGauge();
}

void IngameBattlePage::OnExitPage() {
  Global::UIManager()->OnLoadingProgress(true, true);
  // The battle ends before the setting is cleared in the next line, so GameEnd still runs with the
  // setting of its own battle. The check covers leaving before the level has made its manager.
  if (Level::IngameManager()) Battle().GameEnd();
  CurrentIngameSetting().ClearIngameSettingData();
  Page::OnExitPage();
}

// Picks the parts of the display by the kind of battle, before the level is there. It needs
// nothing but the setting, and SetBattleType makes the later changes for a companion battle.
void IngameBattlePage::SetVisibleUIByGameType() {
  const bool isDualMatch = CurrentIngameSetting().IngameBattleType == ArenaDualMatch;
  const bool showsTimeLeft = CurrentIngameSetting().Mode().showsTimeLeft;
  SetActive(bossMonsterHpGauge, !isDualMatch);
  SetActive(playerHpGauge, !isDualMatch);
  SetActive(_dualMatchMyPlayerHpGauge, isDualMatch);
  SetActive(_dualMatchOtherPlayerHpGauge, isDualMatch);
  // All off at first: SetAllyGauge switches on the place of each player who is there, so unused
  // places stay hidden.
  SetActiveAll(_lowRaidPlayerHpGaugeList, false);
  // Exactly one of the two clocks is shown, by the same flag that UpdateBattleTimeText uses to
  // choose which one it writes.
  SetActive(battleTimeText, !showsTimeLeft);
  SetActive(_MatchBattleTimeGroupObject, showsTimeLeft);
  SetActive(StarMarksObject, !isDualMatch);
  SetActiveAll(_companionBattleHidden, CurrentIngameSetting().IngameBattleType != CompanionBattle);
}

void IngameBattlePage::ShowIngameUIs(bool show) {
  if (!battleInfoCanvasGroup) return;
  // Transparency instead of SetActive, so the objects below stay active while they can't be seen.
  // Raycasts go off with it, or invisible buttons would still take touches.
  battleInfoCanvasGroup->alpha = show ? 1 : 0;
  battleInfoCanvasGroup->blocksRaycasts = show;
}

// ---- The start

// Who fights the same battle again comes here without having left.
void IngameBattlePage::GameStart() {
  _battleResultData->Init();
  // A copy, taken before the battle starts, so it keeps the old values even when the live tables
  // change afterwards.
  _battleResultData->before_GameTables = CopyTables(*Global::DataManager()->GameDataTable());
  if (NetworkScene* const room = CurrentIngameSetting().NetworkScene) {
    _battleResultData->MatchedPalyers = room->MatchedPlayers();
  }
  hasEnded_ = false;
  // The page may be used for several battles in a row. Without the reset, 50 seconds waited in the
  // last one would leave 10 of 60 for this one.
  waitedForPlayers_ = 0;
  StartTask(this, OnGameStart());
}

// The order matters: the manager must exist before Battle() is used, the ground before the
// characters start, and the characters before their AI and the camera. The AIs are switched off
// here and stay off until BeginBattle, so nobody fights during loading or the intro.
Task IngameBattlePage::OnGameStart() {
  const Profile profile("IngameBattlePage.OnGameStart", "");
  Global::IsGameOver = false;
  if (!Global::IsInGame()) {
    AddLog(LOG_TYPE::PAGE, "IngameBattlePage.Initialize() - Waiting for Level.IngameManager Creation...");
  }
  {
    const Profile waiting("IngameBattlePage.OnGameStart.WaitForIngameManager", "");
    while (!Global::IsInGame() || !Level::IngameManager()) co_await EndOfFrame();
  }
  // Scenes without a LevelSetting skip the wait for the ground.
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  while (level && !level->IsInitializedGroundCollider()) co_await EndOfFrame();
  AddLog(LOG_TYPE::PAGE, "IngameBattlePage.Initialize() - StartCoroutine (Level.IngameManager.OnGameStart ());");
  co_await Battle().OnGameStart();
  {
    const Profile thinking("IngameBattlePage.OnGameStart.InitAI", "");
    Battle().SetActiveCharacterAIs(false);
    Battle().InitializeCharacterAI();
  }
  if (const auto texts = CurrentIngameSetting().TextEffectManager) texts->Preload();
  if (const auto numbers = CurrentIngameSetting().ImageNumberManager) numbers->Preload();
  SetIngameControlWidget();
  co_await SendNetworkLoadingProgressComplete();
  // An optional, so that the measurement can be ended by reset() before PlayIntro; otherwise the
  // length of the cut-scene would count as loading time.
  std::optional<Profile> intro(std::in_place, "IngameBattlePage.OnGameStart.IntroProcess", "");
  InitPlayerCamera();
  Battle().SetShowIngameUIs(false);
  co_await Battle().SelectFirstBattlePhaseInCharacterAI();
  Battle().ActivateCharacterAnimators();
  Battle().SetNeedToSendNetworkInfo();
  // Battles without other players pass straight through, as WaitForPlayers tests for a multiplayer
  // game itself.
  co_await WaitForPlayers([](const NetworkScene& room) { return room.IsReceivedOnStartGame(); });
  // The loading screen goes after the wait, so players who load quickly don't look at a battle
  // that stands still.
  Global::UIManager()->OnLoadingProgress(false, false);
  intro.reset();
  co_await PlayIntro();
  co_await IntroEndSyncStep();
  BeginBattle();
}

// The control is registered in the setting before it is initialized; ReleaseIngameControlWidget
// takes the same two steps in reverse.
void IngameBattlePage::SetIngameControlWidget() {
  if (!_ingameControlWidget) return;
  CurrentIngameSetting().SetIngameControl(_ingameControlWidget);
  _ingameControlWidget->Initialize();
}

void IngameBattlePage::ReleaseIngameControlWidget() {
  if (!_ingameControlWidget) return;
  _ingameControlWidget->DeInitialize();
  CurrentIngameSetting().SetIngameControl(nullptr);
}

void IngameBattlePage::InitPlayerCamera() {
  Battle().SetPlayerCameraAnchorWithPlayerTranform();
  Battle().SetPlayerCameraViewTarget(nullptr, 0);
  // Cleared for a battle that is fought again, where the camera may still be in the state of the
  // last defeat.
  if (Battle().PlayerCamera) Battle().PlayerCamera->IsGameOverState = false;
}

// Players count down to their match; monsters that need it are introduced.
Task IngameBattlePage::PlayIntro() {
  if (CurrentIngameSetting().IsPvpMatchGame()) {
    // Want suspends until the page manager hands over the opened widget. The reference turns empty
    // when that widget is gone, which ends the loop below; if none was opened, the loop is
    // skipped.
    const Ref<Widget> count = co_await Engine::Want<Ref<Widget>>(this, [](auto opened) {
      return Global::PageManager()->AddWidget("Widgets/DualMatchStartCountWidget", {}, std::move(opened));
    });
    while (count) co_await EndOfFrame();
    co_return;
  }
  if (Battle().NeedCutScene()) {
    Battle().SetActiveCharacterAIs(false);
    Battle().SetShowIngameUIs(false);
    const auto wave = Battle().CurrentWaveData();
    // The introduction is for the first monster of the wave, so the wave must have at least one. A
    // missing status row gives level 1, since ShowCutSceneWidget ignores levels of 0 and less.
    const auto stats = TBL::MonsterStatusInfo::MonsterStatusInfo::Find(wave->SummonMonster_Status[0]);
    ShowCutSceneWidget(wave->SummonMonster_ID[0], stats ? stats->Level : 1);
  }
  while (Battle().IsPlayingCutscene()) co_await EndOfFrame();
}

void IngameBattlePage::BeginBattle() {
  IngameManager& battle = Battle();
  battle.SetShowIngameUIs(true);
  // Must come before UpdateBattleTimeText, which does nothing while the battle isn't marked as
  // running; the clock would otherwise show the layout's text until the next Update.
  battle.SetIsInBattle(true);
  UpdateBattleTimeText();
  battle.PlayAllCharacterReviveEffects();
  battle.SetActiveCharacterAIs(true);
  battle.SetActiveIngameControl(true);
  battle.SetNeedToSendNetworkInfo();
  SetActive(autoBattleWidget, true);
  if (battle.PlayerCamera) battle.PlayerCamera->Init_GameStartView();
  Global::IsGameStart = true;
  // After the general switches, because it takes some back: a companion battle hides the
  // auto-battle widget that was switched on a few lines above.
  SetBattleType();
  Global::UIManager()->OnLoadTouchWidget(false);
}

void IngameBattlePage::SetBattleType() {
  const IngameBattleType type = CurrentIngameSetting().IngameBattleType;
  if (type == Tutorial) StartTutorial();
  // What follows is for companion battles, where the player's own gauge and controls give way to
  // one gauge for each companion.
  if (type != CompanionBattle) return;
  Battle().TestCompanion();
  SetActive(autoBattleWidget, false);
  SetActive(_ingameControlWidget, false);
  SetActive(playerHpGauge, false);
  SetActiveAll(companionHpGaugeList, true);
}

// ---- Other players. All waits for them together have an end.

Task IngameBattlePage::WaitForPlayers(std::function<bool(const NetworkScene&)> haveCome) {
  const auto isWaiting = [&] {
    // Read anew in each frame, since the room may go away during the wait; without a room there is
    // nobody to wait for and the wait ends.
    const NetworkScene* const room = CurrentIngameSetting().NetworkScene;
    return CurrentIngameSetting().IsMultiPlayerGame() && room && !haveCome(*room);
  };
  while (isWaiting()) {
    co_await EndOfFrame();
    // Real time, so the limit holds even when the game's time is slowed or stopped.
    waitedForPlayers_ += Time().unscaledDelta;
    if (waitedForPlayers_ <= _waitForPlayersTime) continue;
    LeaveRoom(GameSlice::eErrorCode::FAILURE, nullptr);
    // A condition that is never true keeps the caller suspended, so OnGameStart can't go on to
    // begin a battle whose room has been left.
    co_await Until([] { return false; });  // the page is left
  }
}

Task IngameBattlePage::SendNetworkLoadingProgressComplete() {
  const IngameSetting& setting = CurrentIngameSetting();
  const Profile profile("IngameBattlePage.OnGameStart.MultiPlayerGame", "");
  AddLog(LOG_TYPE::NETWORK, "IngameBattlePage.Initialize() - Network Loading Waiting Process Start!");
  // Single battles, battles without a room and guild competitions have no loading progress to
  // report.
  if (!setting.IsMultiPlayerGame() || !setting.NetworkScene || setting.IngameBattleType == GuildCompetition) co_return;
  AddLog(LOG_TYPE::NETWORK, "NetworkSceneManager.SendLoadingProgressComplete(1.0f);");
  // Lives until the function ends, so it covers the whole wait for the answer.
  const WaitingOverlay waiting;
  co_await setting.NetworkScene->SendLoadingProgressComplete(1);
}

Task IngameBattlePage::IntroEndSyncStep() {
  NetworkScene* const room = CurrentIngameSetting().NetworkScene;
  if (!CurrentIngameSetting().IsMultiPlayerGame() || !room || room->IsSoloPlaying()) co_return;
  SetActive(waitingForSyncStepText, true);
  // Started as a task of its own instead of being awaited here, so that WaitForPlayers can watch
  // it and apply the shared limit. Awaiting it directly would wait as long as the slowest player
  // takes.
  const Task step = StartTask(this, room->SyncIntroEnd());
  co_await WaitForPlayers([step](const NetworkScene&) { return !step.IsRunning(); });
  SetActive(waitingForSyncStepText, false);
}

// ---- The tutorial

void IngameBattlePage::StartTutorial() {
  Global::PageManager()->AddWidget("Widgets/IngameIntroTutorialWidget");
  SetTargetView(false);
  // Hides the whole list, including the crosshair that OnStarted put at place 5; the tutorial
  // brings the parts back by their index.
  SetActiveTutorialHidden(-1, false);
  // The chat is hidden only if it is already open; this doesn't open it.
  if (const auto chat = Global::PageManager()->GetWidget("Widgets/ChatWidget")) SetActive(chat, false);
}

void IngameBattlePage::SetTargetView(bool isTarget) {
  if (_targetView) _targetView->SetViewMode(isTarget);
}

// An index of -1 means the whole list and also puts the control into its tutorial mode, without
// the full touch stick. Other indices outside the list are ignored, so a layout with fewer entries
// does no harm here.
void IngameBattlePage::SetActiveTutorialHidden(int index, bool active) {
  if (index == -1) {
    SetActiveAll(_tutorialHidden, active);
    if (!_ingameControlWidget) return;
    _ingameControlWidget->HiddenTutorialMode();
    _ingameControlWidget->SetActiveFullTouchStick(false);
  } else if (index >= 0 && index < std::ssize(_tutorialHidden)) {
    SetActive(_tutorialHidden[static_cast<std::size_t>(index)], active);
  }
}

// Behind the end of the tutorial nothing brings the controls back, such as a camera that returns to the player.
void IngameBattlePage::UpdateIngameControlWidget(bool show) {
  const auto tutorial =
      Global::PageManager()->GetWidget<IngameIntroTutorialWidget>("Widgets/IngameIntroTutorialWidget");
  const bool isOver = CurrentIngameSetting().IngameBattleType == Tutorial && tutorial && tutorial->IsEndTutorial();
  if (isOver) CurrentIngameSetting().SetIngameControl(nullptr);
  // Once the tutorial is over, the control stays hidden whatever `show` says.
  SetActive(_ingameControlWidget, show && !isOver);
}

// ---- Gauges and the camera

void IngameBattlePage::SetGaugeTargets(const Ref<Character>& player, const std::vector<Ref<Character>>& companions) {
  if (playerHpGauge) playerHpGauge->SetTargetCharacter(player);
  for (std::size_t i = 0; i < companionHpGaugeList.size(); ++i) {
    const Ref<HpGaugeWidget>& gauge = companionHpGaugeList[i];
    if (!gauge) continue;
    SetActive(gauge, i < companions.size());
    gauge->SetTargetCharacter(i < companions.size() ? companions[i] : nullptr);
  }
}

// `place` counts from 0; places that the layout doesn't have are ignored.
void IngameBattlePage::SetAllyGauge(int place, const Ref<Character>& player) {
  if (place < 0 || place >= std::ssize(_lowRaidPlayerHpGaugeList)) return;
  const Ref<HpGaugeWidget>& gauge = _lowRaidPlayerHpGaugeList[static_cast<std::size_t>(place)];
  if (gauge) gauge->SetTargetCharacter(player);
  SetActive(gauge, true);
}

void IngameBattlePage::SetDuelGauge(bool isOwn, const Ref<Character>& player) {
  const Ref<HpGaugeWidget>& gauge = isOwn ? _dualMatchMyPlayerHpGauge : _dualMatchOtherPlayerHpGauge;
  if (gauge) gauge->SetTargetCharacter(player);
}

void IngameBattlePage::ReplaceGaugeTarget(const Ref<Character>& from, const Ref<Character>& to) {
  // The list is a copy, but its references lead to the same widgets, so setting a target through
  // it changes the real gauges. This lets one loop cover companions, player and boss.
  std::vector<Ref<HpGaugeWidget>> gauges = companionHpGaugeList;
  gauges.insert(gauges.end(), {playerHpGauge, bossMonsterHpGauge});
  for (const Ref<HpGaugeWidget>& gauge : gauges) {
    if (gauge && gauge->TargetCharacter() == from) gauge->SetTargetCharacter(to);
  }
}

void IngameBattlePage::SetMonsterHPGauage(const Ref<Character>& monster) {
  if (!bossMonsterHpGauge) return;
  const Ref<Character>& shown = bossMonsterHpGauge->TargetCharacter();
  // A living monster keeps the gauge, so one that appears later doesn't push it out; a dead one or
  // none makes room.
  if (shown && !shown->IsDead()) return;
  SetActive(bossMonsterHpGauge, true);
  bossMonsterHpGauge->SetTargetCharacter(monster);
}

void IngameBattlePage::UpdateMonsterHpGauge() {
  const IngameManager* const battle = Level::IngameManager();
  if (!bossMonsterHpGauge || !battle) return;
  // While there is a player character the gauge follows that character's target in each frame, and
  // a player without a target empties it.
  if (battle->PlayerCharacter) bossMonsterHpGauge->SetTargetCharacter(battle->PlayerCharacter->TargetCharacter());
  // In the tutorial the gauge also disappears while nobody is targeted; elsewhere its visibility
  // is left alone here.
  if (battle->IsTutorial) SetActive(bossMonsterHpGauge, bossMonsterHpGauge->TargetCharacter() != nullptr);
}

void IngameBattlePage::SetFocusingIndex(int index) {
  if (index == _focusingIndex) return;
  _focusingIndex = index;
  UpdateCameraFocus();
}

// After the last companion that has come along it's the player's turn again.
void IngameBattlePage::UpdateCameraFocus() {
  // -1 becomes the largest size_t, so it fails the size test like any index past the end, and both
  // lead to the player. With two gauges, index 2 sets _focusingIndex back to -1.
  const auto index = static_cast<std::size_t>(_focusingIndex);
  Ref<HpGaugeWidget> gauge = index < companionHpGaugeList.size() ? companionHpGaugeList[index] : nullptr;
  // A gauge without a companion counts as past the end too, so the round closes after the last
  // companion who is there.
  if (!gauge || !gauge->TargetCharacter()) {
    _focusingIndex = -1;
    gauge = playerHpGauge;
  }
  if (gauge && gauge->TargetCharacter() && Global::IsInGame()) {
    Battle().SetPlayerCameraAnchor(gauge->TargetCharacter()->Host(), 0);
  }
}

void IngameBattlePage::OnToggleCompanionMode(int companionMode) {
  // Outside a battle there is no player, and the call has no effect.
  const Ref<Character> player = Global::IsInGame() ? Battle().PlayerCharacter : nullptr;
  if (player && player->AiController)
    player->AiController->CompanionMode = static_cast<AI::CompanionMode>(companionMode);
}

// ---- The clock, and the stars that the player would get now

void IngameBattlePage::UpdateBattleTimeText() {
  if (!Global::IsInGame() || !Battle().IsInBattle()) return;
  const IngameSetting& setting = CurrentIngameSetting();
  const float elapsed = Battle().BattleElapsedTime;
  if (setting.Mode().showsTimeLeft) {
    // The cast cuts towards zero: with a limit of 180, 170.4 seconds elapsed leave 9.6 and show
    // "09", and 185.5 leave -5.5 and show "-05". The sign is written apart so that the digits keep
    // their two places.
    const int left = static_cast<int>(setting.BattleTimeLimit - elapsed);
    SetText(_MatchBattleTimeText, fmt::format("{}{:02}", left < 0 ? "-" : "", std::abs(left)));
    return;
  }
  if (!battleTimeText) return;
  // Whole milliseconds first, then hundredths: 83.456 seconds become 83456, then 8345, which gives
  // 1 minute, 23 seconds and 45 hundredths, "01:23.45".
  const auto hundredths = static_cast<std::int64_t>(elapsed * 1000) / 10;
  // The minutes start again at 0 after an hour, as there is no place for hours.
  const auto seconds = hundredths / 100, minutes = seconds / 60 % 60;
  if (!setting.Mode().isStage) {
    SetText(battleTimeText, fmt::format("{:02}:{:02}.{:02}", minutes, seconds % 60, hundredths % 100));
    SetActive(StarMarksObject, false);
    return;
  }
  // Stages with a Hunt_SubType of 0 give no stars, and the result widget applies the same test.
  SetActive(StarMarksObject, setting.MonsterHuntItem && setting.MonsterHuntItem->Hunt_SubType != 0);
  if (!setting.MonterHuntGameType) return;
  SetText(battleTimeText, fmt::format("{}{:02}:{:02}", elapsed > 0 ? "" : "-", minutes, seconds % 60));
  const int grade = Battle().CalculateClearPoint();
  // Written in each frame, so the marks follow the grade down as well as up: a grade of 2 lights
  // marks 0 and 1 and darkens the rest.
  for (int i = 0; i < std::ssize(StarMarks); ++i) SetActive(StarMarks[static_cast<std::size_t>(i)], i < grade);
}

void IngameBattlePage::SetBattleTimeColor(const Color& color) { UIExtension::SetColor(battleTimeText, color); }

// ---- What it tells

void IngameBattlePage::AddNoticeMessage(const std::string& text) {
  if (text.empty() || !_inGameNoticeWidget) return;
  // The widget from the layout serves as the template, so several notices can be shown at once,
  // each with its own text.
  const Ref<SceneObject> copy = Instantiate(_inGameNoticeWidget->Host(), MainContents);
  // Position and rotation are set to zero so that the copy sits at the origin of MainContents,
  // wherever the template lies.
  copy->SetLocalPosition({});
  copy->SetLocalRotation({});
  SetActive(copy, true);
  copy->Get<InGameNoticeWidget>()->Set(text);
}

void IngameBattlePage::EndNotices() {
  if (!MainContents) return;
  // AddNoticeMessage keeps no list of its copies, so they are searched for below MainContents.
  for (const Ref<InGameNoticeWidget>& notice : MainContents->GetAllBelow<InGameNoticeWidget>()) notice->OnFinish();
}

void IngameBattlePage::PlayCutsceneMessageSequenceAsync(int) {}  // cut-scenes have no texts yet

void IngameBattlePage::ShowCutSceneWidget(int monsterID, int level) {
  // Ids and levels start at 1; anything lower opens nothing.
  if (monsterID <= 0 || level <= 0) return;
  Global::PageManager()->AddWidget("Widgets/CutSceneWidget", CutsceneUIData{monsterID, level});
}
