#pragma once
#include "protocol/Dispatch.h"
#include "rpc/encoding/Protocol.h"

#include <functional>
#include <memory>
#include <mutex>
#include <unordered_map>

// A call as it arrived.
struct ReceivedCall {
  int connection = 0;  // the first client's is 1
  Rpc::Current current;
  const ::Operation* operation = nullptr;
  std::shared_ptr<const void> in;

  // Its parameters, or null when it is a call of another operation.
  template <class Op>
  const typename Op::In* As() const {
    return operation == &Op::info ? static_cast<const typename Op::In*>(in.get()) : nullptr;
  }
};

using RpcInternal::Protocol::ReplyStatus;

// The server's objects and what their operations answer. From any thread.
class Services {
 public:
  using Handler = std::function<std::shared_ptr<const void>(const ReceivedCall& call)>;

  void Set(const ::Operation& operation, Handler handler);
  // What operations without a handler of their own answer; `EmptySuccess` unless it is set.
  using AnyHandler = std::function<std::shared_ptr<const void>(const ::Operation& operation, const void* in)>;
  void SetOther(AnyHandler handler);
  // Who answers the calls to rooms that have no handler.
  void SetRooms(Handler handler);

  // Serves the request that `request` is positioned at, its number first. `received` is told before the answer is made.
  // The reply lacks only size and compression; a one-way request has none. Throws where the request can't be read.
  std::optional<RpcInternal::BasicStream> Serve(RpcInternal::BasicStream& request, int connection,
                                                const std::function<void(const ReceivedCall&)>& received) const;

  // Success, and nothing else.
  static std::shared_ptr<void> EmptySuccess(const ::Operation& operation);

 private:
  Handler Find(const ::Operation& operation) const;

  mutable std::mutex mutex_;
  std::unordered_map<const ::Operation*, Handler> handlers_;
  AnyHandler other_;
  Handler rooms_;
};
