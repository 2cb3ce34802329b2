/*
 * Does what pages share when they are entered and left: showing the object, hearing events,
 * opening widgets and dropping leftovers. Entry runs OnInitializePage, OnEnterPage and
 * OnEnterPageExit, the last of which can refuse the page; leaving runs OnFinalizePage and then
 * OnExitPage. The active_ flag and DeactiveTime, set on the way, tell the page manager which
 * cached pages it may destroy.
 */
#include "ui/Page.h"

#include "base/Entries.h"
#include "battle/character/CharacterManager.h"
#include "core/EventHub.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Widgets.h"
#include "engine/graphics/Graphics.h"
#include "player/ContentsManager.h"
#include "player/NotificationManager.h"
#include "ui/CoroutineExtension.h"
#include "ui/Display.h"
#include "ui/PageManager.h"

namespace {

void AddLog(const Page& page, std::string_view what) {
  Global::LogManager()->AddLog(LOG_TYPE::PAGE, fmt::format("{}.{}()", page.Host()->Name(), what));
}

}  // namespace

ComponentParts Page::Parts() {
  static constexpr Member fields[] =
      MEMBERS(Page, _contentsManagerIndex, MainContents, BackGroundImage, _ignoreRemovePageScheduler, ButtonList,
              ToggleList, _eventTriggering, DeactiveLoadingImage, _chracterCamera);
  return {fields, {}};
}

void Page::OnConnectHandler() { EventHub::Current()->Log(fmt::format("{}Page.OnConnectHandler()", Host()->Name())); }
void Page::OnDisconnectHandler() {
  EventHub::Current()->Log(fmt::format("{}Page.OnDisconnectHandler()", Host()->Name()));
}

// While a game runs, a change of data announces nothing here.
void Page::OnCSChangeGameDataTable(const ChangedNames&) {
  if (!Global::IsInGame()) Global::NotificationManager()->EventNotify();
}

void Page::OnInitializePage() {
  AddLog(*this, "OnInitializePage");
  RenderState().globals.Set("_RippleIntensity", 0.f);
  for (const std::string& path : widgetInfos) Global::PageManager()->AddWidget(path);
  SetActive(Host(), true);
  // Connected before OnEnterPage, so changes that arrive while the entry still waits are heard
  // too.
  if (EventHub* hub = EventHub::Current()) hub->ConnectHandler(this);
  OnEnableDisplay();
  active_ = true;
}

Task Page::OnEnterPage(Value) {
  AddLog(*this, "OnEnterPage");
  SetActive(Host(), true);
  // The page manager awaits this, so the loading overlay stays at least until the frame has ended.
  co_await EndOfFrame();
}

bool Page::OnEnterPageExit() {
  if (!Global::DataManager()->GameDataTable()) return true;  // nobody has signed in yet
  // False makes the page manager go back, or sign out where this is the lobby.
  if (!CheckContentsManager()) return false;
  if (_eventTriggering) Global::NotificationManager()->EventNotify();
  return true;
}

bool Page::CheckContentsManager() const { return ContentsManager::IsOpen(_contentsManagerIndex); }

// Also runs without OnExitPage, when the same page is entered again or a cached one is destroyed,
// so what belongs to leaving the screen has no place here.
void Page::OnFinalizePage() {
  AddLog(*this, "OnFinalizePage");
  active_ = false;
  DeactiveTime = DateTime::Now();
  if (EventHub* hub = EventHub::Current()) hub->DisconnectHandler(this);
}

void Page::OnExitPage() {
  AddLog(*this, "OnExitPage");
  // Ends what StartCustomCoroutine started, before the page is hidden and the characters are
  // cleared.
  StopTasks(this);
  BackAction.clear();
  SetActive(Host(), false);
  if (Global::CharacterManager()) Global::CharacterManager()->ClearCharacters(false);
}

void Page::OnEnableDisplay() {
  // Without MainContents the page's whole object is switched, and the camera is left as it is.
  Display(MainContents ? MainContents : Host(), MainContents != nullptr, true);
  if (MainContents) SetEnabled(_chracterCamera, true);
}

void Page::OnDisableDisplay() {
  Display(MainContents ? MainContents : Host(), MainContents != nullptr, false);
  if (MainContents) SetEnabled(_chracterCamera, false);
}

// ---- For the pages themselves

CustomButton* Page::GetCustomButton(int index) { return EntryOf(ButtonList, index); }
CustomToggle* Page::GetCustomToggle(int index) { return EntryOf(ToggleList, index); }

void Page::SetCustomButton(int index, Callback<> action) {
  if (CustomButton* button = GetCustomButton(index)) button->Set(std::move(action));
}
void Page::SetCustomToggle(int index, Callback<bool> action) {
  if (CustomToggle* toggle = GetCustomToggle(index)) toggle->Set(std::move(action));
}

Task Page::StartCustomCoroutine(Task Method, std::function<void(const std::exception&)> ExceptionAction) {
  // SetCoroutine deals with what the routine throws; StartTask ties it to this page, so that
  // StopTasks finds it.
  return StartTask(this, CoroutineExtension::Function::SetCoroutine(this, std::move(Method), ExceptionAction));
}

void Page::OnPageTransition(std::string PageName, Callback<> Action) {
  Global::PageManager()->Transition(std::move(PageName), true, std::move(Action));
}
void Page::OnPageTransitionWithoutLoading(std::string PageName) {
  Global::PageManager()->Transition(std::move(PageName), false);
}
void Page::OnPageTransitions(std::string PageName, Value data, bool ShowLoading, Callback<> Action) {
  Global::PageManager()->TransitionWithData(std::move(PageName), std::move(data), ShowLoading, std::move(Action));
}
