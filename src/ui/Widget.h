#pragma once
#include "core/EventHanlder.h"
#include "engine/Event.h"
#include "engine/Task.h"
#include "engine/Widgets.h"
#include "ui/controls/ButtonUIModule.h"

// What is placed over a page: windows, panels, messages, the controls of a battle. `PageManager::AddWidget` opens it by
// its path; opening one that is open initialises it again, so every fill sets every part.
class Widget : public EventHanlder {
 public:
  std::vector<CustomButton> ButtonList;
  std::vector<CustomToggle> ToggleList;
  Ref<Engine::Canvas> Canvas;     // without one: the first below it
  Ref<RawImage> BackGroundImage;  // shows the page's

  // How it stands among the others: the page manager sets these by the table of screens.
  bool IsStaticWidget = false;    // kept through page changes
  bool IsVolatileObject = false;  // destroyed when it closes
  bool IsPopupType = true;        // closed by the back button, and in front of the others
  bool IsSetCanvasLayer = true;   // its canvas gets the next sorting order
  bool IsFullScreen = false;      // hides what lies beneath
  bool IgnoreSetParentTransformPage = false;

  std::string WidgetPath;
  bool IsActive = false;  // initialised and not finalised
  int WidgetOrderNumber = 0;

  EventHandlerOrder GetOrder() const override { return EventHandlerOrder::Widget; }
  void OnConnectHandler() override;
  void OnDisconnectHandler() override;

  // Both run at every opening, in this order; the data may be of any type, or none. A widget that removes itself
  // meanwhile returns at once, and isn't shown.
  virtual void InitializeWidget();
  virtual void InitializeWidget(const Value& data);
  // Closes it for whatever reason; the page may have left already. Work that must happen at every closing stands here:
  // the base first, then the next notice.
  virtual void FinalizeWidget();
  virtual void OnEnableDisplay();
  virtual void OnDisableDisplay();
  // Closes itself. One that lies in another's layout is only finalised.
  virtual void OnRemoveSelf();

  void SetUICamera(int layer);
  bool SetCustomButton(int index, Callback<> action);  // false for an index that the layout lacks
  bool SetCustomToggle(int index, Callback<bool> action);
  // Runs a routine until the widget closes. What it throws is logged, and the action is called.
  Task StartCustomCoroutine(Task Method, std::function<void(const std::exception&)> ExceptionAction = {});
  void OnPageTransition(std::string PageName);
  void OnPageTransition(std::string PageName, Value data, bool ShowLoading = true);

  static ComponentParts Parts();

 private:
  void Appear();
};
