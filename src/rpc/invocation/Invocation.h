#pragma once
#include "rpc/invocation/ObjectPrx.h"
#include "rpc/transport/Connection.h"

namespace RpcInternal {

// How a call ended. It can be read on any thread, also after the communicator's end.
class CallResult {
 public:
  explicit CallResult(std::exception_ptr failure) : failure_(std::move(failure)) {}
  CallResult(Rpc::ObjectPrx proxy, std::shared_ptr<Connection> connection, std::optional<BasicStream> reply,
             bool isException);

  // Hands over what the server returned. Throws what ended the call otherwise: nothing of the caller is read then. An
  // exception that the operation raised becomes an Rpc::UnknownUserException, since none declares any.
  void end(const std::function<void(BasicStream&)>& read);

  const std::shared_ptr<Connection>& connection() const { return connection_; }  // that took the request

 private:
  std::exception_ptr failure_;
  Rpc::ObjectPrx proxy_;  // keeps what the reply needs to be read
  std::shared_ptr<Connection> connection_;
  std::optional<BasicStream> reply_;
  bool isException_ = false;
};

struct CallOptions {
  std::string_view operation;  // none: only a connection is wanted
  bool hasResults = true;      // then the proxy must be a twoway one
  Rpc::OperationMode mode = Rpc::OperationMode::Normal;
  const Rpc::Context* context = nullptr;  // in place of the proxy's and the communicator's
};

using CallCompleted = std::function<void(CallResult)>;

// Begins a call, from any thread, and returns at once. `write` adds the parameters, inside this call. `completed` runs
// exactly once, whatever happens: on the network thread, or in here when the call can't begin. It must not block.
void BeginCall(const Rpc::ObjectPrx& proxy, const CallOptions& options, const std::function<void(BasicStream&)>& write,
               CallCompleted completed);

// The same for an operation of the schema.
template <class Op>
void BeginCall(const Rpc::ObjectPrx& proxy, const typename Op::In& in, CallCompleted completed,
               const Rpc::Context* context = nullptr) {
  BeginCall(
      proxy, {Op::info.name, Op::info.HasResults(), Rpc::OperationMode::Normal, context},
      [&in](BasicStream& stream) { Op::info.in.Write(stream, &in); }, std::move(completed));
}
template <class Op>
typename Op::Out EndCall(CallResult& result) {
  typename Op::Out out;
  result.end([&out](BasicStream& stream) { Op::info.out.Read(stream, &out); });
  return out;
}

// Asks whether the object's server answers, or only for a connection to it.
void BeginPing(const Rpc::ObjectPrx& proxy, CallCompleted completed);
void BeginGetConnection(const Rpc::ObjectPrx& proxy, CallCompleted completed);

}  // namespace RpcInternal
