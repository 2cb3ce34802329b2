#pragma once
#include "base/Guid.h"
#include "engine/Task.h"
#include "rpc/invocation/Invocation.h"

#include <atomic>

namespace Rpc {

// What a call gives to a task that wants to wait for its end. It is over once all handlers have run.
struct InternalAsyncOperation : Engine::WaitObject {
  std::atomic<bool> isWaiting = true;
  bool keepWaiting() const override { return isWaiting; }
};
using CallWait = std::shared_ptr<InternalAsyncOperation>;

using FailureHandler = std::function<void(std::exception_ptr failure)>;

}  // namespace Rpc

namespace RpcInternal {

// One call on its way from the game thread to the network and back. The wait ends with it: whoever drops it, and why.
class GameCall : public std::enable_shared_from_this<GameCall> {
 public:
  GameCall(Rpc::ObjectPrx proxy, Rpc::FailureHandler onFailure)
      : proxy_(std::move(proxy)), onFailure_(std::move(onFailure)) {}
  virtual ~GameCall() { wait_->isWaiting = false; }

  Rpc::CallWait Start();

 protected:
  virtual void Begin(const Rpc::ObjectPrx& proxy, CallCompleted completed) = 0;
  // On the game thread again: reads the results and hands them over.
  virtual void End(CallResult& result) = 0;

  // For the trace hooks. A call without a name isn't traced.
  virtual std::string_view Name() const { return {}; }
  virtual std::string BeginText() const { return {}; }
  virtual std::string EndText() const { return {}; }

 private:
  void Finish();

  const Rpc::ObjectPrx proxy_;
  const Rpc::FailureHandler onFailure_;
  const Rpc::CallWait wait_ = std::make_shared<Rpc::InternalAsyncOperation>();
  Guid id_;
  std::optional<CallResult> result_;
};

template <class Op>
class OperationCall final : public GameCall {
 public:
  using ResultHandler = std::function<void(const typename Op::Out&)>;

  OperationCall(Rpc::ObjectPrx proxy, typename Op::In in, ResultHandler onResult, Rpc::FailureHandler onFailure)
      : GameCall(std::move(proxy), std::move(onFailure)), in_(std::move(in)), onResult_(std::move(onResult)) {}

 private:
  void Begin(const Rpc::ObjectPrx& proxy, CallCompleted completed) override {
    BeginCall<Op>(proxy, in_, std::move(completed));
  }
  void End(CallResult& result) override {
    out_ = EndCall<Op>(result);
    if (onResult_) onResult_(out_);
  }
  std::string_view Name() const override { return Op::info.name; }
  std::string BeginText() const override { return Op::info.BeginText(&in_); }
  std::string EndText() const override { return Op::info.EndText(&out_); }

  const typename Op::In in_;
  typename Op::Out out_;
  const ResultHandler onResult_;
};

}  // namespace RpcInternal

namespace Rpc {

// Calls an operation from the game thread and returns at once:
//
//   co_await Rpc::Call<GameSlice::GameServer::MailBoxOpen>(server, {session, mailUid},
//       [](const auto& out) { ... out.ret ... }, [](std::exception_ptr failure) { ... });
//
// One of the handlers runs on the game thread, in a later frame. What `onResult` throws goes to `onFailure` too.
// Whatever happens, the wait ends. Only the end of the bridge can drop the handlers.
template <class Op>
CallWait Call(const ObjectPrx& proxy, typename Op::In in,
              typename RpcInternal::OperationCall<Op>::ResultHandler onResult, FailureHandler onFailure) {
  return std::make_shared<RpcInternal::OperationCall<Op>>(proxy, std::move(in), std::move(onResult),
                                                          std::move(onFailure))
      ->Start();
}

// Asks whether the server answers. Only a failure is told.
CallWait rpc_pingAsync(const ObjectPrx& proxy, FailureHandler onFailure);

// Connects, unless there is a connection already.
using ConnectionHandler = std::function<void(const std::shared_ptr<RpcInternal::Connection>&)>;
CallWait rpc_getConnectionAsync(const ObjectPrx& proxy, ConnectionHandler onResult, FailureHandler onFailure);

}  // namespace Rpc
