/*
 * Runs one connection as a state machine: starting, active, draining, closing, ended. Whatever
 * changes its state is posted to the network thread. Outgoing messages go through a queue into one
 * write at a time, and requests that await a reply are kept by number until it comes. Incoming
 * bytes are gathered into whole messages and handed on by type. Paths that finish a request call
 * ContinueClosing, so that a closing connection notices when nothing is left to do, and End tells
 * whoever still waits.
 */
#include "rpc/transport/ConnectionI.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/Instrumentation.h"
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

// Rethrows to see the type, and derived types count too. The pointer must not be null.
template <class... Exceptions>
bool IsOneOf(const std::exception_ptr& exception) {
  try {
    std::rethrow_exception(exception);
  } catch (const std::exception& caught) {
    return (dynamic_cast<const Exceptions*>(&caught) || ...);
  }
}

}  // namespace

// A request of the peer, until it is answered or nobody can answer it any more.
class ConnectionI::ServedRequest {
 public:
  ServedRequest(std::shared_ptr<ConnectionI> connection, bool compress)
      : connection_(std::move(connection)), compress_(compress) {}
  // Whoever drops the last copy of the reply function without answering ends up here, so that the
  // connection's count of requests being served still goes down.
  ~ServedRequest() { End(nullptr); }

  void Reply(BasicStream reply) { End(std::make_shared<BasicStream>(std::move(reply))); }

 private:
  void End(std::shared_ptr<BasicStream> reply) {
    // The destructor follows a reply, and Reply could be called twice; the first call alone
    // counts.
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
                         std::shared_ptr<Transport> transport, std::optional<std::string> adapterName)
    : shared_(std::move(shared)),
      endpoint_(std::move(endpoint)),
      transport_(std::move(transport)),
      adapterName_(std::move(adapterName)),
      description_(transport_->ToString()),
      received_(shared_->context, Rpc::Util::currentProtocolEncoding),
      acm_(shared_->settings.acm) {
  // Room for a header and no more: the size in it tells how far to extend the buffer.
  received_.resize(headerSize, true);
  received_.pos(0);
}

// What callers use

void ConnectionI::Send(std::shared_ptr<OutgoingRequest> request, bool compress) {
  const bool isPosted =
      shared_->network->Post([self = shared_from_this(), request, compress] { self->Enqueue(request, compress); });
  if (!isPosted) request->Failed(Because<Rpc::CommunicatorDestroyedException>(), Fate::NotSent);
}

void ConnectionI::Cancel(const std::shared_ptr<OutgoingRequest>& request, std::exception_ptr reason) {
  shared_->network->Post(
      [self = shared_from_this(), request, reason = std::move(reason)] { self->CancelNow(request, reason); });
}

void ConnectionI::close(bool force) {
  shared_->network->Post([self = shared_from_this(), force] {
    // Force ends it here. Otherwise new requests are refused while queued ones and their replies
    // still get through.
    if (force) return self->End(Because<Rpc::ForcedCloseConnectionException>());
    self->BeginClosing(State::Draining, Because<Rpc::CloseConnectionException>());
  });
}

void ConnectionI::setACM(const ACM& acm) {
  shared_->network->Run([self = shared_from_this(), acm] {
    self->acm_ = acm;
    // Makes the check that is already scheduled a stale one, so that two series don't run side by
    // side.
    ++self->acmChanges_;
    self->ScheduleCheck();
  });
}

void ConnectionI::setCallback(std::function<void()> heartbeat, std::function<void()> closed) {
  const bool isTaken = shared_->network->Run([self = shared_from_this(), heartbeat, closed] {
    // Told at once and not kept, since End has already been through its handlers.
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

std::shared_ptr<const Rpc::ConnectionInfo> ConnectionI::getInfo() const {
  // End stores the reason before it raises this flag, so the reason is there once the flag is
  // seen.
  if (hasEnded_) std::rethrow_exception(reason_);
  return info_;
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

// Watching

void ConnectionI::updateObserver() {
  using enum Rpc::Instrumentation::ConnectionState;
  const auto& observers = shared_->context.observer;
  if (!observers) return;
  // Indexed by state_, so it must keep the order of State. Draining and closing look the same to
  // an observer.
  constexpr Rpc::Instrumentation::ConnectionState kStates[] = {Validating, Active, Closing, Closing, Closed};
  const auto next =
      observers->getConnectionObserver(info_, endpoint_, kStates[static_cast<std::size_t>(state_)], observer_);
  if (next && next != observer_) next->attach();
  observer_ = next;
}

// Starting

void ConnectionI::Start(std::function<void(std::exception_ptr)> started, std::function<void()> finished) {
  started_ = std::move(started);
  finished_ = std::move(finished);
  // The timer isn't cancelled when the connection is ready, hence the look at the state.
  After(TimeoutOr(shared_->settings.connectTimeout, shared_->settings.overrideConnectTimeout), [](ConnectionI& self) {
    if (self.state_ == State::Starting) self.End(Because<Rpc::ConnectTimeoutException>());
  });
  // Comes last, so that callbacks and timer are in place even if the transport reports at once.
  transport_->Open(*this);
}

void ConnectionI::Opened() {
  isOpen_ = true;
  description_ = transport_->ToString();
  info_ = transport_->Info();
  info_->incoming = adapterName_.has_value();
  info_->adapterName = adapterName_.value_or("");
  info_->connectionId = endpoint_.connectionId;
  updateObserver();
  const auto self = shared_from_this();
  // The accepting side sends the validation and is active at once; the connecting side stays in
  // Starting until that message arrives. Datagrams have no such exchange.
  if (adapterName_ && !endpoint_.IsDatagram()) EnqueueHeader(MessageType::ValidateConnection);
  if (adapterName_ || endpoint_.IsDatagram()) Validated();
}

void ConnectionI::Validated() {
  state_ = State::Active;
  wasValidated_ = true;
  updateObserver();
  lastRead_ = lastWrite_ = Clock::now();
  if (shared_->Traces(&TraceLevels::network, 1)) {
    const std::string_view text = !endpoint_.IsDatagram()
                                      ? (adapterName_ ? "accepted {} connection" : "established {} connection")
                                  : adapterName_ ? "starting to receive {} messages"
                                                 : "starting to send {} messages";
    shared_->settings.trace("Network", fmt::format(fmt::runtime(text), transport_->protocol()) + "\n" + description_);
  }
  ScheduleCheck();
  // Emptied as it is called: a callback that is still there tells End that the start has failed.
  std::exchange(started_, {})(nullptr);
}

// Receiving

void ConnectionI::Received(ByteSpan bytes) {
  // Keeps the object alive, as a handler may let go of the last other reference.
  const auto self = shared_from_this();
  lastRead_ = Clock::now();
  if (observer_) observer_->receivedBytes(std::ssize(bytes));
  TraceBytes("received", bytes.size());
  if (endpoint_.IsDatagram()) return DatagramReceived(bytes);
  try {
    Assemble(bytes);
  } catch (const Rpc::LocalException&) {
    End(std::current_exception());
  } catch (const std::exception&) {
    End(Because<Rpc::ProtocolException>("A message can't be read.", std::current_exception()));
  }
}

// Each holds a whole message. One that can't be read doesn't concern the next.
void ConnectionI::DatagramReceived(ByteSpan bytes) {
  try {
    if (bytes.size() < headerSize) throw Rpc::IllegalMessageSizeException();
    const Protocol::FrameHeader header =
        Protocol::checkHeader(bytes.first(headerSize), shared_->context.messageSizeMax);
    // A datagram is one message: 40 bytes whose header claims 50 are dropped, for the rest will
    // not follow.
    if (header.size != std::ssize(bytes)) throw Rpc::IllegalMessageSizeException();
    const bool isRequest = header.type == MessageType::Request || header.type == MessageType::RequestBatch;
    if (!isRequest) throw Rpc::UnknownMessageException("A datagram holds no request.");
    BasicStream message(shared_->context, Rpc::Util::currentProtocolEncoding);
    message.writeBlob(bytes);
    message.prepareWrite();
    MessageReceived(std::move(message));
  } catch (const std::exception&) {
    if (!shared_->settings.warnDatagrams) return;
    shared_->Warn(fmt::format("datagram connection exception:\n{}\n{}", TraceUtil::ToText(std::current_exception()),
                              description_));
  }
}

// Fills the buffer with the header first and then with the body, over as many calls as it takes.
// For a message with a body of 20 bytes, a first call with the header and 5 bytes leaves 15 open;
// a second one with 40 bytes completes it and begins the next message with the other 25.
void ConnectionI::Assemble(ByteSpan bytes) {
  while (!bytes.empty() && state_ != State::Ended) {
    ByteBuffer& buffer = received_.getBuffer().b;
    if (buffer.position() == 0) {
      messageBegan_ = lastRead_;
      checkedBytes_ = 0;
    }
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

// Answers true if the message ends with its header, as a heartbeat does; otherwise it makes room
// for the body and answers false. The maximum size is handed to checkHeader before memory is taken
// for what the peer claims.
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
      // Any status but No means that the peer can read a compressed reply.
      return RequestReceived(std::move(message), compression != Compression::No);
    case MessageType::RequestBatch:
      return BatchReceived(std::move(message));
    case MessageType::Reply:
      return ReplyReceived(std::move(message));
    case MessageType::ValidateConnection:
      // The same message validates a new connection and is a heartbeat afterwards.
      return state_ == State::Starting ? Validated() : Tell(heartbeat_);
    case MessageType::CloseConnection:
      // Such a peer has answered all that it took.
      transport_->Closing(Because<Rpc::CloseConnectionException>());
      return End(Because<Rpc::CloseConnectionException>(), Fate::Unserved);
    default:
      throw Rpc::UnknownMessageException(fmt::format("Messages of type {} aren't known.", static_cast<int>(type)));
  }
}

void ConnectionI::ReplyReceived(BasicStream reply) {
  const auto expected = expected_.find(reply.readInt());
  if (expected == expected_.end()) return;  // it was cancelled
  const std::shared_ptr<OutgoingRequest> request = std::move(expected->second);
  expected_.erase(expected);
  // The reply can overtake the report that the message was written. Then Sent is told here, and
  // hasEnded keeps Written from telling it again.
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
  IncomingRequest incoming{.stream = std::move(request), .connection = shared_from_this()};
  incoming.requestId = incoming.stream.readInt();
  if (endpoint_.IsDatagram()) incoming.requestId = 0;  // there is nowhere to reply to
  // Number 0 asks for no reply, so there is nothing to count or to answer.
  if (incoming.requestId != 0) {
    ++serving_;
    incoming.reply = [served = std::make_shared<ServedRequest>(shared_from_this(), compress)](BasicStream reply) {
      served->Reply(std::move(reply));
    };
  }
  // A copy, because the handler may replace the dispatcher or end the connection, which clears it.
  if (const auto dispatcher = dispatcher_) return Tell([&] { dispatcher(std::move(incoming)); });
  if (incoming.reply) incoming.reply(Refusal(incoming.stream, incoming.requestId));
}

void ConnectionI::BatchReceived(BasicStream batch) {
  if (state_ == State::Closing) return;
  for (IncomingRequest& request : SplitBatch(batch)) {
    request.connection = shared_from_this();
    if (const auto dispatcher = dispatcher_) Tell([&] { dispatcher(std::move(request)); });
  }
}

void ConnectionI::Served(const std::shared_ptr<BasicStream>& reply, bool compress) {
  --serving_;
  if (state_ == State::Ended) return;
  if (reply) EnqueueOwn(std::move(*reply), compress);
  ContinueClosing();
}

// Sending

void ConnectionI::Enqueue(std::shared_ptr<OutgoingRequest> request, bool compress) {
  if (state_ != State::Active) return Tell([&] { request->Failed(reason_, Fate::Refused); });
  // Too large for one datagram: just this request fails, and the connection goes on.
  if (endpoint_.IsDatagram() && request->message.size() > std::min(largestDatagram, info_->sndSize - datagramHeaders)) {
    return Tell([&] { request->Failed(Because<Rpc::DatagramLimitException>(), Fate::NotSent); });
  }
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
  // One write at a time: writing_ stays filled until Written clears it and calls here again. Of
  // 100 queued messages 64 go out first and 36 after that.
  if (!writing_.empty() || queue_.empty() || state_ == State::Ended) return;
  parts_.clear();
  try {
    while (!queue_.empty() && parts_.size() < kTogether) {
      // Splicing moves the list node and not its content, so the spans in parts_ stay valid. It
      // comes before Prepare, so that a request that can't be prepared is among those that End
      // fails.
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
  // Accepted says that this message is plain but that the reply may be compressed. A message of 99
  // bytes gets it at once, while for one of 100 compression is tried.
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
  // The packed bytes take the place of own, where they live until they are written. The message of
  // a request stays plain and can be sent again.
  return outgoing.own.emplace(std::move(*compressed)).Bytes();
}

// Gives the request the number that its reply will carry. Numbers of replies still awaited are
// skipped: with 7 in use, try_emplace fails and 8 is tried. After the greatest one comes 1, as 0
// means that no reply is expected; a batch puts its count of requests there.
void ConnectionI::Expect(const std::shared_ptr<OutgoingRequest>& request) {
  std::int32_t id = request->batchRequestNum;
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
  if (observer_ || shared_->Traces(&TraceLevels::network, 3)) {
    std::size_t count = 0;
    for (const ByteSpan part : parts_) count += part.size();
    if (observer_) observer_->sentBytes(static_cast<std::int64_t>(count));
    TraceBytes("sent", count);
  }
  // Taken out before the handlers run: WriteNext writes nothing while writing_ is filled, and if a
  // handler ends the connection, these messages must not be failed as unfinished.
  const std::list<Outgoing> written = std::exchange(writing_, {});
  for (const Outgoing& outgoing : written) {
    if (outgoing.request && !outgoing.hasEnded) Tell([&] { outgoing.request->Sent(); });
  }
  WriteNext();
  ContinueClosing();
}

// Looks for the request in the three places where it can be: queued, being written, awaiting its
// reply. Found in none, it has ended already.
void ConnectionI::CancelNow(const std::shared_ptr<OutgoingRequest>& request, const std::exception_ptr& reason) {
  const auto queued = std::ranges::find(queue_, request, &Outgoing::request);
  const auto writing = std::ranges::find_if(
      writing_, [&](const Outgoing& outgoing) { return outgoing.request == request && !outgoing.hasEnded; });
  const auto expected = std::ranges::find(expected_, request, [](const auto& entry) { return entry.second; });
  const bool wasSent = queued == queue_.end();
  if (wasSent && writing == writing_.end() && expected == expected_.end()) return;
  // Behind the check above, so that a late time-out of a finished request doesn't cost the
  // connection.
  if (IsOneOf<Rpc::ConnectionTimeoutException>(reason)) return End(reason);

  if (!wasSent) queue_.erase(queued);
  // The entry stays, as the transport was given a span of its message.
  if (writing != writing_.end()) writing->hasEnded = true;
  if (expected != expected_.end()) expected_.erase(expected);
  Tell([&] { request->Failed(reason, wasSent ? Fate::Unknown : Fate::NotSent); });
  ContinueClosing();
}

// Closing

void ConnectionI::Leave(std::exception_ptr reason) { BeginClosing(State::Closing, std::move(reason)); }

void ConnectionI::BeginClosing(State state, std::exception_ptr reason) {
  if (state_ == State::Starting) return End(std::move(reason));
  if (state_ >= state) return;
  if (state_ == State::Active) {  // nobody else may hold it any more
    // Armed on leaving the active state alone, so going from draining to closing doesn't add a
    // second one. If the connection has ended by then, End returns at once.
    shared_->network->After(TimeoutOr(shared_->settings.closeTimeout, shared_->settings.overrideCloseTimeout),
                            [self = shared_from_this()] { self->End(Because<Rpc::CloseTimeoutException>()); });
  }
  if (!reason_) reason_ = std::move(reason);
  state_ = state;
  updateObserver();
  ContinueClosing();
}

// Called after whatever may have been the last open matter. Draining waits for this side's
// requests, closing for those of the peer; then the peer is told, once.
void ConnectionI::ContinueClosing() {
  if (state_ == State::Draining && queue_.empty() && writing_.empty() && expected_.empty()) state_ = State::Closing;
  if (state_ != State::Closing || serving_ > 0 || toldPeer_) return;
  if (endpoint_.IsDatagram()) return End(reason_);
  toldPeer_ = true;
  transport_->Closing(reason_);
  EnqueueHeader(MessageType::CloseConnection);
}

// Ends the connection at once from whatever state it is in, and a second call does nothing. The
// state changes before handlers run, so those that call back find it ended. The second argument is
// the fate of requests whose reply is missing.
void ConnectionI::End(std::exception_ptr reason, Fate unanswered) {
  if (state_ == State::Ended) return;
  const auto self = shared_from_this();
  state_ = State::Ended;
  if (!reason_) reason_ = std::move(reason);
  hasEnded_ = true;
  transport_->Close();
  updateObserver();
  TellEnd();
  if (const auto observer = std::exchange(observer_, {})) observer->detach();
  FailRequests(unanswered);
  Tell(std::exchange(closed_, {}));
  heartbeat_ = {};
  dispatcher_ = {};
  const auto finished = std::exchange(finished_, {});
  // A callback that is still there means that validation never came, so the starter hears of the
  // failure and finished is left out.
  if (const auto started = std::exchange(started_, {})) return started(reason_);
  finished();
}

void ConnectionI::FailRequests(Fate unanswered) {
  // Taken out first, so that a handler that comes back to the connection finds the lists empty.
  const std::list<Outgoing> writing = std::exchange(writing_, {}), queue = std::exchange(queue_, {});
  const auto expected = std::exchange(expected_, {});
  for (const Outgoing& outgoing : writing) {
    // Those that expect a reply are left to the next loop, or they would fail twice.
    if (!outgoing.request || outgoing.hasEnded || outgoing.request->expectsReply) continue;
    Tell([&] { outgoing.request->Failed(reason_, Fate::Unknown); });
  }
  for (const auto& [id, request] : expected) Tell([&] { request->Failed(reason_, unanswered); });
  for (const Outgoing& outgoing : queue) {
    if (outgoing.request) Tell([&] { outgoing.request->Failed(reason_, Fate::NotSent); });
  }
}

// Time

void ConnectionI::After(milliseconds delay, std::function<void(ConnectionI&)> action) {
  // A weak pointer, so that a long timer doesn't keep a connection that is otherwise gone.
  shared_->network->After(delay, [weak = weak_from_this(), action = std::move(action)] {
    if (const auto self = weak.lock()) action(*self);
  });
}

// An override other than 0 replaces the endpoint's value, and whatever isn't positive falls back
// to the default. With 5000 at the endpoint and 60000 as default, override 0 gives 5000, 2000
// gives 2000 and -1 gives 60000.
milliseconds ConnectionI::TimeoutOr(std::int32_t otherwise, std::int32_t override) const {
  const std::int32_t timeout = override != 0 ? override : endpoint_.timeout;
  return milliseconds(timeout > 0 ? timeout : otherwise);
}

void ConnectionI::WatchTransfers() {
  if (std::exchange(watchesTransfers_, true)) return;
  After(TimeoutOr(shared_->settings.transferTimeout), [](ConnectionI& self) {
    self.watchesTransfers_ = false;
    self.CheckTransfers();
  });
}

// A message that has begun must get on, in each direction. One that is received must also do so at some pace: a peer
// that claims more than it sends would otherwise keep the connection with each byte, be it of a heartbeat.
void ConnectionI::CheckTransfers() {
  constexpr std::int32_t kAtLeast = 1024;  // bytes each time
  if (state_ == State::Starting || state_ == State::Ended) return;
  const auto limit = Clock::now() - TimeoutOr(shared_->settings.transferTimeout);
  const bool isReading = received_.pos() > 0, isWriting = !writing_.empty();
  // With 60 seconds, a message begun 70 seconds ago that grew from 4500 to 5000 bytes since the
  // last check is slow; at 6000 it would not be.
  const bool isSlow = messageBegan_ <= limit && received_.pos() - checkedBytes_ < kAtLeast;
  if ((isReading && (lastRead_ <= limit || isSlow)) || (isWriting && lastWrite_ <= limit)) {
    return End(Because<Rpc::TimeoutException>());
  }
  checkedBytes_ = received_.pos();
  if (isReading || isWriting) WatchTransfers();
}

void ConnectionI::ScheduleCheck() {
  if (state_ != State::Active || acm_.timeout <= 0 || (adapterName_ && endpoint_.IsDatagram())) return;
  // A time-out of 60 seconds is checked every 30.
  const auto half = std::chrono::duration<double>(acm_.timeout / 2);
  After(std::chrono::ceil<milliseconds>(half), [change = acmChanges_](ConnectionI& self) {
    // setACM has begun another series since.
    if (change != self.acmChanges_) return;
    self.CheckActivity();
    self.ScheduleCheck();
  });
}

// Shows the peer that this side is alive, and closes what is idle or silent.
void ConnectionI::CheckActivity() {
  if (state_ != State::Active) return;
  const std::chrono::duration<double> idle = Clock::now() - std::max(lastRead_, lastWrite_);
  // At 60 seconds, checks come every 30 and quiet begins at 15. Activity 14 seconds before a check
  // can thus be followed by a heartbeat at the next one, after 44 seconds, in time for a peer with
  // the same time-out.
  const bool isQuiet = writing_.empty() && idle.count() >= acm_.timeout / 4;
  if (endpoint_.IsDatagram()) {
    // It has no heartbeats.
  } else if (acm_.heartbeat == ACM::HeartbeatAlways || (acm_.heartbeat == ACM::HeartbeatOnIdle && isQuiet) ||
             (acm_.heartbeat == ACM::HeartbeatOnInvocation && isQuiet && serving_ > 0)) {
    EnqueueHeader(MessageType::ValidateConnection);
  }
  const bool isBusy = received_.pos() > 0 || !writing_.empty();  // CheckTransfers sees to that
  if (isBusy || acm_.close == ACM::CloseOff || idle.count() < acm_.timeout) return;

  const bool closesSilent = acm_.close == ACM::CloseOnInvocation || acm_.close == ACM::CloseOnInvocationAndIdle;
  const bool closesIdle = acm_.close == ACM::CloseOnIdle || acm_.close == ACM::CloseOnInvocationAndIdle;
  const auto reason = Because<Rpc::ConnectionTimeoutException>();
  // A reply is missing and the peer is silent, so there is no orderly end to wait for.
  if (acm_.close == ACM::CloseOnIdleForceful || (closesSilent && !expected_.empty())) return End(reason);
  // Nobody waits on either side, so it can close in good order.
  if (closesIdle && expected_.empty() && serving_ == 0) Leave(reason);
}

// Tracing

void ConnectionI::TellEnd() const {
  // Ends that one side chose or that a time-out brought about; they are neither reported as
  // failures nor warned of.
  const bool isExpected =
      IsOneOf<Rpc::CloseConnectionException, Rpc::ForcedCloseConnectionException, Rpc::ConnectionTimeoutException,
              Rpc::CommunicatorDestroyedException, Rpc::ObjectAdapterDeactivatedException>(reason_);
  if (observer_ && !isExpected) observer_->failed(TraceUtil::NameOf(reason_));
  if (shared_->settings.warnConnections && wasValidated_ && !isExpected) {
    shared_->Warn(fmt::format("connection exception:\n{}\n{}", TraceUtil::ToText(reason_), description_));
  }
  // A connection that never opened is traced from level 2 on, one that did from level 1.
  if (!shared_->Traces(&TraceLevels::network, isOpen_ ? 1 : 2)) return;
  const std::string_view what = isOpen_ ? "closed" : adapterName_ ? "failed to accept" : "failed to establish";
  std::string text = fmt::format("{} {} connection\n{}", what, transport_->protocol(), description_);
  if (!isOpen_ || !isExpected) text += "\n" + TraceUtil::ToText(reason_);
  shared_->settings.trace("Network", text);
}

void ConnectionI::TraceBytes(std::string_view what, std::size_t count) const {
  if (!shared_->Traces(&TraceLevels::network, 3)) return;
  shared_->settings.trace("Network",
                          fmt::format("{} {} bytes via {}\n{}", what, count, transport_->protocol(), description_));
}

void ConnectionI::TraceMessage(const BasicStream& message, bool isReceived) const {
  if (!shared_->Traces(&TraceLevels::protocol, 1)) return;
  // Reads the type from the header, so the stream must hold a whole one.
  const std::uint8_t type = message.Bytes()[Protocol::typeOffset];
  const bool isRequest = type == static_cast<std::uint8_t>(MessageType::Request);
  std::string heading =
      fmt::format("{} {} ", isReceived ? "received" : "sending", TraceUtil::getMessageTypeAsString(type));
  if (isRequest && !isReceived) heading = "sending asynchronous request";
  if (isRequest && isReceived && state_ == State::Closing) {
    heading = "received request during closing\n(ignored by server, client will retry)";
  }
  shared_->settings.trace("Protocol", heading + TraceUtil::PrintMessage(message));
}

}  // namespace RpcInternal
