/*
 * Plays the game server on loopback, over plain TCP and over WebSocket, and can misbehave on
 * request. One thread runs the loop that owns connections, listeners and queued messages; other
 * threads reach these by posting to it, while behaviours, calls and traffic are shared under a
 * mutex. Bytes read go through Take and TakeFrames to Serve, whose reply leaves through Send and
 * Write. Messages that rooms or pushes start wait in a queue for SendDue, which holds them back
 * while a request is being answered. Closing asks the client to hang up, whereas cutting ends the
 * connection at once.
 */
#include "server/StandInServer.h"

#include "protocol/BattleRoom.h"
#include "protocol/Chat.h"
#include "protocol/Classes.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "server/WebSocketPeer.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/steady_timer.hpp>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <set>

using asio::ip::tcp;
using RpcInternal::BasicStream;
namespace Protocol = RpcInternal::Protocol;
using Protocol::MessageType;

static constexpr std::size_t callsKept = 10'000;  // for tests; a benchmark never asks for them

// A frame without a body.
static std::vector<std::uint8_t> EmptyFrame(MessageType type) {
  auto header = Protocol::Header(type);
  // This sets just the first byte of the size field, which is enough as long as that is its lowest
  // byte and the header is shorter than 256.
  header[Protocol::sizeOffset] = Protocol::headerSize;
  return {header.begin(), header.end()};
}

// A message with the rest of its header.
static std::vector<std::uint8_t> Finished(BasicStream message, bool compress) {
  // The message must already start with a header, whose compression and size fields are patched in
  // place. Accepted says that a compressed answer is welcome; it also stands when the message is
  // under 100 bytes or compress gives nothing. The size is written last, because compression
  // changes it.
  auto compression = compress ? Protocol::Compression::Accepted : Protocol::Compression::No;
  if (compress && message.size() >= 100) {
    if (auto compressed = message.compress(Protocol::headerSize, 1)) {
      message.swap(*compressed);
      compression = Protocol::Compression::Compressed;
    }
  }
  message.rewriteByte(static_cast<std::uint8_t>(compression), Protocol::compressionOffset);
  message.rewriteInt(message.size(), Protocol::sizeOffset);
  return {message.Bytes().begin(), message.Bytes().end()};
}

struct StandInServer::State {
  State(StandInServer& server, std::uint16_t port)
      : server(server),
        acceptor(loop, {asio::ip::address_v4::loopback(), port}),
        port(acceptor.local_endpoint().port()),
        webSocketAcceptor(loop, {asio::ip::address_v4::loopback(), 0}),
        webSocketPort(webSocketAcceptor.local_endpoint().port()),
        pass(loop) {}

  void Accept(tcp::acceptor& from);
  std::shared_ptr<Connection> Find(int connection) const;
  void Pass();     // calls itself again
  void SendDue();  // what rooms send, unless an answer must leave first
  void OnEachConnection(std::function<void(Connection&)> action);

  // Changes the traffic and wakes who waits for that.
  template <class Change>
  void Count(Change change) {
    {
      // The change runs with the mutex held, so it mustn't call Count or CurrentBehaviour, which
      // would lock it again. Callers also use it to reach `next` and `calls` under the same lock.
      const std::lock_guard lock(mutex);
      change(traffic);
    }
    changed.notify_all();
  }

  StandInServer& server;

  mutable std::mutex mutex;  // for what follows up to `traffic`
  mutable std::condition_variable changed;
  Behaviour behaviour;
  int behaviourChanges = 0;
  std::deque<Behaviour> next;
  std::deque<ReceivedCall> calls;
  Traffic traffic;
  // Atomic because Call counts on the caller's thread and Send on the server's.
  std::atomic<int> lastRequestId = 0;

  // Only the server's thread touches these once it runs.
  asio::io_context loop{1};
  tcp::acceptor acceptor;
  const std::uint16_t port;
  tcp::acceptor webSocketAcceptor;
  const std::uint16_t webSocketPort;
  std::set<std::shared_ptr<Connection>> connections;
  struct Listener {  // to the pushes of a room that nobody plays
    int connection;
    Rpc::Identity object;
    std::string_view callbacks;
  };
  std::vector<Listener> listeners;
  // Null until SetRooms, and not owned.
  RoomHost* rooms = nullptr;
  asio::steady_timer pass;
  struct Message {
    std::chrono::steady_clock::time_point due;
    int connection;
    std::vector<std::uint8_t> frame;
  };
  std::deque<Message> messages;
  std::chrono::milliseconds delay{};
  bool isAnswering = false;
  std::thread thread;
};

// One client. It lives as long as something is under way on it.
class StandInServer::Connection : public std::enable_shared_from_this<Connection> {
 public:
  Connection(State& state, tcp::socket socket, bool isWebSocket, int number, std::optional<Behaviour> behaviour,
             int changes)
      : state_(state),
        socket_(std::move(socket)),
        timer_(state.loop),
        number_(number),
        own_(behaviour),
        changes_(changes) {
    if (isWebSocket) webSocket_.emplace();
  }

  // Separate from the constructor, because shared_from_this works only once a shared_ptr owns the
  // object. A WebSocket client is greeted later, when its handshake is done.
  void Start() {
    asio::error_code ignored;
    socket_.set_option(tcp::no_delay(true), ignored);
    if (!webSocket_) Greet();
    Read();
  }

  int number() const { return number_; }
  std::chrono::steady_clock::time_point heardAt() const { return heardAt_; }

  void SendHeartbeat() { Send(EmptyFrame(MessageType::ValidateConnection)); }

  // Requests that arrive from now on aren't served, and the client may send them again elsewhere. It hangs up.
  void Close() {
    if (isClosing_) return;
    isClosing_ = true;
    Send(EmptyFrame(MessageType::CloseConnection));
  }

  void Cut() {
    // Errors of reading and of writing can both lead here, and the erase lets just the first
    // through. The caller must hold a shared_ptr, since the one in the set may be the last.
    if (!state_.connections.erase(shared_from_this())) return;
    state_.Count([](Traffic& traffic) { --traffic.openConnections; });  // before the client can notice
    timer_.cancel();
    asio::error_code ignored;
    socket_.close(ignored);
    std::erase_if(state_.listeners, [this](const auto& listener) { return listener.connection == number_; });
    if (state_.rooms) state_.rooms->Left(number_);
    state_.SendDue();
  }

  void Send(std::vector<std::uint8_t> frame, FrameFault fault = FrameFault::None) {
    Damage(frame, fault);
    // Until its handshake is done a WebSocket client can't take frames, so they are dropped, not
    // kept for later.
    if (webSocket_ && (!webSocket_->IsOpen() || frame.empty())) return;
    if (webSocket_) {
      WebSocketPeer::AddFrame(output_, 2, frame);
    } else {
      output_.insert(output_.end(), frame.begin(), frame.end());
    }
    if (!isWriting_) Write();
  }

 private:
  void Greet() {
    const Behaviour behaviour = CurrentBehaviour();
    Send(EmptyFrame(MessageType::ValidateConnection), behaviour.greeting);
    if (behaviour.close == Behaviour::Close::AtOnce) Close();
  }

  Behaviour CurrentBehaviour() const {
    const std::lock_guard lock(state_.mutex);
    // A behaviour from BehaveNext holds until Behave raises the counter; from then on the common
    // one applies.
    return own_ && changes_ == state_.behaviourChanges ? *own_ : state_.behaviour;
  }

  void Write() {
    // There are two buffers because writing_ must not change while an asynchronous write reads
    // from it. New frames gather in output_ and are swapped in once the former ones are gone.
    if (written_ == writing_.size()) {
      writing_.clear();
      writing_.swap(output_);
      written_ = 0;
    }
    isWriting_ = !writing_.empty();
    if (!isWriting_) {
      // The client has sent CloseConnection and got everything. A WebSocket connection waits for
      // the closing frame instead.
      if (clientCloses_ && !webSocket_) Cut();
      return;
    }
    const Behaviour behaviour = CurrentBehaviour();
    std::size_t count = behaviour.pause.count() > 0 ? 1 : writing_.size() - written_;
    if (behaviour.cutAfter) {
      // cutAfter counts from the first frame, without the WebSocket handshake. After a handshake
      // of 129 bytes, a cutAfter of 10 gives an end of 139: at most 10 more bytes leave, and the
      // next Write cuts the connection.
      const std::size_t end = handshake_ + *behaviour.cutAfter;
      if (sent_ >= end) return Cut();
      count = std::min(count, end - sent_);
    }
    socket_.async_write_some(
        asio::buffer(writing_.data() + written_, count),
        [self = shared_from_this(), pause = behaviour.pause](auto error, std::size_t count) {
          if (error && self->webSocket_ && self->clientCloses_) {
            self->state_.Count([](Traffic& traffic) { traffic.fault = "A WebSocket client left without a goodbye."; });
          }
          if (error) return self->Cut();
          self->written_ += count;
          self->sent_ += count;
          if (pause.count() == 0) return self->Write();
          self->timer_.expires_after(pause);
          self->timer_.async_wait([self](auto error) {
            if (!error) self->Write();
          });
        });
  }

  void Read() {
    socket_.async_read_some(asio::buffer(chunk_), [self = shared_from_this()](auto error, std::size_t count) {
      if (error) return self->Cut();
      self->heardAt_ = std::chrono::steady_clock::now();
      try {
        self->Take(ByteSpan(self->chunk_).first(count));
        self->TakeFrames();
      } catch (const std::exception& exception) {
        self->state_.Count([&](Traffic& traffic) { traffic.fault = exception.what(); });
        return self->Cut();
      }
      // Handling the bytes may have cut the connection, and then there is nothing to read on.
      if (self->socket_.is_open()) self->Read();
    });
  }

  void Take(ByteSpan bytes) {
    if (!webSocket_) {
      input_.insert(input_.end(), bytes.begin(), bytes.end());
      return;
    }
    const bool wasOpen = webSocket_->IsOpen();
    webSocket_->Take(bytes, input_, output_);
    if (!wasOpen && webSocket_->IsOpen()) {
      // At this moment output_ holds the answer to the handshake, so its size is what cutAfter has
      // to leave out. The greeting must come after this line.
      handshake_ = output_.size();
      Greet();
    }
    if (!isWriting_) Write();
    if (webSocket_->HasClosed()) Cut();
  }

  void TakeFrames() {
    std::size_t start = 0;
    // Bytes arrive in any portions. With frames of 20 and 40 bytes and 50 bytes in input_, the
    // first frame is handled and 30 bytes stay until the rest comes. What was handled is erased in
    // one go at the end, so the offsets hold during the loop.
    while (input_.size() - start >= Protocol::headerSize) {
      const std::size_t size = CheckHeader(std::span(input_).subspan(start, Protocol::headerSize));
      if (input_.size() - start < size) break;
      Take(BasicStream(state_.server.context_, Rpc::Util::Encoding_1_0, std::span(input_).subspan(start, size)));
      start += size;
    }
    input_.erase(input_.begin(), input_.begin() + static_cast<std::ptrdiff_t>(start));
  }

  // The size of the frame.
  std::size_t CheckHeader(std::span<std::uint8_t> bytes) const {
    BasicStream header(state_.server.context_, Rpc::Util::Encoding_1_0, bytes);
    const ByteSpan magic = header.readBlob(4);
    if (!std::ranges::equal(magic, Protocol::magic)) {
      throw Rpc::BadMagicException("", std::vector<std::uint8_t>(magic.begin(), magic.end()));
    }
    Protocol::checkSupportedProtocol(header.Read<Rpc::ProtocolVersion>());
    Protocol::checkSupportedProtocolEncoding(header.Read<Rpc::EncodingVersion>());
    header.skip(2);
    const std::int32_t size = header.readInt();
    // Were a size of 0 let through, TakeFrames would advance by nothing.
    if (size < Protocol::headerSize) throw Rpc::IllegalMessageSizeException("");
    const std::int32_t largest = state_.server.context_.messageSizeMax;
    if (size > largest) RpcInternal::Ex::throwMemoryLimitException(size, largest);
    return static_cast<std::size_t>(size);
  }

  void Take(BasicStream frame) {
    frame.pos(Protocol::typeOffset);
    const auto type = static_cast<MessageType>(frame.readByte());
    const auto compression = static_cast<Protocol::Compression>(frame.readByte());
    if (compression == Protocol::Compression::Compressed) {
      // A client that sends compressed messages can read them too, hence the true. The size limit
      // applies to the unpacked message as well.
      return Take(type, frame.uncompress(Protocol::headerSize, state_.server.context_.messageSizeMax), true);
    }
    frame.pos(Protocol::headerSize);
    Take(type, std::move(frame), compression == Protocol::Compression::Accepted);
  }

  void Take(MessageType type, BasicStream message, bool takesCompressed) {
    switch (type) {
      case MessageType::Request:
        return Serve(message, takesCompressed);
      case MessageType::Reply: {
        // This is the number that Send or Call gave the request. A room host is told of it;
        // without one, the status is recorded in the traffic.
        const int push = message.readInt();
        if (state_.rooms) return state_.rooms->Replied(number_, push);
        return state_.Count([status = static_cast<ReplyStatus>(message.readByte())](Traffic& traffic) {
          traffic.replies.push_back(status);
        });
      }
      case MessageType::ValidateConnection:
        return state_.Count([](Traffic& traffic) { ++traffic.heartbeats; });
      case MessageType::CloseConnection:
        state_.Count([](Traffic& traffic) { ++traffic.closes; });
        clientCloses_ = true;
        if (webSocket_) return SayGoodbye();
        // If something is still being sent, Write cuts the connection when that is done.
        if (!isWriting_) Cut();
        return;
      default:
        throw Rpc::UnknownMessageException("");
    }
  }

  // The client answers with its own, and then the connection ends.
  void SayGoodbye() {
    // Code 1000 means a normal closure and goes high byte first: 3 and 232, as 3 * 256 + 232 =
    // 1000. Send isn't used here, because it would wrap this as a binary message.
    constexpr std::uint8_t normal[] = {1000 >> 8, 1000 & 255};
    WebSocketPeer::AddFrame(output_, 8, normal);
    if (!isWriting_) Write();
  }

  void Serve(BasicStream& request, bool takesCompressed) {
    if (CurrentBehaviour().close == Behaviour::Close::InsteadOfServing) Close();
    if (isClosing_) return;
    // While this is set SendDue does nothing, so pushes that the handler causes follow the reply
    // and don't precede it.
    state_.isAnswering = true;
    auto reply = state_.server.services_.Serve(request, number_, [this](const ReceivedCall& call) {
      Register(call);
      state_.Count([&](Traffic& traffic) {
        ++traffic.calls;
        state_.calls.push_back(call);
        if (state_.calls.size() > callsKept) state_.calls.pop_front();
      });
    });
    state_.isAnswering = false;
    const Behaviour behaviour = CurrentBehaviour();  // which the operation's handler may have changed
    if (reply) Send(Finished(std::move(*reply), takesCompressed || behaviour.compresses), behaviour.reply);
    state_.SendDue();
    if (behaviour.close == Behaviour::Close::AfterReply) Close();
  }

  void Register(const ReceivedCall& call) {
    // `in` is null unless the call is of that operation, so at most one of the three lines below
    // adds a listener. Push later finds it by the interface of its callbacks.
    const auto listen = [&](const auto* in, const Operation& anyPush) {
      if (in) state_.listeners.push_back({number_, in->ident, anyPush.interfaceId});
    };
    listen(call.As<ChannelSlice::GameChannelRoom::RegistNotify>(), ChannelSlice::GameCallback::P::info);
    listen(call.As<ChannelSlice::PublicChannelRoom::RegistNotify>(), ChannelSlice::PublicCallback::P::info);
    listen(call.As<ChannelSlice::GuildChannelRoom::RegistNotify>(), ChannelSlice::GuildCallback::P::info);
  }

  State& state_;
  tcp::socket socket_;
  std::optional<WebSocketPeer> webSocket_;
  asio::steady_timer timer_;
  const int number_;
  const std::optional<Behaviour> own_;  // until that of the server changes
  const int changes_;
  std::chrono::steady_clock::time_point heardAt_ = std::chrono::steady_clock::now();
  bool isClosing_ = false;
  bool clientCloses_ = false;

  std::array<std::uint8_t, 16384> chunk_;
  std::vector<std::uint8_t> input_;  // not yet a whole frame
  std::vector<std::uint8_t> output_;
  std::vector<std::uint8_t> writing_;
  std::size_t written_ = 0;    // of these
  std::size_t sent_ = 0;       // in all
  std::size_t handshake_ = 0;  // of these, before the first frame
  bool isWriting_ = false;
};

void StandInServer::State::Accept(tcp::acceptor& from) {
  from.async_accept([this, &from](auto error, tcp::socket socket) {
    if (!error) {
      int number = 0, changes = 0;
      std::optional<Behaviour> own;
      Count([&](Traffic& traffic) {
        number = ++traffic.connections;
        ++traffic.openConnections;
        changes = behaviourChanges;
        if (next.empty()) return;
        own = next.front();
        next.pop_front();
      });
      const bool isWebSocket = &from == &webSocketAcceptor;
      const auto connection = std::make_shared<Connection>(*this, std::move(socket), isWebSocket, number, own, changes);
      // Inserted before Start, since Cut does nothing for a connection that isn't in the set.
      connections.insert(connection);
      connection->Start();  // which may be its end
    }
    Accept(from);
  });
}

std::shared_ptr<StandInServer::Connection> StandInServer::State::Find(int connection) const {
  const auto found = std::ranges::find(connections, connection, [](const auto& each) { return each->number(); });
  return found == connections.end() ? nullptr : *found;
}

// SetRooms starts this, as it needs `rooms` to be set. With passes at 0, 20, 40 and 60 ms, a
// message due at 50 leaves at 60, unless other traffic calls SendDue sooner.
void StandInServer::State::Pass() {
  constexpr std::chrono::milliseconds kInterval(20);
  rooms->Pass();
  SendDue();
  pass.expires_after(kInterval);
  pass.async_wait([this](auto error) {
    if (!error) Pass();
  });
}

void StandInServer::State::SendDue() {
  const auto now = std::chrono::steady_clock::now();
  // Looks at the front alone, which keeps the order: a message queued without delay waits behind
  // an earlier one with 200 ms.
  while (!isAnswering && !messages.empty() && messages.front().due <= now) {
    const Message message = std::move(messages.front());
    // Taken off the queue before it is sent, because Send can end in Cut, which calls SendDue
    // again.
    messages.pop_front();
    if (const auto connection = Find(message.connection)) connection->Send(message.frame);
  }
}

void StandInServer::State::OnEachConnection(std::function<void(Connection&)> action) {
  asio::post(loop, [this, action = std::move(action)] {
    // Walks a copy, since an action may cut its connection and so erase it from the set.
    for (const auto& connection : std::set(connections)) action(*connection);
  });
}

StandInServer::StandInServer(std::uint16_t port)
    : classes_(ProtocolClasses()), state_(std::make_unique<State>(*this, port)) {
  // Accepting is set up before the thread starts, because run returns at once when there is no
  // work.
  state_->Accept(state_->acceptor);
  state_->Accept(state_->webSocketAcceptor);
  state_->thread = std::thread([this] { state_->loop.run(); });
}

StandInServer::~StandInServer() {
  // The thread must have ended before state_ is destroyed, since its handlers use it.
  state_->loop.stop();
  state_->thread.join();
}

std::uint16_t StandInServer::port() const { return state_->port; }
std::uint16_t StandInServer::webSocketPort() const { return state_->webSocketPort; }

void StandInServer::Behave(const Behaviour& behaviour) {
  const std::lock_guard lock(state_->mutex);
  state_->behaviour = behaviour;
  ++state_->behaviourChanges;
}

void StandInServer::BehaveNext(const Behaviour& behaviour) {
  const std::lock_guard lock(state_->mutex);
  state_->next.push_back(behaviour);
}

void StandInServer::SendHeartbeat() { state_->OnEachConnection(&Connection::SendHeartbeat); }
void StandInServer::Close() { state_->OnEachConnection(&Connection::Close); }
void StandInServer::Cut() { state_->OnEachConnection(&Connection::Cut); }

// Encodes a call as a whole frame: the header, the target and operation, then the arguments in an
// encapsulation. A number of 0 marks a call that gets no reply.
std::vector<std::uint8_t> StandInServer::Request(const Operation& operation, const Rpc::Identity& object,
                                                 const void* in, int number) {
  BasicStream message(context_, Rpc::Util::Encoding_1_0);
  message.writeBlob(Protocol::Header(MessageType::Request));
  message.writeInt(number);
  message.Write(object);
  message.writeSize(0);  // no facet
  message.writeString(operation.name);
  message.writeByte(static_cast<std::uint8_t>(Rpc::OperationMode::Normal));
  message.writeSize(0);  // no context
  message.startWriteEncaps(Rpc::Util::currentEncoding, Rpc::FormatType::DefaultFormat);
  operation.in.Write(message, in);
  message.endWriteEncaps();
  return Finished(std::move(message), false);
}

void StandInServer::Call(const Operation& operation, const Rpc::Identity& object, const void* in, bool expectsReply) {
  const int number = expectsReply ? ++state_->lastRequestId : 0;
  // The frame is encoded on the calling thread, so `in` needn't outlive this call. All connections
  // get the same number.
  state_->OnEachConnection(
      [frame = Request(operation, object, in, number)](Connection& connection) { connection.Send(frame); });
}

void StandInServer::Push(const Operation& push, const void* in) {
  // The posted work runs later, so the values are copied. `push` isn't, and has to live until
  // then.
  const std::shared_ptr<void> copy = push.in.create();
  CopyValue(push.in.type, in, copy.get());
  asio::post(state_->loop, [this, &push, copy] {
    // Send merely queues, so no connection is cut and no listener removed while this list is
    // walked.
    for (const auto& listener : state_->listeners) {
      if (listener.callbacks == push.interfaceId) Send(listener.connection, listener.object, push, copy.get(), true);
    }
    state_->SendDue();
  });
}

// The host is kept by reference and has to outlive its use by the server.
void StandInServer::SetRooms(RoomHost& host) {
  services_.SetRooms([&host](const ReceivedCall& call) { return host.Answer(call); });
  asio::post(state_->loop, [this, &host] {
    state_->rooms = &host;
    state_->Pass();
  });
}

void StandInServer::Do(std::function<void()> action) { asio::post(state_->loop, std::move(action)); }

// Applies to messages queued afterwards; those already in the queue keep their due time.
void StandInServer::SetDelay(std::chrono::milliseconds delay) {
  asio::post(state_->loop, [this, delay] { state_->delay = delay; });
}

// Meant for the server's thread, like Cut(int) and SilenceOf: they touch its state without
// posting, so other threads go through Do. The number returned comes back to RoomHost::Replied
// with the client's answer, and is 0 if none is expected.
int StandInServer::Send(int connection, const Rpc::Identity& object, const ::Operation& push, const void* in,
                        bool expectsReply) {
  const int number = expectsReply ? ++state_->lastRequestId : 0;
  state_->messages.push_back(
      {std::chrono::steady_clock::now() + state_->delay, connection, Request(push, object, in, number)});
  return number;
}

void StandInServer::Cut(int connection) {
  if (const auto found = state_->Find(connection)) found->Cut();
}

std::chrono::milliseconds StandInServer::SilenceOf(int connection) const {
  const auto found = state_->Find(connection);
  // A connection that is gone counts as silent for 0 ms.
  const auto silence = found ? std::chrono::steady_clock::now() - found->heardAt() : std::chrono::seconds();
  return std::chrono::duration_cast<std::chrono::milliseconds>(silence);
}

std::vector<ReceivedCall> StandInServer::TakeCalls() {
  const std::lock_guard lock(state_->mutex);
  std::vector<ReceivedCall> calls(state_->calls.begin(), state_->calls.end());
  state_->calls.clear();
  return calls;
}

Traffic StandInServer::GetTraffic() const {
  const std::lock_guard lock(state_->mutex);
  return state_->traffic;
}

// The condition is tried at once and again when Count reports a change. It runs with the mutex
// held, so it mustn't call TakeCalls or GetTraffic. The result is false if it still fails at the
// timeout.
bool StandInServer::WaitFor(const std::function<bool(const Traffic&)>& condition,
                            std::chrono::milliseconds timeout) const {
  std::unique_lock lock(state_->mutex);
  return state_->changed.wait_for(lock, timeout, [&] { return condition(state_->traffic); });
}
