#include "screens/quests/TutorialManager.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "screens/quests/TutorialWidget.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"
#include "ui/data/CampaignData.h"

#include <algorithm>

using TBL::TutorialInfoTable::Tutorial;

static constexpr const char* kWidget = "Widgets/TutorialWidget";

// What becomes of a step that belongs to another page.
enum class TutorialManager::Move {
  Always,          // the player is brought there
  ToCampaign,      // to the stages
  AfterBattle,     // nobody can be brought there: a group that begins so goes back to where it can
  FirstThenStays,  // there for the first step; a later one is shown wherever the player is
  Stays,
};

static void LogStep(std::string_view what, int id) {
  Global::LogManager()->AddLog(LOG_TYPE::DEBUG, fmt::format("tutorialManager {}{}", what, id));
}

// A step that can't come must not leave the last one on the screen, which waits for it and takes all touches.
static void GiveUp(std::string_view what, int id) {
  LogStep(what, id);
  Global::PageManager()->ReleaseWidget(kWidget);
}

// No step is shown then: the next page's notices bring it.
static bool IsElsewhere() { return Global::PageManager()->IsChangingPage() || Global::IsInGame(); }

void TutorialManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  Global::NotificationManager()->StartTutorial = {managerSetting, [this](int groupID) { Initialize(groupID); }};
}

void TutorialManager::Initialize(int groupID) {
  const auto group = Tutorial::Find(groupID);
  if (group && (!_curTable || _curTable->StepGroup_ID != groupID)) {
    Clear();
    InitProgress(group->StartStep_ID);
  } else {
    InitProgress(_curTable ? _curTable->TutorialStep_ID : -1);
  }
}

void TutorialManager::InitProgress(int stepID) {
  const auto step = Step::Find(stepID);
  if (!step) return LogStep("InitProgress stepID: ", stepID);
  _curTable = step;
  if (IsElsewhere()) return;
  const auto widget = Global::PageManager()->GetWidget<TutorialWidget>(kWidget);
  if (widget && widget->IsShowing(*step)) return;
  const std::string& scene = step->TuturialScene;
  const bool isThere = scene.empty() || scene == Global::PageManager()->CurrentPageResourcePath();
  if (!isThere && MoveToScene(scene)) return;
  _isFirstTutorial = false;
  opening_.Stop();
  opening_ = Global::StartCoroutine(OpenTutorialScene(step));
}

// What a step points at may lie beneath a window, which the player closes first. He can't while the last step is still
// there, and steps for windows name them.
static bool IsCovered(const TBL::TutorialInfoTable::TutorialStep& step) {
  if (step.TuturialScene.ends_with("Widget") || Global::PageManager()->IsOpen(kWidget)) return false;
  return std::ranges::any_of(Global::PageManager()->WidgetList(), [](const Ref<Widget>& widget) {
    return widget && widget->IsPopupType && widget->IsActive;
  });
}

// Touches are kept away until the widget has the step. The player's last one may still lead to another page.
Task TutorialManager::OpenTutorialScene(Step::Handle step) {
  co_await Until([step] { return !IsCovered(*step); });
  struct TouchBlock {
    TouchBlock() { Global::UIManager()->OnLoadTouchWidget(true); }
    ~TouchBlock() {
      if (Global::UIManager()) Global::UIManager()->OnLoadTouchWidget(false);
    }
  } const block;
  co_await Seconds(0.5);
  co_await Until([] { return !Global::NetworkManager()->IsNotworkProcessing(); });
  if (IsElsewhere()) co_return;
  co_await Global::PageManager()->AddWidget(kWidget, step);
}

// True where the step doesn't come now.
bool TutorialManager::MoveToScene(const std::string& scene) {
  using enum Move;
  constexpr std::pair<std::string_view, Move> moves[] = {
      {"LobbyPage", Always},
      {"CampaignPage", ToCampaign},
      {"CampaignStageInfoWidget", ToCampaign},
      {"CampaignResultSettlePage", AfterBattle},
      {"CompanionManagementPage1", FirstThenStays},
      {"SkillManagementWidget", Stays},
      {"DungeonPage", Stays},
      {"SmithyPage", Stays},
      {"ComposeCompanionItemWidget", Stays},
      {"ArenaPage", Stays},
  };
  PageManager& pages = *Global::PageManager();
  const auto* const move = std::ranges::find(moves, scene, &std::pair<std::string_view, Move>::first);
  if (move == std::end(moves)) {
    GiveUp("MoveToScene " + scene + " ", _curTable->TutorialStep_ID);
    return true;
  }
  const bool isFirst = _isFirstTutorial;
  switch (move->second) {
    case Always:
      pages.Transition(scene);
      break;
    case ToCampaign:
      if (pages.CurrentPageResourcePath() == "CampaignPage") return false;
      pages.TransitionWithData("CampaignPage", CampaignData{HuntType::Normal});
      break;
    case AfterBattle:
      if (!isFirst) return false;
      JumpRestartPoint();
      return true;
    case FirstThenStays:
      if (!isFirst) return false;
      pages.Transition(scene);
      break;
    case Stays:
      return false;
  }
  _isFirstTutorial = false;
  return true;
}

void TutorialManager::JumpRestartPoint() {
  const auto restart = Step::FindIf(
      [this](const Step& step) { return step.StepGroup_ID == _curTable->StepGroup_ID && step.RestartPoint; });
  if (!restart || restart == _curTable) {
    return GiveUp("JumpRestartPoint stepTbl null ", _curTable->TutorialStep_ID);
  }
  InitProgress(restart->TutorialStep_ID);
}

void TutorialManager::Clear() {
  opening_.Stop();
  _curTable = nullptr;
  _isFirstTutorial = true;
}

void TutorialManager::Clear(int groupID) {
  if (_curTable && _curTable->StepGroup_ID == groupID) Clear();
}
