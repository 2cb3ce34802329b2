#pragma once
#include "base/DateTime.h"
#include "core/EventHanlder.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "ui/controls/ButtonUIModule.h"

// A page fills the screen; one is shown at a time. The page manager calls, from its entry to the next page's:
//
//   OnInitializePage, OnEnterPage(data), OnEnterPageExit ... OnFinalizePage, OnExitPage
//
// It then stays in the manager's cache with all its fields, so every entry sets every field that it shows or tests.
class Page : public EventHanlder {
 public:
  // From its layout.
  int _contentsManagerIndex = 0;            // the row that locks it; none for always open
  Ref<SceneObject> MainContents;            // what a full widget hides; parts hang here
  Ref<RawImage> BackGroundImage;            // widgets with a background of their own show the same
  bool _ignoreRemovePageScheduler = false;  // cached however long ago it was left
  std::vector<CustomButton> ButtonList;
  std::vector<CustomToggle> ToggleList;
  bool _eventTriggering = false;     // entering it tells the player of what has become possible
  bool DeactiveLoadingImage = true;  // else it hides the loading overlay itself
  Ref<Component> _chracterCamera;    // shows its characters; on while the page is displayed

  // From the page manager.
  std::string ResourcePath;
  std::vector<std::string> widgetInfos;  // the widgets that open with it
  DateTime DeactiveTime;                 // when it was left, by the device's clock

  // What the back button undoes, the last one first. Whoever opens a panel pushes one action, once until it has run;
  // it only undoes. Leaving the page forgets them.
  std::vector<Callback<>> BackAction;

  EventHandlerOrder GetOrder() const override { return EventHandlerOrder::Page; }
  void OnConnectHandler() override;
  void OnDisconnectHandler() override;
  // A page draws itself anew first, and then calls this one, which tells the player what has become possible.
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;

  // Enters with the data of the change, of any type: a plain change gives the short -1, going back the short 0. The
  // page does its own work first and awaits this one last; the loading overlay stays until it has ended.
  virtual Task OnEnterPage(Value data);
  // Leaves for another page: own work first, this one last. The page's widgets are still there.
  virtual void OnExitPage();
  virtual void BackPage() {}  // the player was sent out of the guild
  virtual void OnEnableDisplay();
  virtual void OnDisableDisplay();

  void OnInitializePage();
  bool OnEnterPageExit();  // false where the page is locked
  void OnFinalizePage();
  bool GetActive() const { return active_; }
  bool CheckContentsManager() const;

  // These do nothing for an index that the layout lacks.
  void SetCustomButton(int index, Callback<> action);
  CustomButton* GetCustomButton(int index);
  void SetCustomToggle(int index, Callback<bool> action);
  CustomToggle* GetCustomToggle(int index);

  // Runs a routine on the page until it is left. What it throws is logged, and the action is called.
  Task StartCustomCoroutine(Task Method, std::function<void(const std::exception&)> ExceptionAction = {});

  void OnPageTransition(std::string PageName, Callback<> Action = {});
  void OnPageTransitionWithoutLoading(std::string PageName);
  void OnPageTransitions(std::string PageName, Value data, bool ShowLoading = true, Callback<> Action = {});

  // It hears events from its initialisation to its end, whether it is enabled or not.
  void OnEnabled() override {}
  void OnDisabled() override {}
  static ComponentParts Parts();

 private:
  bool active_ = false;
};
