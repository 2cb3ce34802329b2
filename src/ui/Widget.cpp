#include "ui/Widget.h"

#include "base/Entries.h"
#include "core/EventHub.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "ui/CoroutineExtension.h"
#include "ui/Display.h"
#include "ui/PageManager.h"

namespace {

void AddLog(const Widget& widget, std::string_view what) {
  Global::LogManager()->AddLog(LOG_TYPE::WIDGET, fmt::format("{} {}()", widget.Host()->Name(), what));
}

}  // namespace

ComponentParts Widget::Parts() {
  static constexpr Member fields[] = MEMBERS(Widget, ButtonList, ToggleList, Canvas, BackGroundImage);
  static constexpr NamedOperation operations[] = {OPERATION(Widget, OnRemoveSelf)};
  return {fields, operations};
}

void Widget::OnConnectHandler() {
  EventHub::Current()->Log(fmt::format("{}Widget.OnConnectHandler()", Host()->Name()));
}
void Widget::OnDisconnectHandler() {
  EventHub::Current()->Log(fmt::format("{}Widget.OnDisconnectHandler()", Host()->Name()));
}

void Widget::Appear() {
  SetActive(Host(), true);
  AddLog(*this, "InitializeWidget");
  IsActive = true;
}

void Widget::InitializeWidget() {
  const Ref<Page> page = Global::PageManager()->CurrentPage();
  if (BackGroundImage && page && page->BackGroundImage) BackGroundImage->texture = page->BackGroundImage->texture;
  Appear();
}
void Widget::InitializeWidget(const Value&) { Appear(); }

void Widget::FinalizeWidget() {
  StopTasks(this);
  SetActive(Host(), false);
  AddLog(*this, "FinalizeWidget");
  IsActive = false;
}

void Widget::OnEnableDisplay() { Display(Canvas ? Canvas->Host() : Host(), Canvas != nullptr, true); }
void Widget::OnDisableDisplay() { Display(Canvas ? Canvas->Host() : Host(), Canvas != nullptr, false); }

void Widget::OnRemoveSelf() {
  StopTasks(this);
  if (WidgetPath.empty()) return FinalizeWidget();
  Global::PageManager()->ReleaseWidget(this);
}

void Widget::SetUICamera(int layer) {
  if (!IsSetCanvasLayer) return;
  if (!Canvas) Canvas = Host()->GetBelow<Engine::Canvas>(Engine::Visit::All);
  if (Canvas) Canvas->sortingOrder = layer;
}

bool Widget::SetCustomButton(int index, Callback<> action) {
  CustomButton* const button = EntryOf(ButtonList, index);
  if (button) button->Set(std::move(action));
  return button != nullptr;
}

bool Widget::SetCustomToggle(int index, Callback<bool> action) {
  CustomToggle* const toggle = EntryOf(ToggleList, index);
  if (toggle) toggle->Set(std::move(action));
  return toggle != nullptr;
}

Task Widget::StartCustomCoroutine(Task Method, std::function<void(const std::exception&)> ExceptionAction) {
  return StartTask(this, CoroutineExtension::Function::SetCoroutine(this, std::move(Method), ExceptionAction));
}

void Widget::OnPageTransition(std::string PageName) { Global::PageManager()->Transition(std::move(PageName)); }
void Widget::OnPageTransition(std::string PageName, Value data, bool ShowLoading) {
  Global::PageManager()->TransitionWithData(std::move(PageName), std::move(data), ShowLoading);
}
