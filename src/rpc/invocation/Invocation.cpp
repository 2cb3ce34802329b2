#include "rpc/invocation/Invocation.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"

namespace RpcInternal {

CallResult::CallResult(Rpc::ObjectPrx proxy, std::shared_ptr<Connection> connection, std::optional<BasicStream> reply,
                       bool isException)
    : proxy_(std::move(proxy)),
      connection_(std::move(connection)),
      reply_(std::move(reply)),
      isException_(isException) {}

void CallResult::end(const std::function<void(BasicStream&)>& read) {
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
    throw Rpc::UnknownUserException(std::string(exception.rpc_name()), std::current_exception());
  }
}

namespace {

using Protocol::ReplyStatus;

template <class Exception>
[[noreturn]] void ThrowRequestFailed(BasicStream& reply) {
  auto id = reply.Read<Rpc::Identity>();
  const auto facets = reply.Read<std::vector<std::string>>();
  if (facets.size() > 1) throw Rpc::MarshalException("A reply names more than one facet.");
  throw Exception(std::move(id), facets.empty() ? "" : facets.front(), reply.readOperation());
}

// True for an exception of the operation. Those of the server are thrown.
bool ReadStatus(BasicStream& reply) {
  const auto status = static_cast<ReplyStatus>(reply.readByte());
  switch (status) {
    case ReplyStatus::Ok:
    case ReplyStatus::UserException:
      return status == ReplyStatus::UserException;
    case ReplyStatus::ObjectNotExist:
      ThrowRequestFailed<Rpc::ObjectNotExistException>(reply);
    case ReplyStatus::FacetNotExist:
      ThrowRequestFailed<Rpc::FacetNotExistException>(reply);
    case ReplyStatus::OperationNotExist:
      ThrowRequestFailed<Rpc::OperationNotExistException>(reply);
    case ReplyStatus::UnknownLocalException:
      throw Rpc::UnknownLocalException(reply.readString());
    case ReplyStatus::UnknownUserException:
      throw Rpc::UnknownUserException(reply.readString());
    case ReplyStatus::UnknownException:
      throw Rpc::UnknownException(reply.readString());
  }
  throw Rpc::UnknownReplyStatusException(fmt::format("A reply has the unknown status {}.", static_cast<int>(status)));
}

// One call on its way through its tries. Once it has started everything happens on the network thread. Whoever is in
// charge of it shares it, so that a call that is dropped, at the communicator's end, still ends.
class Invocation : public OutgoingRequest, public std::enable_shared_from_this<Invocation> {
 public:
  Invocation(const Rpc::ObjectPrx& proxy, const CallOptions& options, CallCompleted completed)
      : OutgoingRequest(proxy.reference().instance->context),
        proxy_(proxy),
        reference_(proxy_.reference()),
        instance_(*reference_.instance),
        mode_(options.mode),
        wantsOnlyConnection_(options.operation.empty()),
        completed_(std::move(completed)) {
    expectsReply = proxy.rpc_isTwoway();
  }
  ~Invocation() override { End(CallResult(std::make_exception_ptr(Rpc::CommunicatorDestroyedException()))); }

  void Prepare(const CallOptions& options, const std::function<void(BasicStream&)>& write);
  void WriteContext(const Rpc::Context* explicitOne);
  void Start();
  void End(CallResult result);

  void Sent() override {
    if (!expectsReply) End({proxy_, connection_, {}, false});
  }
  void Completed(BasicStream reply) override;
  void Failed(std::exception_ptr failure, Fate fate) override;

 private:
  void Try();
  void Take(std::shared_ptr<Connection> connection, bool compress);
  void SetTimer(std::int32_t timeout);
  void TimeOut();

  const Rpc::ObjectPrx proxy_;
  const Reference& reference_;
  Instance& instance_;
  const Rpc::OperationMode mode_;
  const bool wantsOnlyConnection_;
  CallCompleted completed_;  // none once the call has ended
  std::shared_ptr<Connection> connection_;
  std::int32_t retries_ = 0;
  bool wasRefused_ = false;
  std::function<void()> cancelTimer_;
};

void Invocation::Prepare(const CallOptions& options, const std::function<void(BasicStream&)>& write) {
  Protocol::checkSupportedProtocol(Protocol::getCompatibleProtocol(reference_.protocol));
  message.writeBlob(Protocol::Header(Protocol::MessageType::Request));
  message.writeInt(0);  // the request's number
  message.Write(reference_.identity);
  message.Write(reference_.facet.empty() ? std::vector<std::string>() : std::vector{reference_.facet});
  message.writeOperation(options.operation);
  message.writeByte(static_cast<std::uint8_t>(mode_));
  WriteContext(options.context);
  message.startWriteEncaps(Protocol::getCompatibleEncoding(reference_.encoding), Rpc::FormatType::DefaultFormat);
  write(message);
  message.endWriteEncaps();
}

void Invocation::WriteContext(const Rpc::Context* explicitOne) {
  const auto write = [this](const Rpc::Context& context) {
    message.writeSize(static_cast<std::int32_t>(context.size()));
    for (const auto& [key, value] : context) {
      message.writeString(key);
      message.writeString(value);
    }
  };
  if (explicitOne) return write(*explicitOne);
  if (!instance_.implicitContext) return write(reference_.context);
  write(instance_.implicitContext->combine(reference_.context));
}

void Invocation::Start() {
  instance_.connections.Post([self = shared_from_this()] {
    if (self->reference_.invocationTimeout > 0) self->SetTimer(self->reference_.invocationTimeout);
    self->Try();
  });
}

void Invocation::Try() {
  std::vector<Endpoint> endpoints = reference_.Reachable();
  if (endpoints.empty()) {
    return Failed(std::make_exception_ptr(Rpc::NoEndpointException(proxy_.ToString())), Fate::NotSent);
  }
  instance_.connections.Connect(
      std::move(endpoints),
      [self = shared_from_this()](auto connection, bool compress, std::exception_ptr failure) {
        if (failure) return self->Failed(std::move(failure), Fate::NotSent);
        self->Take(std::move(connection), compress);
      },
      reference_.endpointSelection == Rpc::EndpointSelectionType::Random);
}

void Invocation::Take(std::shared_ptr<Connection> connection, bool compress) {
  if (!completed_) return;  // its time has run out meanwhile
  reference_.lastConnection.Set(connection);
  connection_ = std::move(connection);
  if (wantsOnlyConnection_) return End({proxy_, connection_, {}, false});
  if (reference_.invocationTimeout == -2) SetTimer(connection_->endpoint().timeout);
  connection_->Send(shared_from_this(), compress);
}

void Invocation::Completed(BasicStream reply) {
  try {
    const bool isException = ReadStatus(reply);
    End({proxy_, connection_, std::move(reply), isException});
  } catch (const std::exception&) {
    Failed(std::current_exception(), Fate::Unknown);
  }
}

void Invocation::Failed(std::exception_ptr failure, Fate fate) {
  if (!completed_) return;
  connection_.reset();
  if (reference_.invocationTimeout == -2) SetTimer(-1);  // the next connection has its own
  // Another connection takes it, unless that one closes too: a server may do so with each.
  if (fate == Fate::Refused && !std::exchange(wasRefused_, true)) return Try();
  const RetryDecision decision = DecideRetry(failure, fate, mode_, instance_.settings.retryIntervals, retries_);
  if (!decision.trace.empty() && instance_.settings.traceRetry > 0) instance_.logger->trace("Retry", decision.trace);
  if (!decision.wait) return End(CallResult(std::move(failure)));
  instance_.connections.After(std::chrono::milliseconds(*decision.wait), [self = shared_from_this()] {
    if (self->completed_) self->Try();
  });
}

void Invocation::SetTimer(std::int32_t timeout) {
  if (cancelTimer_) cancelTimer_();
  if (timeout <= 0) return;
  cancelTimer_ = instance_.connections.After(std::chrono::milliseconds(timeout), [weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->TimeOut();
  });
}

void Invocation::TimeOut() {
  if (!completed_) return;
  const bool isConnections = reference_.invocationTimeout == -2;
  const auto failure = isConnections ? std::make_exception_ptr(Rpc::ConnectionTimeoutException())
                                     : std::make_exception_ptr(Rpc::InvocationTimeoutException());
  const auto connection = std::move(connection_);
  const auto self = shared_from_this();
  End(CallResult(failure));
  if (connection) connection->Cancel(self, failure);
}

void Invocation::End(CallResult result) {
  if (!completed_) return;
  const CallCompleted completed = std::exchange(completed_, {});
  if (cancelTimer_) cancelTimer_();
  try {
    completed(std::move(result));
  } catch (...) {
    if (instance_.settings.warnCallbacks <= 0) return;
    instance_.logger->warning("exception raised by AMI callback:\n" + TextOf(std::current_exception()));
  }
}

}  // namespace

void BeginCall(const Rpc::ObjectPrx& proxy, const CallOptions& options, const std::function<void(BasicStream&)>& write,
               CallCompleted completed) {
  std::shared_ptr<Invocation> invocation;
  try {
    if (options.hasResults && !proxy.rpc_isTwoway()) {
      throw ArgumentError(fmt::format("`{}' can only be called with a twoway proxy", options.operation));
    }
    proxy.reference().instance->CheckAlive();
    invocation = std::make_shared<Invocation>(proxy, options, std::move(completed));
    if (!options.operation.empty()) invocation->Prepare(options, write);
    invocation->Start();
  } catch (...) {
    CallResult failed(std::current_exception());
    invocation ? invocation->End(std::move(failed)) : completed(std::move(failed));
  }
}

void BeginPing(const Rpc::ObjectPrx& proxy, CallCompleted completed) {
  BeginCall(proxy, {"rpc_ping", false, Rpc::OperationMode::Nonmutating}, [](BasicStream&) {}, std::move(completed));
}

void BeginGetConnection(const Rpc::ObjectPrx& proxy, CallCompleted completed) {
  BeginCall(proxy, {"", false}, {}, std::move(completed));
}

}  // namespace RpcInternal
