/*
 * Carries a call from the game thread to the bridge's network thread and its result back again.
 * Start queues Begin for the network; its completion stores the result and queues Finish for the
 * game thread, where End hands it over or the failure handler is told. The queued actions and the
 * completion own the call in turn, and when the last of them lets go, its destructor ends the
 * wait.
 */
#include "rpc/bridge/Call.h"

#include "engine/SceneObject.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/invocation/Instance.h"
#include "rpc/transport/Instrumentation.h"

namespace RpcInternal {

namespace {

using Rpc::Instrumentation::ThreadObserver;
using Rpc::Instrumentation::ThreadState;

// Tells whoever watches a communicator's threads when the bridge's works for it.
class ThreadUse {
 public:
  explicit ThreadUse(const Rpc::ObjectPrx& proxy) {
    const auto& observers = proxy ? proxy.reference().instance->context.observer : nullptr;
    if (!observers) return;
    // One for each thread, shared by all uses on it, so that an observer stays attached between
    // calls.
    thread_local Watched watched;
    const auto next =
        observers->getThreadObserver("Communicator", "CoroutineDelegator", ThreadState::Idle, watched.observer);
    // Attached only when it is another than this thread had before; the one it had was passed in
    // above for that choice.
    if (next && next != watched.observer) next->attach();
    watched.observer = observer_ = next;
    if (observer_) observer_->stateChanged(ThreadState::Idle, ThreadState::InUseForUser);
  }
  ~ThreadUse() {
    if (observer_) observer_->stateChanged(ThreadState::InUseForUser, ThreadState::Idle);
  }

 private:
  struct Watched {  // until the thread ends
    ~Watched() {
      if (observer) observer->detach();
    }
    std::shared_ptr<ThreadObserver> observer;
  };
  std::shared_ptr<ThreadObserver> observer_;
};

}  // namespace

// The call is handed on from thread to thread, so that it, with the game's handlers, ends on the game thread.
Rpc::CallWait GameCall::Start() {
  const Ref<CoroutineDelegator> bridge = CoroutineDelegator::Instance();
  if (!Name().empty()) {
    // Only a pair of hooks needs a number to match begin with end; otherwise the id stays as it
    // was made.
    if (bridge->BeginAction && bridge->EndAction) id_ = Guid::New();
    if (bridge->BeginAction) bridge->BeginAction(id_, Name(), BeginText());
  }
  // shared_from_this needs the call to be owned by a shared_ptr already, as the functions at the
  // end see to.
  const bool isRunning = CoroutineDelegator::AddNetworkThread([self = shared_from_this()]() mutable {
    // Taken before self moves into the completion below, after which self is empty.
    GameCall& call = *self;
    const ThreadUse use(call.proxy_);
    call.Begin(call.proxy_, [self = std::move(self)](CallResult result) mutable {
      // Stored before Finish is queued, since the game thread may run it at once. If the queue
      // refuses the action, the call is dropped and its wait ends without handlers.
      self->result_.emplace(std::move(result));
      CoroutineDelegator::AddGameThread([self = std::move(self)] { self->Finish(); });
    });
  });
  if (!isRunning) {
    // Here Finish runs inside Start, so the failure handler may be called before the caller has
    // the wait.
    result_.emplace(std::make_exception_ptr(std::logic_error("Start the CoroutineDelegator before the first call.")));
    Finish();
  }
  return wait_;
}

void GameCall::Finish() {
  const Ref<CoroutineDelegator> bridge = CoroutineDelegator::Instance();
  try {
    // What the result handler or the EndAction hook throws lands in the same catch as a failed
    // call.
    End(*result_);
    if (!Name().empty() && bridge->EndAction) bridge->EndAction(id_, Name(), EndText());
  } catch (...) {
    const std::exception_ptr failure = std::current_exception();
    if (onFailure_) onFailure_(failure);
    if (!Name().empty() && bridge->EndException) bridge->EndException(id_, Name(), failure);
  }
}

namespace {

class PingCall final : public GameCall {
 public:
  using GameCall::GameCall;

 private:
  void Begin(const Rpc::ObjectPrx& proxy, CallCompleted completed) override { BeginPing(proxy, std::move(completed)); }
  void End(CallResult& result) override {
    // A ping has no results to read, and there is no handler for success.
    result.end([](BasicStream&) {});
  }
};

class ConnectionCall final : public GameCall {
 public:
  ConnectionCall(Rpc::ObjectPrx proxy, Rpc::ConnectionHandler onResult, Rpc::FailureHandler onFailure)
      : GameCall(std::move(proxy), std::move(onFailure)), onResult_(std::move(onResult)) {}

 private:
  void Begin(const Rpc::ObjectPrx& proxy, CallCompleted completed) override {
    BeginGetConnection(proxy, std::move(completed));
  }
  void End(CallResult& result) override {
    try {
      result.end({});
      onResult_(result.connection());
    } catch (...) {
      // Reported to the bridge as well as rethrown, so that Finish still tells the failure
      // handler. This covers what onResult_ throws too.
      CoroutineDelegator::ExceptionAction("rpc_getConnectionAsync", std::current_exception());
      throw;
    }
  }

  const Rpc::ConnectionHandler onResult_;
};

}  // namespace

}  // namespace RpcInternal

namespace Rpc {

CallWait rpc_pingAsync(const ObjectPrx& proxy, FailureHandler onFailure) {
  // This pointer is gone once Start returns; from then on only the work under way keeps the call
  // alive.
  return std::make_shared<RpcInternal::PingCall>(proxy, std::move(onFailure))->Start();
}

CallWait rpc_getConnectionAsync(const ObjectPrx& proxy, ConnectionHandler onResult, FailureHandler onFailure) {
  return std::make_shared<RpcInternal::ConnectionCall>(proxy, std::move(onResult), std::move(onFailure))->Start();
}

}  // namespace Rpc
