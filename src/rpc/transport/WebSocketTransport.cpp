/*
 * Puts the WebSocket protocol between a user and the transport below, being itself the user of
 * that one. Once the lower transport opens, the upgrade request goes out, and the user hears
 * `Opened` only when the answer has been accepted. From then on, received bytes pass through the
 * frame reader to the user, while messages, pongs and the goodbye are masked into `output_`. Just
 * one write is under way below at a time, which `isWriting_` tracks, and `Written` starts whatever
 * waits. `Closing` must come before `Close` for a goodbye to be sent.
 */
#include "rpc/encoding/Exceptions.h"
#include "rpc/transport/ConnectionI.h"
#include "rpc/transport/HttpParser.h"
#include "rpc/transport/Transport.h"
#include "rpc/transport/WebSocket.h"

#include <fmt/format.h>

namespace RpcInternal {

using WebSocket::Opcode;

namespace {

constexpr std::size_t kLongestAnswer = 64 * 1024;
constexpr std::size_t kWrittenAtOnce = 16 * 1024;

// Gives the status codes of the WebSocket standard, or 0 for other reasons. The first handler that
// matches wins, so one for a derived class has to stand before that of its base. The reason must
// hold an exception.
std::uint16_t CloseStatus(const std::exception_ptr& reason) {
  try {
    std::rethrow_exception(reason);
  } catch (const Rpc::CloseConnectionException&) {
    return 1000;
  } catch (const Rpc::CommunicatorDestroyedException&) {
    return 1001;
  } catch (const Rpc::MemoryLimitException&) {
    return 1009;
  } catch (const Rpc::ProtocolException&) {
    return 1002;
  } catch (...) {
    return 0;  // as peers know it
  }
}

// Each message goes out as one frame, masked piece by piece.
class WebSocketTransport final : public Transport,
                                 Transport::User,
                                 public std::enable_shared_from_this<WebSocketTransport> {
 public:
  WebSocketTransport(std::shared_ptr<const ConnectionShared> shared, const Endpoint& endpoint,
                     std::shared_ptr<Transport> below)
      : shared_(std::move(shared)), below_(std::move(below)), key_(WebSocket::MakeKey()) {
    const std::string request =
        WebSocket::UpgradeRequest(endpoint.host, endpoint.port, endpoint.resource, key_, shared_->settings.webSocket);
    // The request waits in the output buffer until `Opened` sends it.
    output_.assign(request.begin(), request.end());
  }

  void Open(Transport::User& user) override {
    user_ = &user;
    below_->Open(*this);
  }

  void Write(std::span<const ByteSpan> parts) override {
    messages_.assign(parts.begin(), parts.end());
    // If a pong or the request is still being written, `Written` gets to these messages
    // afterwards, as `output_` mustn't change before then.
    if (!isWriting_) WriteNext();
  }

  // Only remembered here; `Close` sends it.
  void Closing(const std::exception_ptr& reason) override { closeStatus_ = CloseStatus(reason); }

  void Close() override {
    constexpr std::chrono::seconds kPatience(1);
    user_ = nullptr;
    messages_.clear();
    // There is no goodbye before the upgrade, nor without a status. While something is being
    // written, `output_` is in use and a message may be half sent, so a close frame can't follow.
    if (!isUpgraded_ || !closeStatus_ || isWriting_) return below_->Close();
    output_.clear();
    // High byte first: 1001 goes out as 0x03, 0xE9.
    const std::uint8_t status[] = {static_cast<std::uint8_t>(*closeStatus_ >> 8),
                                   static_cast<std::uint8_t>(*closeStatus_)};
    AddControl(Opcode::Close, status);
    WriteOutput();
    // `Written` hangs up, or this does.
    shared_->network->After(kPatience, [self = shared_from_this()] { self->below_->Close(); });
  }

  std::string_view protocol() const override { return "ws"; }
  std::string ToString() const override { return below_->ToString(); }
  std::shared_ptr<Rpc::ConnectionInfo> Info() const override {
    const auto info = std::make_shared<Rpc::WSConnectionInfo>();
    if (const auto below = std::dynamic_pointer_cast<Rpc::TCPConnectionInfo>(below_->Info())) {
      // Copies just the TCP part, so the headers are set after it.
      static_cast<Rpc::TCPConnectionInfo&>(*info) = *below;
    }
    info->headers = headers_;
    return info;
  }

 private:
  // The lower transport is open, but the user has to wait for the server's answer.
  void Opened() override { WriteOutput(); }

  void Received(ByteSpan bytes) override {
    // The user may let go of the last reference while it is being told something.
    const auto self = shared_from_this();
    try {
      if (!isUpgraded_) bytes = TakeAnswer(bytes);
      // Any piece can lead the user to `Close`, after which the rest of the bytes is dropped.
      // While the answer is incomplete, `bytes` is empty and the reader returns nothing.
      while (user_) {
        const auto piece = frames_.Next(bytes);
        if (!piece) return;
        Take(*piece);
      }
    } catch (const Rpc::LocalException&) {
      Fail(std::current_exception());
    }
  }

  void WasWriting() override {
    // Bytes of the request or of a lone pong are no progress of the user's.
    if (user_ && !messages_.empty()) user_->WasWriting();
  }

  void Written() override {
    const auto self = shared_from_this();
    isWriting_ = false;
    // The user has closed, so what has just gone was the goodbye.
    if (!user_) return below_->Close();
    // All messages have been masked, and the last of that output is gone.
    if (!messages_.empty() && next_ == messages_.size()) {
      // Cleared before the user is told, since it may call `Write` from there.
      messages_.clear();
      next_ = 0;
      user_->Written();
    }
    // The user may have closed, or started a new write, in the call above. If not, the rest of a
    // long message or a pong may be due.
    if (user_ && !isWriting_) WriteNext();
  }

  void Broken(std::exception_ptr reason) override {
    const auto self = shared_from_this();
    isUpgraded_ = false;  // nobody is left to say goodbye to
    Fail(std::move(reason));
  }

  void Fail(std::exception_ptr reason) {
    // Cleared first, so that `Broken` comes at most once and nothing follows it.
    if (Transport::User* const user = std::exchange(user_, nullptr)) user->Broken(std::move(reason));
  }

  // What follows the head of the server's answer; nothing while that isn't complete.
  ByteSpan TakeAnswer(ByteSpan bytes) {
    answer_.append(ToText(bytes));
    const auto end = HttpParser::isCompleteMessage(ToBytes(answer_));
    // Holds for a complete head as well as for one that keeps growing without an end.
    if (end.value_or(answer_.size()) > kLongestAnswer) {
      throw Rpc::MemoryLimitException("The answer to the WebSocket handshake is too long.");
    }
    if (!end) return {};
    // What lies behind the head came with the latest bytes. If 100 were there, 60 more came and
    // the head ends at 150, the last 10 are frames already.
    const ByteSpan rest = bytes.last(answer_.size() - *end);
    headers_ = WebSocket::CheckAnswer(std::string_view(answer_).substr(0, *end), key_, shared_->settings.webSocket);
    answer_ = {};
    // Set before `Opened`, as the user may write or close from within it.
    isUpgraded_ = true;
    if (shared_->Traces(&TraceLevels::network, 1)) {
      shared_->settings.trace("Network", fmt::format("ws connection HTTP upgrade request accepted\n{}", ToString()));
    }
    user_->Opened();
    return rest;
  }

  void Take(const WebSocket::Reader::Piece& piece) {
    switch (piece.opcode) {
      case Opcode::Ping:  // only the last one needs an answer
        ping_.emplace(piece.payload.begin(), piece.payload.end());
        // If something is being written, the pong waits for WriteNext, and a later ping replaces
        // it.
        if (!isWriting_) WriteNext();
        return;
      case Opcode::Pong:
        return;
      case Opcode::Close:
        // To the user, a close frame from the server is a lost connection, whatever status it
        // carries.
        return Fail(std::make_exception_ptr(Rpc::ConnectionLostException()));
      default:
        return user_->Received(piece.payload);
    }
  }

  // Appends to `output_`, so nothing may be being written.
  void AddControl(Opcode opcode, ByteSpan payload) {
    const WebSocket::Mask mask = WebSocket::AddHeader(output_, opcode, payload.size());
    WebSocket::AddMasked(output_, payload, mask, 0);
  }

  // As much of the messages as fits. A pong finds its place between two of them.
  void WriteNext() {
    // A message of 40000 bytes, with a header of 8, goes out in three writes of 16376, 16384 and
    // 7240 payload bytes; `masked_` remembers the place between them. Short messages share one
    // write.
    output_.clear();
    while (output_.size() + WebSocket::longestHeader + WebSocket::longestControl < kWrittenAtOnce) {
      // A frame can't be put inside another one's payload, so a pong has to wait until the current
      // message is masked to its end.
      if (masked_ == 0 && ping_) AddControl(Opcode::Pong, *std::exchange(ping_, {}));
      if (next_ == messages_.size()) break;
      const ByteSpan message = messages_[next_];
      if (masked_ == 0) mask_ = WebSocket::AddHeader(output_, Opcode::Binary, message.size());
      const ByteSpan part =
          message.subspan(masked_, std::min(message.size() - masked_, kWrittenAtOnce - output_.size()));
      WebSocket::AddMasked(output_, part, mask_, masked_);
      masked_ += part.size();
      if (masked_ < message.size()) break;
      masked_ = 0;
      ++next_;
    }
    // With nothing to send, `isWriting_` stays false, and the next `Write` or ping starts afresh.
    if (!output_.empty()) WriteOutput();
  }

  void WriteOutput() {
    isWriting_ = true;
    // The list is gone when this returns, but `output_` must stay untouched until `Written`.
    const ByteSpan parts[] = {output_};
    below_->Write(parts);
  }

  const std::shared_ptr<const ConnectionShared> shared_;
  const std::shared_ptr<Transport> below_;
  const std::string key_;
  Transport::User* user_ = nullptr;  // none once it needn't be told anything more

  std::string answer_;  // until it is complete
  std::map<std::string, std::string> headers_;
  bool isUpgraded_ = false;
  WebSocket::Reader frames_;

  std::vector<ByteSpan> messages_;  // being written
  std::size_t next_ = 0;            // of these
  std::size_t masked_ = 0;          // bytes of that one
  WebSocket::Mask mask_{};
  std::optional<std::vector<std::uint8_t>> ping_;
  std::vector<std::uint8_t> output_;
  // Also for the request, pongs and the goodbye. While it is set, the transport below reads from
  // `output_`.
  bool isWriting_ = false;
  std::optional<std::uint16_t> closeStatus_;  // once the connection closes in good order
};

}  // namespace

std::shared_ptr<Transport> MakeWebSocketTransport(std::shared_ptr<const ConnectionShared> shared,
                                                  const Endpoint& endpoint, std::shared_ptr<Transport> below) {
  return std::make_shared<WebSocketTransport>(std::move(shared), endpoint, std::move(below));
}

}  // namespace RpcInternal
