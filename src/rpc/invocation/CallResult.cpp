#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/Invocation.h"

#include <future>

namespace RpcInternal {

CallResult::CallResult(Rpc::ObjectPrx proxy, std::shared_ptr<Connection> connection, BasicStream reply,
                       bool isException, std::span<const std::string_view> raises)
    : proxy_(std::move(proxy)),
      connection_(std::move(connection)),
      reply_(std::move(reply)),
      isException_(isException),
      raises_(raises) {}

void CallResult::end(const std::function<void(BasicStream&)>& read) {
  if (std::exchange(hasEnded_, true)) throw std::invalid_argument("end_ method called more than once");
  if (failure_) std::rethrow_exception(failure_);
  if (!reply_) return;
  reply_->startReadEncaps();
  if (!isException_) {
    read(*reply_);
    return reply_->endReadEncaps();
  }
  try {
    reply_->throwException();
  } catch (const Rpc::UserException& exception) {
    const auto isIt = [&](std::string_view typeId) { return typeId.substr(2) == exception.rpc_name(); };
    if (std::ranges::any_of(raises_, isIt)) throw;
    throw Rpc::UnknownUserException(std::string(exception.rpc_name()), std::current_exception());
  }
}

CallResult WaitFor(const std::function<void(CallCompleted)>& begin) {
  const auto promise = std::make_shared<std::promise<CallResult>>();
  auto result = promise->get_future();
  begin([promise](CallResult ended) { promise->set_value(std::move(ended)); });
  return result.get();
}

}  // namespace RpcInternal
