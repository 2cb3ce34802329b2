#include "rpc/transport/ConnectionI.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/TraceUtil.h"

#include <fmt/format.h>

namespace RpcInternal {

using Protocol::Compression;
using Protocol::headerSize;
using Protocol::MessageType;
using std::chrono::milliseconds;

namespace {

template <class Exception, class... Values>
std::exception_ptr Because(Values&&... values) {
  return std::make_exception_ptr(Exception(std::forward<Values>(values)...));
}

template <class... Exceptions>
bool IsOneOf(const std::exception_ptr& exception) {
  try {
    std::rethrow_exception(exception);
  } catch (const std::exception& caught) {
    return (dynamic_cast<const Exceptions*>(&caught) || ...);
  }
}

// What a peer is told that asks for an object where nobody serves.
BasicStream Refusal(BasicStream& request, std::int32_t requestId) {
  constexpr std::uint8_t kObjectNotExist = 2;
  const std::int32_t target = request.pos();
  request.Read<Rpc::Identity>();
  for (std::int32_t facets = request.readAndCheckSeqSize(1); facets > 0; --facets) request.readString();
  request.readString();  // the operation
  BasicStream reply(request.context(), Rpc::Util::Encoding_1_0);
  reply.writeBlob(Protocol::replyHdr);
  reply.writeInt(requestId);
  reply.writeByte(kObjectNotExist);
  reply.writeBlob(
      request.Bytes().first(static_cast<std::size_t>(request.pos())).subspan(static_cast<std::size_t>(target)));
  return reply;
}

}  // namespace

// A request of the peer, until it is answered or nobody can answer it any more.
class ConnectionI::ServedRequest {
 public:
  ServedRequest(std::shared_ptr<ConnectionI> connection, bool compress)
      : connection_(std::move(connection)), compress_(compress) {}
  ~ServedRequest() { End(nullptr); }

  void Reply(BasicStream reply) { End(std::make_shared<BasicStream>(std::move(reply))); }

 private:
  void End(std::shared_ptr<BasicStream> reply) {
    if (hasEnded_.exchange(true)) return;
    connection_->shared_->network->Post([connection = connection_, reply = std::move(reply), compress = compress_] {
      connection->Served(reply, compress);
    });
  }

  const std::shared_ptr<ConnectionI> connection_;
  const bool compress_;
  std::atomic<bool> hasEnded_ = false;
};

ConnectionI::ConnectionI(std::shared_ptr<const ConnectionShared> shared, Endpoint endpoint,
                         std::shared_ptr<Transport> transport)
    : shared_(std::move(shared)),
      endpoint_(std::move(endpoint)),
      transport_(std::move(transport)),
      description_(transport_->ToString()),
      received_(shared_->context, Rpc::Util::currentProtocolEncoding),
      acm_(shared_->settings.acm) {
  received_.resize(headerSize, true);
  received_.pos(0);
}

// What callers use

void ConnectionI::Send(std::shared_ptr<OutgoingRequest> request, bool compress) {
  const bool isPosted =
      shared_->network->Post([self = shared_from_this(), request, compress] { self->Enqueue(request, compress); });
  if (!isPosted) request->Failed(Because<Rpc::CommunicatorDestroyedException>(), false);
}

void ConnectionI::Cancel(const std::shared_ptr<OutgoingRequest>& request, std::exception_ptr reason) {
  shared_->network->Post(
      [self = shared_from_this(), request, reason = std::move(reason)] { self->CancelNow(request, reason); });
}

void ConnectionI::close(bool force) {
  shared_->network->Post([self = shared_from_this(), force] {
    if (force) return self->End(Because<Rpc::ForcedCloseConnectionException>());
    self->BeginClosing(State::Draining, Because<Rpc::CloseConnectionException>());
  });
}

void ConnectionI::setACM(const ACM& acm) {
  shared_->network->Run([self = shared_from_this(), acm] {
    self->acm_ = acm;
    ++self->acmChanges_;
    self->ScheduleCheck();
  });
}

void ConnectionI::setCallback(std::function<void()> heartbeat, std::function<void()> closed) {
  const bool isTaken = shared_->network->Run([self = shared_from_this(), heartbeat, closed] {
    if (self->state_ == State::Ended) return self->Tell(closed);
    self->heartbeat_ = heartbeat;
    self->closed_ = closed;
  });
  if (!isTaken) Tell(closed);
}

void ConnectionI::SetDispatcher(std::function<void(IncomingRequest)> dispatcher) {
  shared_->network->Run([self = shared_from_this(), dispatcher] {
    if (self->state_ != State::Ended) self->dispatcher_ = dispatcher;
  });
}

// Handlers of others must not disturb the connection.
void ConnectionI::Tell(std::function<void()> handler) const {
  if (!handler) return;
  try {
    handler();
  } catch (...) {
    if (!shared_->settings.warning) return;
    shared_->settings.warning(fmt::format("connection callback exception:\n{}\n{}",
                                          TraceUtil::ToText(std::current_exception()), description_));
  }
}

// Starting

void ConnectionI::Start(std::function<void(std::exception_ptr)> started, std::function<void()> finished) {
  started_ = std::move(started);
  finished_ = std::move(finished);
  After(TimeoutOr(shared_->settings.connectTimeout), [](ConnectionI& self) {
    if (self.state_ == State::Starting) self.End(Because<Rpc::ConnectTimeoutException>());
  });
  transport_->Open(*this);
}

void ConnectionI::Opened() {
  isOpen_ = true;
  description_ = transport_->ToString();
}

void ConnectionI::Validated() {
  state_ = State::Active;
  lastWrite_ = Clock::now();
  shared_->Trace("Network", fmt::format("established {} connection\n{}", transport_->protocol(), description_));
  ScheduleCheck();
  std::exchange(started_, {})(nullptr);
}

// Receiving

void ConnectionI::Received(ByteSpan bytes) {
  const auto self = shared_from_this();
  lastRead_ = Clock::now();
  try {
    Assemble(bytes);
  } catch (const Rpc::LocalException&) {
    End(std::current_exception());
  } catch (const std::exception&) {
    End(Because<Rpc::ProtocolException>("A message can't be read.", std::current_exception()));
  }
}

void ConnectionI::Assemble(ByteSpan bytes) {
  while (!bytes.empty() && state_ != State::Ended) {
    ByteBuffer& buffer = received_.getBuffer().b;
    const ByteSpan part = bytes.first(std::min(bytes.size(), static_cast<std::size_t>(buffer.remaining())));
    buffer.put(part);
    bytes = bytes.subspan(part.size());
    if (buffer.hasRemaining()) return WatchTransfers();
    if (received_.size() == headerSize && !HeaderReceived()) continue;
    BasicStream message(shared_->context, Rpc::Util::currentProtocolEncoding);
    message.resize(headerSize, true);
    message.pos(0);
    message.swap(received_);
    MessageReceived(std::move(message));
  }
}

bool ConnectionI::HeaderReceived() {
  if (state_ == State::Starting) {
    Protocol::checkValidation(received_.Bytes());
    return true;
  }
  const Protocol::FrameHeader header = Protocol::checkHeader(received_.Bytes(), shared_->context.messageSizeMax);
  if (header.size == headerSize) return true;
  received_.resize(header.size, true);
  received_.pos(headerSize);
  return false;
}

void ConnectionI::MessageReceived(BasicStream message) {
  const auto type = static_cast<MessageType>(message.Bytes()[Protocol::typeOffset]);
  const auto compression = static_cast<Compression>(message.Bytes()[Protocol::compressionOffset]);
  if (compression == Compression::Compressed) {
    BasicStream whole = message.uncompress(headerSize, shared_->context.messageSizeMax);
    message.swap(whole);
  }
  message.pos(headerSize);
  TraceMessage(message, true);
  switch (type) {
    case MessageType::Request:
      return RequestReceived(std::move(message), compression != Compression::No);
    case MessageType::Reply:
      return ReplyReceived(std::move(message));
    case MessageType::ValidateConnection:
      return state_ == State::Starting ? Validated() : Tell(heartbeat_);
    case MessageType::CloseConnection:
      // Such a peer has answered all that it took.
      transport_->Closing(Because<Rpc::CloseConnectionException>());
      return End(Because<Rpc::CloseConnectionException>(), false);
    default:
      throw Rpc::UnknownMessageException(fmt::format("Messages of type {} aren't known.", static_cast<int>(type)));
  }
}

void ConnectionI::ReplyReceived(BasicStream reply) {
  const auto expected = expected_.find(reply.readInt());
  if (expected == expected_.end()) return;  // it was cancelled
  const std::shared_ptr<OutgoingRequest> request = std::move(expected->second);
  expected_.erase(expected);
  const auto writing = std::ranges::find(writing_, request, &Outgoing::request);
  if (writing != writing_.end()) {
    writing->hasEnded = true;
    Tell([&] { request->Sent(); });
  }
  Tell([&] { request->Completed(std::move(reply)); });
  ContinueClosing();
}

void ConnectionI::RequestReceived(BasicStream request, bool compress) {
  if (state_ == State::Closing) return;  // the peer asks again elsewhere
  IncomingRequest incoming{std::move(request), 0, {}};
  incoming.requestId = incoming.stream.readInt();
  if (incoming.requestId != 0) {
    ++serving_;
    incoming.reply = [served = std::make_shared<ServedRequest>(shared_from_this(), compress)](BasicStream reply) {
      served->Reply(std::move(reply));
    };
  }
  if (const auto dispatcher = dispatcher_) return Tell([&] { dispatcher(std::move(incoming)); });
  if (incoming.reply) incoming.reply(Refusal(incoming.stream, incoming.requestId));
}

void ConnectionI::Served(const std::shared_ptr<BasicStream>& reply, bool compress) {
  --serving_;
  if (state_ == State::Ended) return;
  if (reply) EnqueueOwn(std::move(*reply), compress);
  ContinueClosing();
}

// Sending

void ConnectionI::Enqueue(std::shared_ptr<OutgoingRequest> request, bool compress) {
  if (state_ != State::Active) return Tell([&] { request->Failed(reason_, false); });
  queue_.push_back({.request = std::move(request), .own = {}, .compress = compress});
  WriteNext();
}

void ConnectionI::EnqueueOwn(BasicStream message, bool compress) {
  queue_.push_back({.request = {}, .own = std::move(message), .compress = compress});
  WriteNext();
}

void ConnectionI::EnqueueHeader(MessageType type) {
  BasicStream message(shared_->context, Rpc::Util::currentProtocolEncoding);
  message.writeBlob(Protocol::Header(type));
  EnqueueOwn(std::move(message), false);
}

// What has gathered while the last messages were written goes out together.
void ConnectionI::WriteNext() {
  constexpr std::size_t kTogether = 64;
  if (!writing_.empty() || queue_.empty() || state_ == State::Ended) return;
  parts_.clear();
  try {
    while (!queue_.empty() && parts_.size() < kTogether) {
      writing_.splice(writing_.end(), queue_, queue_.begin());
      parts_.push_back(Prepare(writing_.back()));
    }
  } catch (...) {
    return End(std::current_exception());
  }
  lastWrite_ = Clock::now();
  transport_->Write(parts_);
  WatchTransfers();
}

// Completes the header of a message, and compresses it where that pays.
ByteSpan ConnectionI::Prepare(Outgoing& outgoing) {
  constexpr std::int32_t kWorthCompressing = 100;
  if (outgoing.request) Expect(outgoing.request);
  BasicStream& message = outgoing.own ? *outgoing.own : outgoing.request->message;
  const bool isWorthIt = outgoing.compress && message.size() >= kWorthCompressing;
  std::optional<BasicStream> compressed =
      isWorthIt ? message.compress(headerSize, shared_->settings.compressionLevel) : std::nullopt;
  const Compression status = compressed          ? Compression::Compressed
                             : outgoing.compress ? Compression::Accepted
                                                 : Compression::No;
  const std::int32_t size = compressed ? compressed->size() : message.size();
  for (BasicStream* const stream : {&message, compressed ? &*compressed : &message}) {
    stream->rewriteByte(static_cast<std::uint8_t>(status), Protocol::compressionOffset);
    stream->rewriteInt(size, Protocol::sizeOffset);
  }
  TraceMessage(message, false);
  if (!compressed) return message.Bytes();
  return outgoing.own.emplace(std::move(*compressed)).Bytes();
}

void ConnectionI::Expect(const std::shared_ptr<OutgoingRequest>& request) {
  std::int32_t id = 0;
  while (request->expectsReply && id == 0) {
    const std::int32_t next = nextRequestId_;
    nextRequestId_ = next == std::numeric_limits<std::int32_t>::max() ? 1 : next + 1;
    if (expected_.try_emplace(next, request).second) id = next;
  }
  request->message.rewriteInt(id, Protocol::requestIdOffset);
}

void ConnectionI::Written() {
  const auto self = shared_from_this();
  lastWrite_ = Clock::now();
  const std::list<Outgoing> written = std::exchange(writing_, {});
  for (const Outgoing& outgoing : written) {
    if (outgoing.request && !outgoing.hasEnded) Tell([&] { outgoing.request->Sent(); });
  }
  WriteNext();
  ContinueClosing();
}

void ConnectionI::CancelNow(const std::shared_ptr<OutgoingRequest>& request, const std::exception_ptr& reason) {
  const auto queued = std::ranges::find(queue_, request, &Outgoing::request);
  const auto writing = std::ranges::find_if(
      writing_, [&](const Outgoing& outgoing) { return outgoing.request == request && !outgoing.hasEnded; });
  const auto expected = std::ranges::find(expected_, request, [](const auto& entry) { return entry.second; });
  const bool wasSent = queued == queue_.end();
  if (wasSent && writing == writing_.end() && expected == expected_.end()) return;
  if (IsOneOf<Rpc::ConnectionTimeoutException>(reason)) return End(reason);

  if (!wasSent) queue_.erase(queued);
  if (writing != writing_.end()) writing->hasEnded = true;
  if (expected != expected_.end()) expected_.erase(expected);
  Tell([&] { request->Failed(reason, wasSent); });
  ContinueClosing();
}

// Closing

void ConnectionI::Leave(std::exception_ptr reason) { BeginClosing(State::Closing, std::move(reason)); }

void ConnectionI::BeginClosing(State state, std::exception_ptr reason) {
  if (state_ == State::Starting) return End(std::move(reason));
  if (state_ >= state) return;
  if (state_ == State::Active) {
    After(TimeoutOr(shared_->settings.closeTimeout),
          [](ConnectionI& self) { self.End(Because<Rpc::CloseTimeoutException>()); });
  }
  if (!reason_) reason_ = std::move(reason);
  state_ = state;
  ContinueClosing();
}

void ConnectionI::ContinueClosing() {
  if (state_ == State::Draining && queue_.empty() && writing_.empty() && expected_.empty()) state_ = State::Closing;
  if (state_ != State::Closing || serving_ > 0 || toldPeer_) return;
  toldPeer_ = true;
  transport_->Closing(reason_);
  EnqueueHeader(MessageType::CloseConnection);
}

void ConnectionI::End(std::exception_ptr reason, bool mayHaveActed) {
  if (state_ == State::Ended) return;
  const auto self = shared_from_this();
  state_ = State::Ended;
  if (!reason_) reason_ = std::move(reason);
  transport_->Close();
  TraceEnd();
  FailRequests(mayHaveActed);
  Tell(std::exchange(closed_, {}));
  heartbeat_ = {};
  dispatcher_ = {};
  const auto finished = std::exchange(finished_, {});
  if (const auto started = std::exchange(started_, {})) return started(reason_);
  finished();
}

void ConnectionI::FailRequests(bool mayHaveActed) {
  const std::list<Outgoing> writing = std::exchange(writing_, {}), queue = std::exchange(queue_, {});
  const auto expected = std::exchange(expected_, {});
  for (const Outgoing& outgoing : writing) {
    if (!outgoing.request || outgoing.hasEnded || outgoing.request->expectsReply) continue;
    Tell([&] { outgoing.request->Failed(reason_, true); });
  }
  for (const auto& [id, request] : expected) Tell([&] { request->Failed(reason_, mayHaveActed); });
  for (const Outgoing& outgoing : queue) {
    if (outgoing.request) Tell([&] { outgoing.request->Failed(reason_, false); });
  }
}

// Time

void ConnectionI::After(milliseconds delay, std::function<void(ConnectionI&)> action) {
  shared_->network->After(delay, [weak = weak_from_this(), action = std::move(action)] {
    if (const auto self = weak.lock()) action(*self);
  });
}

milliseconds ConnectionI::TimeoutOr(std::int32_t otherwise) const {
  return milliseconds(endpoint_.timeout > 0 ? endpoint_.timeout : otherwise);
}

void ConnectionI::WatchTransfers() {
  if (std::exchange(watchesTransfers_, true)) return;
  After(TimeoutOr(shared_->settings.transferTimeout), [](ConnectionI& self) {
    self.watchesTransfers_ = false;
    self.CheckTransfers();
  });
}

// A message that has begun must get on, in each direction.
void ConnectionI::CheckTransfers() {
  if (state_ == State::Starting || state_ == State::Ended) return;
  const auto limit = Clock::now() - TimeoutOr(shared_->settings.transferTimeout);
  const bool isReading = received_.pos() > 0, isWriting = !writing_.empty();
  if ((isReading && lastRead_ <= limit) || (isWriting && lastWrite_ <= limit)) {
    return End(Because<Rpc::TimeoutException>());
  }
  if (isReading || isWriting) WatchTransfers();
}

void ConnectionI::ScheduleCheck() {
  if (state_ != State::Active || acm_.timeout <= 0) return;
  const auto half = std::chrono::duration<double>(acm_.timeout / 2);
  After(std::chrono::ceil<milliseconds>(half), [change = acmChanges_](ConnectionI& self) {
    if (change != self.acmChanges_) return;
    self.CheckActivity();
    self.ScheduleCheck();
  });
}

// Shows the peer that this side is alive, and closes what is idle or silent.
void ConnectionI::CheckActivity() {
  if (state_ != State::Active) return;
  const std::chrono::duration<double> idle = Clock::now() - std::max(lastRead_, lastWrite_);
  const bool isQuiet = writing_.empty() && idle.count() >= acm_.timeout / 4;
  if (acm_.heartbeat == ACM::HeartbeatAlways || (acm_.heartbeat == ACM::HeartbeatOnIdle && isQuiet) ||
      (acm_.heartbeat == ACM::HeartbeatOnInvocation && isQuiet && serving_ > 0)) {
    EnqueueHeader(MessageType::ValidateConnection);
  }
  const bool isBusy = received_.pos() > 0 || !writing_.empty();  // CheckTransfers sees to that
  if (isBusy || acm_.close == ACM::CloseOff || idle.count() < acm_.timeout) return;

  const bool closesSilent = acm_.close == ACM::CloseOnInvocation || acm_.close == ACM::CloseOnInvocationAndIdle;
  const bool closesIdle = acm_.close == ACM::CloseOnIdle || acm_.close == ACM::CloseOnInvocationAndIdle;
  const auto reason = Because<Rpc::ConnectionTimeoutException>();
  if (acm_.close == ACM::CloseOnIdleForceful || (closesSilent && !expected_.empty())) return End(reason);
  if (closesIdle && expected_.empty() && serving_ == 0) Leave(reason);
}

// Tracing

void ConnectionI::TraceEnd() const {
  if (!shared_->settings.trace) return;
  const bool isExpected = IsOneOf<Rpc::CloseConnectionException, Rpc::ForcedCloseConnectionException,
                                  Rpc::ConnectionTimeoutException, Rpc::CommunicatorDestroyedException>(reason_);
  std::string text =
      fmt::format(fmt::runtime(isOpen_ ? "closed {} connection\n{}" : "failed to establish {} connection\n{}"),
                  transport_->protocol(), description_);
  if (!isOpen_ || !isExpected) text += "\n" + TraceUtil::ToText(reason_);
  shared_->Trace("Network", text);
}

void ConnectionI::TraceMessage(const BasicStream& message, bool isReceived) const {
  if (!shared_->settings.trace) return;
  const std::uint8_t type = message.Bytes()[Protocol::typeOffset];
  const bool isRequest = type == static_cast<std::uint8_t>(MessageType::Request);
  std::string heading =
      fmt::format("{} {} ", isReceived ? "received" : "sending", TraceUtil::getMessageTypeAsString(type));
  if (isRequest && !isReceived) heading = "sending asynchronous request";
  if (isRequest && isReceived && state_ == State::Closing) {
    heading = "received request during closing\n(ignored by server, client will retry)";
  }
  shared_->Trace("Protocol", heading + TraceUtil::PrintMessage(message));
}

}  // namespace RpcInternal
