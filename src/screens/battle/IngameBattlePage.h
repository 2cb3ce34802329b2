#pragma once
#include "battle/level/BattleWidgets.h"
#include "engine/widgets/Canvas.h"
#include "network/BattleResultData.h"
#include "network/RequestTypes.h"
#include "screens/battle/control/AutoBattleWidget.h"
#include "screens/battle/control/IngameControlWidget.h"
#include "screens/battle/marks/HpGaugeWidget.h"
#include "screens/battle/marks/InGameNoticeWidget.h"
#include "screens/battle/marks/TargetViewWidget.h"
#include "ui/Page.h"

namespace GameSlice {
struct RewardItem;
struct UseCompanionHPInfo;
}  // namespace GameSlice

// The page of every battle. It is entered when the battle's scene has been loaded, begins the battle, holds its
// display, and in the end settles it with the server and leaves. Which battle it is stands in `IngameSetting`.
class IngameBattlePage : public Page, public BattlePage {
 public:
  // From its layout, which may lack any of these.
  Ref<CanvasGroup> battleInfoCanvasGroup;  // all that is shown of the battle
  Ref<AutoBattleWidget> autoBattleWidget;
  Ref<IngameControlWidget> _ingameControlWidget;
  Ref<HpGaugeWidget> bossMonsterHpGauge, playerHpGauge;
  std::vector<Ref<HpGaugeWidget>> companionHpGaugeList;
  Ref<HpGaugeWidget> _dualMatchMyPlayerHpGauge, _dualMatchOtherPlayerHpGauge;
  std::vector<Ref<HpGaugeWidget>> _lowRaidPlayerHpGaugeList;
  Ref<Text> waitingForSyncStepText;  // for the other players
  Ref<Text> waitingForResponseText;  // for the server, at the end
  Ref<Text> battleTimeText;
  Ref<SceneObject> _MatchBattleTimeGroupObject;
  Ref<Text> _MatchBattleTimeText;  // seconds left
  Ref<SceneObject> StarMarksObject;
  std::vector<Ref<SceneObject>> StarMarks;
  Ref<InGameNoticeWidget> _inGameNoticeWidget;  // copied for each notice
  Ref<TargetViewWidget> _targetView;
  std::vector<Ref<SceneObject>> _tutorialHidden, _companionBattleHidden;
  float _waitForPlayersTime = 60;  // real seconds that other players may take in all

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void OnStarted() override;
  void Update() override;

  // For the battle.
  void ShowIngameUIs(bool show) override;
  void UpdateIngameControlWidget(bool show) override;
  void AddNoticeMessage(const std::string& text) override;
  void EndNotices();
  void SetBattleTimeColor(const Color& color) override;
  void PlayCutsceneMessageSequenceAsync(int messageSequenceId) override;
  void SetBattleResultData(const std::string& name, int value) override;
  void SetGaugeTargets(const Ref<Character>& player, const std::vector<Ref<Character>>& companions) override;
  void SetAllyGauge(int place, const Ref<Character>& player) override;
  void SetDuelGauge(bool isOwn, const Ref<Character>& player) override;
  void ReplaceGaugeTarget(const Ref<Character>& from, const Ref<Character>& to) override;
  void SetMonsterHPGauage(const Ref<Character>& monster) override;
  void ShowCutSceneWidget(int monsterID, int level) override;
  void SingleGameEnd() override;
  void MultiGameEnd() override;
  void HideWaitingForResponse() override { SetActive(waitingForResponseText, false); }

  // Whom the camera follows: -1 is the player, others are companions by their gauges.
  int FocusingIndex() const override { return _focusingIndex; }
  void SetFocusingIndex(int index) override;

  // For the tutorial, which shows one thing after another; -1 is all of them.
  void SetTargetView(bool isTarget);
  void SetActiveTutorialHidden(int index, bool active);

  void ReleaseIngameControlWidget();
  void OutgameTransition();  // leaves the battle, for the page that follows it

  // For layouts.
  void OnGameEnd(int result);
  void GameContinue();
  void OnToggleCompanionMode(int companionMode);

  static ComponentParts Parts();

 private:
  void PutStickBelowGauges();
  void SetVisibleUIByGameType();
  void GameStart();
  Task OnGameStart();
  void SetIngameControlWidget();
  void InitPlayerCamera();
  Task WaitForPlayers(std::function<bool(const NetworkScene&)> haveCome);
  Task SendNetworkLoadingProgressComplete();
  Task PlayIntro();
  Task IntroEndSyncStep();
  void BeginBattle();
  void SetBattleType();
  void StartTutorial();

  void UpdateBattleTimeText();
  void UpdateMonsterHpGauge();
  void UpdateCameraFocus();

  // The end.
  struct Settlement;
  Task Settle();
  static float HealthShare(const Character& character);
  static List<std::shared_ptr<GameSlice::UseCompanionHPInfo>> CompanionHealth();
  void ReceivedSingleGameEnd(GameSlice::eErrorCode code, bool result);
  void ReceivedCompanionBattleEnd(bool result, const std::shared_ptr<GameSlice::CompanionBattleResultInfo>& resultInfo);
  void ReceiveMonsterAssaultDenEnd(bool isDone, GameSlice::eGameResult result,
                                   const List<std::shared_ptr<GameSlice::RaidBattleResultInfo>>& players,
                                   const std::shared_ptr<GameSlice::RewardItem>& reward);
  void ReceivedDualMatchGameEnd(bool isDone, const std::shared_ptr<BattleResultData>& resultData);
  void OfferRetry(GameSlice::eErrorCode code, const std::exception_ptr& failure);
  void LeaveRoom(GameSlice::eErrorCode code, const std::exception_ptr& failure);
  void CloseRoom();
  void Leave();

  int _focusingIndex = -1;
  float waitedForPlayers_ = 0;
  std::shared_ptr<BattleResultData> _battleResultData = std::make_shared<BattleResultData>();
  bool hasEnded_ = false;  // a battle of several players
};
