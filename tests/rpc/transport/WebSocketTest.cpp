/*
 * Tests the client's two WebSocket duties, taking frames apart and judging the server's answer to
 * the handshake. Frames are written as bytes and fed to one Reader in parts of different sizes,
 * and the outcome must not depend on how they were cut. Handshake answers go to CheckAnswer, with
 * the failure expected for each. No socket is involved.
 */
#include "rpc/transport/WebSocket.h"

#include "base/Encoding.h"
#include "tests/rpc/encoding/Wire.h"

using namespace RpcInternal::WebSocket;
using namespace Test;

namespace {

// What the frames hold, with the failure last. They arrive in parts of that size.
std::string ReadAll(const std::vector<std::uint8_t>& bytes, std::size_t partSize) {
  Reader reader;
  std::string data, result;
  const std::string failure = Raised([&] {
    for (std::size_t at = 0; at < bytes.size(); at += partSize) {
      ByteSpan part = ByteSpan(bytes).subspan(at, std::min(partSize, bytes.size() - at));
      // Next moves `part` forward past what it has used and returns nothing once it needs more. A
      // frame that is cut off continues with the following part, as the Reader keeps its state.
      while (const auto piece = reader.Next(part)) {
        // Data may come in more or fewer pieces depending on the cut, so it is joined and placed
        // behind the control frames. That makes the result the same for all sizes. Continuation
        // frames are reported as Binary too.
        if (piece->opcode == Opcode::Binary) {
          data += ToText(piece->payload);
        } else {
          result += fmt::format("{}({}) ", static_cast<int>(piece->opcode), ToText(piece->payload));
        }
      }
    }
  });
  return result + data + failure;
}

}  // namespace

// In the first byte 80 marks the last frame of a message and the low half is the opcode: 2 data, 0
// continuation, 8 close, 9 ping, A pong. A length of 7E is followed by two bytes with the real
// one, 7F by eight. So `82 7E 00 03` announces 3 bytes of data. In the masking row the 80 of the
// second byte says that the frame is masked, which a server's must not be.
TEST(WebSocketTest, FramesHoweverTheyArrive) {
  const struct {
    std::string_view bytes, expected;
  } cases[] = {
      {"82 02 'ab'  82 01 'c'", "abc"},
      {"02 02 'ab'  89 02 'hi'  00 01 'c'  80 01 'd'  8A 00", "9(hi) 10() abcd"},
      {"82 7E 00 03 'abc'  82 7F 00 00 00 00 00 00 00 01 'd'  88 02 '42'", "8(42) abcd"},
      {"82 01 'a'  80 01 'b'", "invalid continuation frame, previous frame FIN set"},
      {"02 01 'a'  82 01 'b'", "invalid data frame, no FIN on previous frame"},
      {"82 81 00 00 00 00 'a'", "invalid masking"},
      {"82 00", "payload length is 0"},
      {"82 7F 00 00 00 00 80 00 00 00", "invalid WebSocket payload length: 2147483648"},
      {"82 7F FF FF FF FF FF FF FF FF", "invalid WebSocket payload length: -1"},
      {"89 7E 00 7E", "invalid control frame, payload length is 126"},
      {"89 7F 00 00 00 00 7F FF FF FF", "invalid control frame, payload length is 2147483647"},
      {"81 01 'a'", "text frames not supported"},
      {"83 01 'a'", "unsupported opcode: 3"},
  };
  for (const auto& [bytes, expected] : cases) {
    // Single bytes split even the headers and lengths, 3 cuts at shifting places, and 1000
    // delivers everything at once.
    for (const std::size_t partSize : {1, 3, 1000}) {
      const std::string result = ReadAll(Bytes(bytes), partSize);
      // Searched for instead of compared, because data read before a failure stands in front of
      // it: the fourth row gives "a" and then the message.
      EXPECT_NE(result.find(expected), result.npos) << bytes << " in parts of " << partSize << ": " << result;
    }
  }
}

TEST(WebSocketTest, AnswersToTheHandshake) {
  const std::string key = "dGhlIHNhbXBsZSBub25jZQ==";
  // The key, the standard's GUID and the result are the example of RFC 6455.
  const Names names{"a.b", "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"};
  const std::string accept = "Sec-WebSocket-Accept: s3pPLMBiTxaQ9kYGzzhZRbK+xOo=\r\n";
  // The two Connection headers differ in case and combine into a list, in which Upgrade must be
  // found behind keep-alive.
  const std::string upgrade = "Upgrade: WebSocket\r\nconnection: keep-alive\r\nConnection: Upgrade\r\n";
  // The second row is as loose as an answer may be: an empty line in front, bare line feeds, a
  // value continued on the next line and a protocol in capitals. Rows that fail early leave out
  // the later headers, so they also rely on the order of the checks.
  const struct {
    std::string head, failure;
  } cases[] = {
      {"HTTP/1.1 101 Switching Protocols\r\n" + upgrade + accept, "nothing"},
      {"\r\nHTTP/1.1 101\nUpgrade:\n websocket\nConnection: Upgrade\nSec-WebSocket-Protocol: A.B\n" + accept,
       "nothing"},
      {"HTTP/1.1 200 OK\r\n", "unexpected status value 200:\\nOK"},
      {"HTTP/1.0 101\r\n", "unsupported HTTP version"},
      {"HTTP/1.1 101\r\n" + accept, "missing value for Upgrade field"},
      {"HTTP/1.1 101\r\nUpgrade: websocket\r\nConnection: close\r\n", "invalid value `close' for Connection field"},
      {"HTTP/1.1 101\r\n" + upgrade, "missing value for Sec-WebSocket-Accept"},
      {"HTTP/1.1 101\r\n" + upgrade + "Sec-WebSocket-Accept: x\r\n", "invalid value `x' for Sec-WebSocket-Accept"},
      {"HTTP/1.1 101\r\n" + upgrade + "Sec-WebSocket-Protocol: a.b, c\r\n",
       "invalid value `a.b, c' for WebSocket protocol"},
      {"SSH-2.0\r\n", "malformed request"},
      {"HTTP/x\r\n", "malformed version"},
      {"HTTP/1.1 99999999999\r\n", "malformed response status"},
      {"HTTP/1.1 101 a\rb\r\n", "malformed status line"},
      {"HTTP/1.1 101\r\n more\r\n", "malformed header"},
      {"HTTP/1.1 101\r\nUpgrade\r\n", "malformed header"},
      {"HTTP/1.1 101\r\n: a\r\n", "malformed header"},
  };
  for (const auto& [head, failure] : cases) {
    // Adds the empty line that ends a head, which the rows leave out.
    const std::string raised = Raised([&] { CheckAnswer(head + "\r\n", key, names); });
    // For an accepted answer, Raised is expected to say "nothing".
    EXPECT_NE(raised.find(failure), raised.npos) << head << raised;
  }
}
