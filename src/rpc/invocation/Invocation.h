#pragma once
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/transport/Connection.h"

namespace RpcInternal {

// How a call ended. It can be read on any thread, also after the communicator's end.
class CallResult {
 public:
  explicit CallResult(std::exception_ptr failure) : failure_(std::move(failure)) {}
  CallResult(Rpc::ObjectPrx proxy, std::shared_ptr<Connection> connection) noexcept
      : proxy_(std::move(proxy)), connection_(std::move(connection)) {}
  // `reply` is positioned behind its status. `raises`: the exceptions that the operation declares.
  CallResult(Rpc::ObjectPrx proxy, std::shared_ptr<Connection> connection, BasicStream reply, bool isException,
             std::span<const std::string_view> raises);

  // Hands over what the server returned. Throws what ended the call otherwise: nothing of the caller is read then. An
  // exception that the operation raised without declaring it becomes an Rpc::UnknownUserException. Only once.
  void end(const std::function<void(BasicStream&)>& read);

  const std::shared_ptr<Connection>& connection() const { return connection_; }  // that took the request
  const std::exception_ptr& failure() const { return failure_; }                 // none where there is an answer

 private:
  std::exception_ptr failure_;
  Rpc::ObjectPrx proxy_;  // keeps what the reply needs to be read
  std::shared_ptr<Connection> connection_;
  std::optional<BasicStream> reply_;
  bool isException_ = false, hasEnded_ = false;
  std::span<const std::string_view> raises_;
};

struct CallOptions {
  std::string_view operation;  // none: only a connection is wanted
  bool hasResults = true;      // then the proxy must be a twoway one
  Rpc::OperationMode mode = Rpc::OperationMode::Normal;
  const Rpc::Context* context = nullptr;  // in place of the proxy's and the communicator's
  std::span<const std::string_view> raises{};
  bool isSynchronous = false;  // the caller waits
};

using CallCompleted = std::function<void(CallResult)>;

// Begins a call, from any thread, and returns at once. `write` adds the parameters, inside this call. `completed` runs
// exactly once, whatever happens: on the network thread, or in here when the call can't begin. It must not block. A
// call over a batch proxy is over once it is queued.
void BeginCall(const Rpc::ObjectPrx& proxy, const CallOptions& options, const std::function<void(BasicStream&)>& write,
               CallCompleted completed);

// The same for an operation of the schema.
template <class Op>
void BeginCall(const Rpc::ObjectPrx& proxy, const typename Op::In& in, CallCompleted completed,
               const Rpc::Context* context = nullptr, bool isSynchronous = false) {
  BeginCall(
      proxy, {Op::info.name, Op::info.HasResults(), Op::info.mode, context, Op::info.raises, isSynchronous},
      [&in](BasicStream& stream) { Op::info.in.Write(stream, &in); }, std::move(completed));
}
template <class Op>
typename Op::Out EndCall(CallResult& result) {
  typename Op::Out out;
  result.end([&out](BasicStream& stream) { Op::info.out.Read(stream, &out); });
  return out;
}

// Waits for the answer. Not on the game thread; on the network thread it only reaches objects of this process.
CallResult WaitFor(const std::function<void(CallCompleted)>& begin);
template <class Op>
typename Op::Out Call(const Rpc::ObjectPrx& proxy, const typename Op::In& in, const Rpc::Context* context = nullptr) {
  CallResult result =
      WaitFor([&](CallCompleted completed) { BeginCall<Op>(proxy, in, std::move(completed), context, true); });
  return EndCall<Op>(result);
}

// Asks whether the object's server answers, or only for a connection to it.
void BeginPing(const Rpc::ObjectPrx& proxy, CallCompleted completed);
void BeginGetConnection(const Rpc::ObjectPrx& proxy, CallCompleted completed);
// Sends what is queued for a batch proxy.
void BeginFlushBatchRequests(const Rpc::ObjectPrx& proxy, CallCompleted completed);

}  // namespace RpcInternal
