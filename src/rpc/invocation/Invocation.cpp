#include "rpc/invocation/Invocation.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/invocation/Connecting.h"
#include "rpc/invocation/Instance.h"
#include "rpc/invocation/LocalObjects.h"
#include "rpc/invocation/Logger.h"
#include "rpc/invocation/Retry.h"
#include "rpc/invocation/Services.h"
#include "rpc/transport/Instrumentation.h"
#include "rpc/transport/TraceUtil.h"

namespace RpcInternal {

namespace {

using Protocol::ReplyStatus;
using Rpc::Instrumentation::ChildInvocationObserver;
using Rpc::Instrumentation::InvocationObserver;

constexpr std::int32_t kHeaderSize = Protocol::headerSize + 4;  // with the request's number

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

void WriteContext(BasicStream& message, const Reference& reference, const Rpc::Context* explicitOne) {
  const auto write = [&](const Rpc::Context& context) {
    message.writeSize(static_cast<std::int32_t>(context.size()));
    for (const auto& [key, value] : context) {
      message.writeString(key);
      message.writeString(value);
    }
  };
  const auto& implicit = reference.instance->implicitContext;
  if (explicitOne) return write(*explicitOne);
  implicit ? write(implicit->combine(reference.context)) : write(reference.context);
}

// What stands behind a request's number.
void WriteRequest(BasicStream& message, const Reference& reference, const CallOptions& options,
                  const std::function<void(BasicStream&)>& write) {
  Protocol::checkSupportedProtocol(Protocol::getCompatibleProtocol(reference.protocol));
  message.Write(reference.identity);
  message.Write(reference.facet.empty() ? std::vector<std::string>() : std::vector{reference.facet});
  message.writeOperation(options.operation);
  message.writeByte(static_cast<std::uint8_t>(options.mode));
  WriteContext(message, reference, options.context);
  message.startWriteEncaps(Protocol::getCompatibleEncoding(reference.encoding), Rpc::FormatType::DefaultFormat);
  write(message);
  message.endWriteEncaps();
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
        raises_(options.raises),
        wantsOnlyConnection_(options.operation.empty()),
        isSynchronous_(options.isSynchronous),
        completed_(std::move(completed)) {
    expectsReply = proxy.rpc_isTwoway();
    if (instance_.context.observer) [[unlikely]]
      Observe(options);
  }
  ~Invocation() override { End(CallResult(std::make_exception_ptr(Rpc::CommunicatorDestroyedException()))); }

  void Prepare(const CallOptions& options, const std::function<void(BasicStream&)>& write);
  void Start();
  void End(CallResult result);

  void Sent() override;
  void Completed(BasicStream reply) override;
  void Failed(std::exception_ptr failure, Fate fate) override;

 private:
  void Observe(const CallOptions& options);
  void EndObservation(const std::exception_ptr& failure);

  void Try();
  void Take(std::shared_ptr<Connection> connection, bool compress);
  void CallLocally(LocalObjects& objects, bool isHere);
  void TraceLocal(std::string_view what, BasicStream& message) const;
  bool MayHaveMoved(const std::exception_ptr& failure) const;
  void Forget(const std::shared_ptr<Route>& route) const;
  void SetTimer(std::int32_t timeout);
  void TimeOut();

  const Rpc::ObjectPrx proxy_;
  const Reference& reference_;
  Instance& instance_;
  const Rpc::OperationMode mode_;
  const std::span<const std::string_view> raises_;
  const bool wantsOnlyConnection_;
  const bool isSynchronous_;
  CallCompleted completed_;  // none once the call has ended
  std::shared_ptr<Connection> connection_;
  std::int32_t retries_ = 0;
  bool wasRefused_ = false;
  std::function<void()> cancelTimer_;
  std::shared_ptr<InvocationObserver> observer_;            // mostly none
  std::shared_ptr<ChildInvocationObserver> childObserver_;  // of the present try
};

void Invocation::Prepare(const CallOptions& options, const std::function<void(BasicStream&)>& write) {
  message.writeBlob(Protocol::Header(Protocol::MessageType::Request));
  message.writeInt(0);  // the request's number
  WriteRequest(message, reference_, options, write);
}

void Invocation::Start() {
  if (isSynchronous_ && expectsReply && reference_.invocationTimeout == -1) {
    if (const auto local = instance_.FindLocal(reference_)) return CallLocally(*local, true);
  }
  if (isSynchronous_ && instance_.connections.IsOwnThread()) {
    throw std::logic_error("The network thread can't wait for an answer that comes to itself.");
  }
  instance_.connections.Post([self = shared_from_this()] {
    if (self->reference_.invocationTimeout > 0) self->SetTimer(self->reference_.invocationTimeout);
    self->Try();
  });
}

void Invocation::Try() {
  if (const auto local = instance_.FindLocal(reference_)) return CallLocally(*local, false);
  GetConnection(proxy_, [self = shared_from_this()](auto connection, bool compress, std::exception_ptr failure) {
    if (failure) return self->Failed(std::move(failure), Fate::NotSent);
    self->Take(std::move(connection), compress);
  });
}

void Invocation::Take(std::shared_ptr<Connection> connection, bool compress) {
  if (!completed_) return;  // its time has run out meanwhile
  reference_.live.SetConnection(connection);
  connection_ = std::move(connection);
  if (wantsOnlyConnection_) return End({proxy_, connection_});
  if (reference_.invocationTimeout == -2) SetTimer(connection_->endpoint().timeout);
  connection_->Send(shared_from_this(), compress);
}

// `isHere`: on the thread of a caller who waits for it.
void Invocation::CallLocally(LocalObjects& objects, bool isHere) {
  if (!completed_) return;
  if (wantsOnlyConnection_) return End({proxy_, nullptr});
  const std::int32_t id = expectsReply ? instance_.NextLocalRequestId() : 0;
  message.rewriteInt(batchRequestNum > 0 ? batchRequestNum : id, Protocol::requestIdOffset);
  TraceLocal("sending", message);
  BasicStream copy(instance_.context, Rpc::Util::currentProtocolEncoding);  // another try may need the message
  copy.writeBlob(message.Bytes());
  copy.prepareWrite();
  copy.pos(Protocol::requestIdOffset);
  if (observer_) {
    childObserver_ = observer_->getCollocatedObserver(objects.getName(), id, message.size() - kHeaderSize);
    if (childObserver_) childObserver_->attach();
  }
  if (batchRequestNum > 0) {
    for (IncomingRequest& request : SplitBatch(copy)) objects.Serve(std::move(request));
    return Sent();
  }
  copy.pos(kHeaderSize);
  IncomingRequest request{.stream = std::move(copy), .requestId = id};
  if (expectsReply) {
    request.reply = [self = shared_from_this(), isHere](BasicStream reply) {
      const auto shared = std::make_shared<BasicStream>(std::move(reply));
      shared->prepareWrite();
      self->TraceLocal("received", *shared);
      shared->pos(kHeaderSize);
      if (isHere) return self->Completed(std::move(*shared));
      self->instance_.connections.Post([self, shared] { self->Completed(std::move(*shared)); });
    };
  }
  objects.Serve(std::move(request));
  if (!expectsReply) Sent();
}

// As connections do.
void Invocation::TraceLocal(std::string_view what, BasicStream& message) const {
  if (instance_.settings.traceProtocol < 1) return;
  message.rewriteInt(message.size(), Protocol::sizeOffset);
  const std::string_view type = TraceUtil::getMessageTypeAsString(message.Bytes()[Protocol::typeOffset]);
  instance_.logger->trace("Protocol", fmt::format("{} {} {}", what, type, TraceUtil::PrintMessage(message)));
}

void Invocation::Sent() {
  if (observer_ && !childObserver_) {
    const std::int32_t id = ByteReader(message.Bytes().subspan(Protocol::requestIdOffset)).Read<std::int32_t>();
    if (connection_) {
      childObserver_ = observer_->getRemoteObserver(connection_->getInfo(), connection_->endpoint(), id,
                                                    message.size() - kHeaderSize);
    }
    if (childObserver_) childObserver_->attach();
  }
  if (!expectsReply) End({proxy_, connection_});
}

void Invocation::Completed(BasicStream reply) {
  if (childObserver_) childObserver_->reply(reply.size() - kHeaderSize);
  try {
    const bool isException = ReadStatus(reply);
    if (isException && observer_) observer_->userException();
    End({proxy_, connection_, std::move(reply), isException, raises_});
  } catch (const std::exception&) {
    const std::exception_ptr failure = std::current_exception();
    Failed(failure, MayHaveMoved(failure) ? Fate::Unserved : Fate::Unknown);
  }
}

// Whether the object may be elsewhere by now. Then whoever knows the way is asked anew.
bool Invocation::MayHaveMoved(const std::exception_ptr& failure) const {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::ObjectNotExistException& exception) {
    if (reference_.router && exception.operation == "rpc_add_proxy") {
      Forget(reference_.router);
      return true;
    }
    if (!reference_.IsIndirect()) return false;
    if (reference_.IsWellKnown() && reference_.locator) Forget(reference_.locator);
    return true;
  } catch (...) {
    return false;
  }
}

// The answer may have come on a caller's own thread.
void Invocation::Forget(const std::shared_ptr<Route>& route) const {
  if (instance_.connections.IsOwnThread()) return route->clearCache(reference_);
  instance_.connections.Post([route, self = shared_from_this()] { route->clearCache(self->reference_); });
}

void Invocation::Failed(std::exception_ptr failure, Fate fate) {
  if (!completed_) return;
  connection_.reset();
  if (const auto child = std::exchange(childObserver_, {})) {
    child->failed(NameOf(failure));
    child->detach();
  }
  if (reference_.invocationTimeout == -2) SetTimer(-1);  // the next connection has its own
  // Another connection takes it, unless that one closes too: a server may do so with each.
  if (fate == Fate::Refused && !std::exchange(wasRefused_, true)) return Try();
  if (batchRequestNum > 0) return End(CallResult(std::move(failure)));
  const RetryDecision decision = DecideRetry(failure, fate, mode_, instance_.settings.retryIntervals, retries_);
  if (!decision.trace.empty() && instance_.settings.traceRetry > 0) instance_.logger->trace("Retry", decision.trace);
  if (!decision.wait) return End(CallResult(std::move(failure)));
  if (observer_) observer_->retried();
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
  if (observer_) EndObservation(result.failure());
  try {
    completed(std::move(result));
  } catch (...) {
    if (instance_.settings.warnCallbacks <= 0) return;
    instance_.logger->warning("exception raised by AMI callback:\n" + TextOf(std::current_exception()));
  }
}

void Invocation::Observe(const CallOptions& options) {
  static const Rpc::Context none;
  observer_ = instance_.context.observer->getInvocationObserver(proxy_, options.operation,
                                                                options.context ? *options.context : none);
  if (observer_) observer_->attach();
}

void Invocation::EndObservation(const std::exception_ptr& failure) {
  for (const std::shared_ptr<Rpc::Instrumentation::Observer>& observer :
       {std::shared_ptr<Rpc::Instrumentation::Observer>(std::exchange(childObserver_, {})),
        std::shared_ptr<Rpc::Instrumentation::Observer>(std::exchange(observer_, {}))}) {
    if (!observer) continue;
    if (failure) observer->failed(NameOf(failure));
    observer->detach();
  }
}

void SendBatch(const Rpc::ObjectPrx& proxy, BatchRequestQueue::Batch batch, CallCompleted completed) {
  const CallOptions options{.operation = "rpc_flushBatchRequests", .hasResults = false};
  const auto invocation = std::make_shared<Invocation>(proxy, options, std::move(completed));
  invocation->message.swap(batch.message);
  invocation->batchRequestNum = batch.count;
  invocation->expectsReply = false;
  invocation->Start();
}

void AddToBatch(const Rpc::ObjectPrx& proxy, const CallOptions& options,
                const std::function<void(BasicStream&)>& write) {
  const Reference& reference = proxy.reference();
  const Instance& instance = *reference.instance;
  BasicStream request(reference.instance->context, Rpc::Util::currentProtocolEncoding);
  WriteRequest(request, reference, options, write);
  std::int32_t sizeMax = instance.settings.batchAutoFlushSize;
  if (sizeMax > 0 && reference.mode == Reference::ModeBatchDatagram) {
    const std::int32_t sendSize = instance.settings.udpSndSize;
    sizeMax = std::min({sizeMax, largestDatagram, sendSize > 0 ? sendSize : largestDatagram});
  }
  auto full = reference.live.Batch().Add(request, options.operation, instance.batchRequestInterceptor, sizeMax);
  if (!full) return;
  SendBatch(proxy, std::move(*full), [instance = reference.instance](const CallResult& result) {
    if (result.failure()) instance->logger->warning("A full batch of requests couldn't be sent and is lost.");
  });
}

}  // namespace

void BeginCall(const Rpc::ObjectPrx& proxy, const CallOptions& options, const std::function<void(BasicStream&)>& write,
               CallCompleted completed) {
  std::shared_ptr<Invocation> invocation;
  std::exception_ptr failure;
  try {
    if (options.hasResults && !proxy.rpc_isTwoway()) {
      if (options.isSynchronous) throw Rpc::TwowayOnlyException(std::string(options.operation));
      throw ArgumentError(fmt::format("`{}' can only be called with a twoway proxy", options.operation));
    }
    proxy.reference().instance->CheckAlive();
    if (proxy.reference().IsBatch() && !options.operation.empty()) {
      AddToBatch(proxy, options, write);
    } else {
      invocation = std::make_shared<Invocation>(proxy, options, std::move(completed));
      if (!options.operation.empty()) invocation->Prepare(options, write);
      return invocation->Start();
    }
  } catch (...) {
    failure = std::current_exception();
  }
  CallResult result = failure ? CallResult(failure) : CallResult(proxy, nullptr);
  invocation ? invocation->End(std::move(result)) : completed(std::move(result));
}

void BeginPing(const Rpc::ObjectPrx& proxy, CallCompleted completed) {
  BeginCall(proxy, {"rpc_ping", false, Rpc::OperationMode::Nonmutating}, [](BasicStream&) {}, std::move(completed));
}

void BeginGetConnection(const Rpc::ObjectPrx& proxy, CallCompleted completed) {
  BeginCall(proxy, {"", false}, {}, std::move(completed));
}

void BeginFlushBatchRequests(const Rpc::ObjectPrx& proxy, CallCompleted completed) {
  auto batch = proxy.reference().live.Batch().Take();
  if (!batch) return completed({proxy, nullptr});
  SendBatch(proxy, std::move(*batch), std::move(completed));
}

}  // namespace RpcInternal
