/*
 * Keeps the connected handlers in one sorted list and delivers events to them by name.
 * NotifyToEventHandler copies the active ones, finds the name in a table made from FOR_EACH_EVENT,
 * has the arguments checked once without a handler, and then calls each handler through the same
 * row. Connecting and disconnecting change the list together with the handler's isConnected_ flag.
 * Both may happen inside a handler's callback, so the loops that call handlers walk a copy.
 */
#include "core/EventHub.h"

#include "core/Global.h"
#include "core/LogManager.h"

#include <algorithm>
#include <tuple>

using Argument = EventHub::Argument;

namespace {

// Calls a handler's method with arguments that were checked.
template <auto method>
struct Invoke;
template <class... Parameters, void (EventHanlder::*method)(Parameters...)>
struct Invoke<method> {
  template <std::size_t... places>
  static bool Call(EventHanlder* handler, const std::vector<Argument>& args, std::index_sequence<places...>) {
    // The count comes first, since args[places] would otherwise reach past the end. For
    // OnSdkG3dLogin, int and string fail here, while int, bool, string fail the type test below:
    // nothing is converted.
    if (args.size() != sizeof...(Parameters)) return false;
    if (!(std::holds_alternative<std::remove_cvref_t<Parameters>>(args[places]) && ...)) return false;
    if (handler) (handler->*method)(std::get<std::remove_cvref_t<Parameters>>(args[places])...);
    return true;
  }
  // Without a handler it only says whether the arguments fit.
  static bool Run(EventHanlder* handler, const std::vector<Argument>& args) {
    return Call(handler, args, std::index_sequence_for<Parameters...>());
  }
};

struct EventMethod {
  std::string_view name;
  bool (*run)(EventHanlder* handler, const std::vector<Argument>& args);
};

// An event added to FOR_EACH_EVENT gets its row here by itself. The methods are virtual, so the
// call through the pointer runs a subclass's override.
constexpr EventMethod events[] = {
#define ROW(Name, ...) {#Name, &Invoke<&EventHanlder::Name>::Run},
    FOR_EACH_EVENT(ROW)
#undef ROW
};

std::string NameOf(const Ref<EventHanlder>& handler) { return handler->Host()->Name(); }

}  // namespace

void EventHub::Write(std::string_view colour, std::string_view message) {
  if (!Global::LogManager()) return;
  Global::LogManager()->AddLog(LOG_TYPE::NOTIFICATION, fmt::format("<color=#{}>{}</color>", colour, message));
}

void EventHub::ConnectHandler(const Ref<EventHanlder>& handler) {
  if (!handler) return LogWarning("NotificationManager.ConnectHandler( null )");
  if (!handler->HasConnectHandler()) {
    return Log(fmt::format("NotificationManager.ConnectHandler({}) -> HasConnectHandler == false", NameOf(handler)));
  }
  if (std::ranges::count(handlers_, handler)) return;
  handlers_.push_back(handler);
  // Page (100) goes before Widget (10) and Default (0), and equal orders keep the order of
  // connecting. A destroyed handler may still be in the list and can't be asked, so it counts as
  // Default.
  std::ranges::stable_sort(handlers_, std::greater(), [](const Ref<EventHanlder>& each) {
    return each ? each->GetOrder() : EventHanlder::EventHandlerOrder::Default;
  });
  handler->isConnected_ = true;
  handler->OnConnectHandler();
  Log(fmt::format("NotificationManager.ConnectHandler({}) -> Handler Count: {}", NameOf(handler), handlers_.size()));
}

void EventHub::DisconnectHandler(const Ref<EventHanlder>& handler) {
  if (!handler) return LogWarning("NotificationManager.DisconnectHandler( null )");
  const auto found = std::ranges::find(handlers_, handler);
  if (found == handlers_.end()) return;
  // The parameter is used again after this, so callers must not pass a reference to an element of
  // handlers_ itself.
  handlers_.erase(found);
  handler->isConnected_ = false;
  handler->OnDisconnectHandler();
  Log(fmt::format("NotificationManager.DisconnectHandler({}) -> Handler Count: {}", NameOf(handler), handlers_.size()));
}

void EventHub::AllDisconnectHandler() {
  // The list is emptied before the first callback, so one that connects or disconnects handlers
  // doesn't disturb this loop.
  for (const Ref<EventHanlder>& handler : std::exchange(handlers_, {})) {
    if (!handler) continue;
    handler->isConnected_ = false;
    handler->OnDisconnectHandler();
  }
}

void EventHub::UpdateHandler() {
  std::erase(handlers_, nullptr);
  for (const Ref<EventHanlder>& handler : std::vector(handlers_)) {
    if (!handler->IsActiveAndEnabled()) DisconnectHandler(handler);
  }
}

std::string EventHub::NotifyToEventHandler(std::string_view methodName, const std::vector<Argument>& args) {
  std::vector<Ref<EventHanlder>> active;
  std::ranges::copy_if(handlers_, std::back_inserter(active),
                       [](const auto& handler) { return handler && handler->IsActiveAndEnabled(); });
  const auto event = std::ranges::find(events, methodName, &EventMethod::name);
  std::string fault;
  if (active.empty()) {
    fault = fmt::format("NotificationManager.NotifyToHandler -> zero count handler list. method name : {}", methodName);
  } else if (event == std::end(events) || !event->run(nullptr, args)) {
    for (const Ref<EventHanlder>& handler : active) {
      fault +=
          fmt::format("NotificationManager.NotifyToHandler -> not find method. handler name : {}, method name : {}\n",
                      NameOf(handler), methodName);
    }
  }
  if (!fault.empty()) {
    LogError(fault);
    return fault;
  }
  // Activity isn't asked again here: a handler that an earlier one has hidden still hears this
  // event.
  for (const Ref<EventHanlder>& handler : active) {
    if (!handler) continue;  // one before it destroyed it
    if (TellsWhoHears()) Log(fmt::format("Invoke = {}, method = {}", NameOf(handler), methodName));
    event->run(handler.Get(), args);
  }
  Log(fmt::format("NotifyToPluginHandler({})", methodName));
  return "";
}
