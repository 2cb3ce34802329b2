#include "ui/UITypes.h"

#include "ui/Page.h"
#include "ui/ScreenMaker.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/controls/UISound.h"
#include "ui/messages/LoadingWidget.h"
#include "ui/messages/PopupWidget.h"

void RegisterUITypes() {
  RegisterComponent<Page, EventHanlder>();
  RegisterComponent<Widget, EventHanlder>();
  RegisterComponent<SceneScreen>();
  RegisterComponent<ButtonUIModule>();
  RegisterComponent<UIImageToggle>();
  RegisterComponent<UIBackButton>();
  RegisterComponent<UISound>();
  RegisterComponent<UISoundObject, SoundObject>();
  RegisterComponent<LoadingWidget, Widget>();
  RegisterComponent<LoadingProgress>();
  RegisterComponent<PopupWidget, Widget>();
  RegisterComponent<SellPopupWidget, PopupWidget>();
  RegisterComponent<ToastMessageWidget, Widget>();
  RegisterComponent<NetworkcommunicationWidget, Widget>();
}
