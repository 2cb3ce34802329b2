#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "engine/World.h"
#include "player/NotificationManager.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"

#include <algorithm>
#include <ranges>

// The page manager's widgets: opening, order and closing.

namespace {

constexpr int kReleased = -1;  // the order number of a widget that was closed

bool IsMessage(const ScreenPath& screen) {
  return screen.kind == ScreenKind::Message || screen.kind == ScreenKind::Notice;
}

}  // namespace

Task PageManager::AddWidget(std::string widgetResourcePath, Value data, Callback<const Ref<Widget>&> action,
                            bool isResourceLoad) {
  if (!IsScreenBuilt(widgetResourcePath)) return {};
  CheckScreenData(widgetResourcePath, data);
  if (IsMessage(*FindScreenPath(widgetResourcePath))) {
    std::erase_if(posted_,
                  [&](const Posted& each) { return each.frame != Time().frame || each.path == widgetResourcePath; });
    posted_.push_back({widgetResourcePath, data, Time().frame});
  }
  if (const Ref<Widget> widget = Find(widgetResourcePath)) {
    Show(widget, widgetResourcePath, data, {action});
    return {};
  }
  std::shared_ptr<Load>& known = loads_[widgetResourcePath];
  const bool isNew = !known;
  if (isNew) known = std::make_shared<Load>();
  const std::shared_ptr<Load> load = known;
  load->data = std::move(data);
  load->actions.push_back(std::move(action));
  if (isNew) load->task = StartTask(setting_, LoadWidget(std::move(widgetResourcePath), load, isResourceLoad));
  return load->task;
}

Task PageManager::LoadWidget(std::string path, std::shared_ptr<Load> load, bool isResourceLoad) {
  Global::LogManager()->AddLog(LOG_TYPE::PAGE, fmt::format("PageManager.OnAddWiget({})", path));
  const Ref<Object> asset = co_await ::Load<Object>(path, setting_, isResourceLoad);
  loads_.erase(path);
  if (const Ref<Widget> widget = MakeWidget(path, asset)) Show(widget, path, load->data, load->actions);
}

Ref<Widget> PageManager::MakeWidget(const std::string& path, const Ref<Object>& asset) {
  const Ref<SceneObject> screen = Global::UIManager()->Screens.Make(path, asset, RootObject());
  const Ref<Widget> widget = screen ? screen->Get<Widget>() : nullptr;
  if (!widget) {
    Destroy(screen);
    return nullptr;
  }
  const ScreenPath& row = *FindScreenPath(path);
  using enum ScreenKind;
  widget->IsStaticWidget = (row.traits & kStatic) != 0;
  widget->IsVolatileObject = (row.traits & kVolatile) != 0;
  widget->IsFullScreen = row.kind == Full;
  widget->IsPopupType = row.kind == Window || row.kind == Full || row.kind == Message;
  widget->IgnoreSetParentTransformPage = row.kind != Part && row.kind != Battle && row.kind != Full;
  widget->IsSetCanvasLayer = row.kind != Part && row.order == 0;
  if (row.kind != Part) widget->Canvas = screen->GetOrAdd<Canvas>();
  if (row.order) widget->Canvas->sortingOrder = row.order;
  const auto end = std::ranges::find_if(
      widgetList_, [&](const Ref<Widget>& other) { return !widget->IsPopupType && other && other->IsPopupType; });
  widgetList_.insert(end, widget);
  return widget;
}

// Opening one that is open goes through all of it again.
void PageManager::Show(const Ref<Widget>& widget, const std::string& path, const Value& data,
                       const std::vector<Callback<const Ref<Widget>&>>& actions) {
  const int order = widgetOrderNumber_++;
  const auto isClosed = [&] { return !widget || widget->WidgetOrderNumber != order; };
  widget->WidgetOrderNumber = order;
  Place(*widget);
  widget->WidgetPath = path;
  widget->InitializeWidget();
  if (isClosed()) return;
  widget->InitializeWidget(data);
  if (isClosed()) return;
  widget->OnEnableDisplay();
  currentWidget_ = widget;
  for (const auto& action : actions) action(widget);
}

void PageManager::Place(Widget& widget) {
  Ref<SceneObject> parent = RootObject();
  if (widget.IsFullScreen) {
    HideBeneath(&widget);
  } else if (currentPage_ && !widget.IgnoreSetParentTransformPage) {
    parent = currentPage_->MainContents ? currentPage_->MainContents : currentPage_->Host();
  }
  widget.Host()->SetParent(parent, Placement::KeepLocal);
  if (currentPage_) widget.SetUICamera(NextLayer(widget));
}

// Right above what is open, so that the places of messages and overlays are never reached.
int PageManager::NextLayer(const Widget& widget) const {
  int highest = 1;  // the page's own
  for (const Ref<Widget>& other : widgetList_) {
    const bool counts = other && other.Get() != &widget && other->IsActive && other->IsSetCanvasLayer && other->Canvas;
    if (counts) highest = std::max(highest, other->Canvas->sortingOrder);
  }
  return highest + 1;
}

// What lies directly beneath a full widget: the next full one, or else the page. Over a page without any other widget
// nothing is hidden.
void PageManager::HideBeneath(const Ref<Widget>& widget) {
  std::erase(widgetList_, nullptr);
  for (const Ref<Widget>& other : widgetList_ | std::views::reverse) {
    if (other == widget) continue;
    if (other->IsFullScreen && other->IsActive) return other->OnDisableDisplay();
    if (currentPage_) currentPage_->OnDisableDisplay();
    return;
  }
}

void PageManager::ShowBeneath(const Ref<Widget>& widget) {
  for (const Ref<Widget>& other : widgetList_ | std::views::reverse) {
    if (other && other != widget && other->IsFullScreen && other->IsActive) return other->OnEnableDisplay();
  }
  if (currentPage_) currentPage_->OnEnableDisplay();
}

Ref<Widget> PageManager::Find(std::string_view path) {
  const auto found = std::ranges::find_if(
      widgetList_, [path](const Ref<Widget>& widget) { return widget && widget->WidgetPath == path; });
  if (found == widgetList_.end()) return nullptr;
  const Ref<Widget> widget = *found;
  if (widget->IsPopupType) std::rotate(found, found + 1, widgetList_.end());
  return widget;
}

bool PageManager::IsOpen(std::string_view widgetResourcePath) const {
  return std::ranges::any_of(widgetList_, [&](const Ref<Widget>& widget) {
    return widget && widget->IsActive && widget->WidgetPath == widgetResourcePath;
  });
}

void PageManager::ShowMessage(const std::string& text, const std::function<void()>& confirmed) {
  Global::UIManager()->OnPopUp(ePopup::OneBtn, text, confirmed ? Callback<>(setting_, confirmed) : Callback<>());
}

void PageManager::ShowWaiting(bool isOn, const std::string& text) {
  Global::UIManager()->OnNetworkCommunicationProgress(isOn, text);
}

// One that can't be opened yet has been closed at once.
void PageManager::Open(std::string_view widgetResourcePath, const Value& data) {
  if (!IsScreenBuilt(widgetResourcePath)) return Global::NotificationManager()->EventNotifyRefresh();
  AddWidget(std::string(widgetResourcePath), data);
}

// ---- Closing

void PageManager::ReleaseWidget(const Ref<Widget>& widget, bool forceDelete) {
  if (!widget) return;
  widget->WidgetOrderNumber = kReleased;
  if (widget->IsFullScreen && widget->IsActive && !isReleasingAll_) ShowBeneath(widget);
  widget->FinalizeWidget();
  if (!widget || widget->WidgetOrderNumber != kReleased) return;  // it has gone with it, or was opened anew
  if (!widget->IsStaticWidget && (widget->IsVolatileObject || forceDelete)) {
    std::erase(widgetList_, widget);
    return Destroy(widget->Host());
  }
  widget->Host()->SetParent(RootObject(), Placement::KeepLocal);
}

void PageManager::ReleaseWidget(std::string_view widgetResourcePath) {
  const auto found = std::ranges::find_if(widgetList_ | std::views::reverse, [&](const Ref<Widget>& widget) {
    return widget && widget->WidgetPath == widgetResourcePath;
  });
  if (found != widgetList_.rend()) ReleaseWidget(Ref<Widget>(*found));
}

// A widget that is still being loaded won't come either. What was posted in the same frame as the change that closes it
// comes again: nobody can have read it.
void PageManager::ReleaseWidgets(bool alldestroy) {
  isReleasingAll_ = true;
  for (Posted& each : posted_) {
    if (each.frame == changeFrame_ && (IsOpen(each.path) || loads_.contains(each.path))) {
      unread_.push_back(std::move(each));
    }
  }
  posted_.clear();
  for (const auto& [path, load] : std::exchange(loads_, {})) load->task.Stop();
  const std::vector<Ref<Widget>> widgets = widgetList_;
  for (const Ref<Widget>& widget : widgets | std::views::reverse) ReleaseWidget(widget, alldestroy);
  std::erase(widgetList_, nullptr);
  isReleasingAll_ = false;
}

void PageManager::PostAgain() {
  for (const Posted& each : std::exchange(unread_, {})) AddWidget(each.path, each.data);
}
