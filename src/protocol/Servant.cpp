/*
 * Answers the pushes that a server sends over an existing connection, and moves their handling to
 * the game thread. The constructor installs a dispatcher and event callbacks on the connection,
 * which hold the handlers only weakly. A push is checked and tidied where it arrives, then queued,
 * and answered without waiting for its handler. Once the servant has gone, what is still queued
 * finds no handlers and does nothing.
 */
#include "protocol/Servant.h"

#include "protocol/Dispatch.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/transport/Connection.h"

#include <unordered_map>

// Only the game thread looks into them. The network knows whether they still exist.
struct Servant::Handlers {
  // Keyed by the address of the description, so a push has to arrive with the very object that
  // `On` was given, not a copy.
  std::unordered_map<const ::Operation*, std::function<void(const void* in)>> pushes;
  std::function<void()> heartbeat, closed;
};

// Looks into parameters, but not into the instances.
static void RefuseAbsent(const Type& type, void* value) {
  // Null proxies are refused too, being of the same kind. Lists and dictionaries aren't entered:
  // nulls in lists are left to `LeaveOutAbsent`.
  if (type.kind == Kind::Instance && !type.instance->get(value))
    throw Rpc::MarshalException("A push lacks an instance.");
  if (type.kind == Kind::Struct) {
    if (type.base) RefuseAbsent(*type.base, value);
    for (const Member& member : type.members) {
      RefuseAbsent(*member.type, member.In(value));
    }
  }
}

Servant::Servant(const std::shared_ptr<RpcInternal::Connection>& connection, Rpc::Identity identity,
                 std::string_view interfaceId)
    : handlers_(std::make_shared<Handlers>()) {
  // The weak pointer is locked when the action runs, not when it is queued. The lock lasts for the
  // whole action, so a handler may destroy the servant without pulling the handlers away from
  // under itself.
  const auto onGameThread = [weak = std::weak_ptr(handlers_)](auto action) {
    return CoroutineDelegator::AddGameThread([weak, action = std::move(action)] {
      if (const auto handlers = weak.lock()) action(*handlers);
    });
  };

  ServedObjects objects;
  objects.interfaceOf = [weak = std::weak_ptr(handlers_), identity = std::move(identity),
                         interfaceId](const Rpc::Identity& id) {
    // The id is empty for any other identity, and for this one once the servant has ended.
    return id == identity && !weak.expired() ? interfaceId : std::string_view();
  };
  objects.call = [onGameThread](const Rpc::Current&, const ::Operation& push, std::shared_ptr<void> in) {
    // Both steps come before the hand-over: a refusal can still reach the server as an exception,
    // and no other thread has the values yet while they are changed.
    RefuseAbsent(push.in.type, in.get());
    LeaveOutAbsent(push.in.type, in.get());
    // `push` is held by reference beyond this call, so the description must outlive the queued
    // action.
    const bool isTaken = onGameThread([&push, in = std::move(in)](const Handlers& handlers) {
      const auto handler = handlers.pushes.find(&push);
      if (handler != handlers.pushes.end()) handler->second(in.get());
    });
    if (!isTaken) throw Rpc::ObjectNotExistException();  // the game ends
    // Default results, made while the handler may not have run yet. What a handler does or throws
    // can't change the reply.
    return push.out.create();
  };
  objects.failed = [](const Rpc::Current& current, const std::exception_ptr& failure) {
    const std::string name = RpcUtilInternal::StringUtil::escapeString(current.operation);
    CoroutineDelegator::ExceptionAction("Servant." + name, failure);
  };
  connection->SetDispatcher([objects = std::move(objects)](RpcInternal::IncomingRequest request) {
    auto reply = Dispatch(request.stream, request.requestId, objects, request.connection);
    if (reply) request.reply(std::move(*reply));
  });

  // The event is looked up when the action runs, so a handler set after construction but before
  // that moment is still called.
  const auto tell = [onGameThread](std::function<void()> Handlers::* event) {
    return [onGameThread, event] {
      onGameThread([event](const Handlers& handlers) {
        if (handlers.*event) (handlers.*event)();
      });
    };
  };
  connection->setCallback(tell(&Handlers::heartbeat), tell(&Handlers::closed));
}

// Replaces an earlier handler of the same push. No lock guards the map, so call it on the game
// thread, where the map is read.
void Servant::On(const ::Operation& push, std::function<void(const void* in)> handler) {
  handlers_->pushes[&push] = std::move(handler);
}

void Servant::OnHeartbeat(std::function<void()> handler) { handlers_->heartbeat = std::move(handler); }
void Servant::OnClosed(std::function<void()> handler) { handlers_->closed = std::move(handler); }
