/*
 * Checks that endpoints survive a round trip through both of their forms, the text and the bytes
 * on the wire. Each test walks a table and reports a failing row by its input, so a new case needs
 * only a new row. The texts go through Parse and ToString, the bytes through Read, ToString and
 * Write. Broken input must be refused with an exception, and for texts the message is compared as
 * well.
 */
#include "rpc/transport/Endpoint.h"

#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/encoding/Wire.h"

using RpcInternal::Endpoint;
using namespace Test;

// What is read from a text, as it is written again, or the refusal.
TEST(EndpointTest, Texts) {
  // The writer has an order of its own, whatever the order of the input: `ws -r /a:b -z -h a`
  // comes back with -h first and -r last. Defaults are written out too, such as port 0 or resource
  // `/`, and quotes stay only around values like `::1` or `/a:b`, which contain a colon. A value
  // that begins with a dash is taken for the next option, which is why `--ttl -1` counts as having
  // no argument.
  const struct {
    std::string_view text, expected;
  } cases[] = {
      {"tcp -h \"game.example\" -p 35900 -t infinite", "tcp -h game.example -p 35900 -t infinite"},
      {"default -z -p 65535 -h ::1 -t 1", "tcp -h \"::1\" -p 65535 -t 1 -z"},
      {"tcp -h a --sourceAddress 10.0.0.1", "tcp -h a -p 0 --sourceAddress 10.0.0.1 -t 60000"},
      {"ws -h a -p 80", "ws -h a -p 80 -t 60000 -r /"},
      {"ws -r /a:b -z -h a", "ws -h a -p 0 -t 60000 -z -r \"/a:b\""},
      {"ws -h a -r", "no argument provided for -r option in endpoint `ws  -h a -r'"},
      {"ws -h a -r \"/ HTTP/1.1\"", "invalid resource in endpoint `ws  -h a -r \"/ HTTP/1.1\"'"},
      {"tcp -h a -r /", "unrecognized argument `-r' in endpoint `tcp -h a -r /'"},
      {"udp -h 239.0.0.1 -p 1 -z -c --ttl 2 --interface 10.0.0.1 -v 1.0 -t 5", "unrecognized argument `-t'"},
      {"udp -h 239.0.0.1 -p 1 -z -c --ttl 2 --interface 10.0.0.1 -v 1.0",
       "udp -h 239.0.0.1 -p 1 --interface 10.0.0.1 --ttl 2 -c -z"},
      {"udp -h a --ttl -1", "no argument provided for --ttl option in endpoint `udp  -h a --ttl -1'"},
      {"opaque -v AQID -t 9", "opaque -t 9 -e 1.0 -v AQID"},
      {"opaque -t 1 -e 1.1 -v AQID", "opaque -t 1 -e 1.1 -v AQID"},
      {"", "value has no non-whitespace characters"},
      {"tcp -h \"a", "mismatched quote"},
      {"quic -h a", "unknown"},
      {"tcp -h a more -p 1", "unrecognized argument `more' in endpoint `tcp -h a more -p 1'"},
      {"tcp -h -p 1", "no argument provided for -h option in endpoint `tcp  -h -p 1'"},
      {"tcp -h \"a -z\" -p 1", "invalid host in endpoint `tcp  -h \"a -z\" -p 1'"},
      {"tcp -h *", "`-h *' not valid for proxy endpoint `tcp -h * -p 0 -t 60000'"},
      {"tcp -p x", "invalid port value `x' in endpoint `tcp  -p x'"},
      {"tcp -p 99999999999", "invalid port value `99999999999' in endpoint `tcp  -p 99999999999'"},
      {"tcp -p 65536", "port value `65536' out of range in endpoint `tcp  -p 65536'"},
      {"tcp -t 0", "invalid timeout value `0' in endpoint `tcp  -t 0'"},
      {"tcp -z 1", "unexpected argument `1' provided for -z option in `tcp  -z 1'"},
      {"tcp --sourceAddress home",
       "invalid IP address provided for --sourceAddress option in endpoint "
       "`tcp  --sourceAddress home'"},
      {"opaque -v AQID", "no -t option in endpoint opaque -t 0 -e 1.0 -v AQID"},
      {"opaque -t 9 -v A!", "invalid base64 character `!' (ordinal 33) in endpoint `opaque  -t 9 -v A!'"},
      {"opaque -t 9 -t 9", "multiple -t options in endpoint `opaque  -t 9 -t 9'"},
      {"opaque -t 9 -e 1", "invalid encoding version `1' in endpoint `opaque  -t 9 -e 1'"},
  };
  for (const auto& [text, expected] : cases) {
    std::string result;
    const std::string raised = Raised([&] {
      // This default shows up as `-t 60000` in the tcp and ws rows that name no timeout. The udp
      // and opaque rows never show it.
      const auto endpoint = Endpoint::Parse(text, {.timeout = 60'000});
      // An unknown transport such as `quic` raises nothing. Parse returns an empty value, which
      // the table expects as "unknown".
      result = endpoint ? endpoint->ToString() : "unknown";
    });
    // A text that was read must match in full, while a refusal need only contain the expected
    // words.
    EXPECT_TRUE(result == expected || raised.find(expected) != raised.npos) << text << ": " << result << raised;
  }
}

// A row holds the type in two bytes, then a size that counts itself, the encoding version and the
// body, with the low byte first. In the first row 12 00 00 00 is 18: 4 for the size, 2 for the
// version, 3 for the host, 4 each for port and timeout, 1 for compression. Its port 5D 0F is
// 0x0F5D, or 3933.
TEST(EndpointTest, WireForm) {
  const struct {
    std::string_view bytes, text;
  } cases[] = {
      {"01 00  12 00 00 00 01 01  02 'ab'  5D 0F 00 00  FF FF FF FF  01", "tcp -h ab -p 3933 -t infinite -z"},
      {"04 00  14 00 00 00 01 01  01 'a'  50 00 00 00  FF FF FF FF  00  02 '/x'", "ws -h a -p 80 -t infinite -r /x"},
      {"03 00  0D 00 00 00 01 01  01 'a'  50 00 00 00  01", "udp -h a -p 80 -z"},
      {"03 00  11 00 00 00 01 00  01 'a'  50 00 00 00  01 00 01 00  01", "udp -h a -p 80 -z"},
      {"07 00  08 00 00 00 01 00  05 06", "opaque -t 7 -e 1.0 -v BQY="},
  };
  for (const auto& [bytes, text] : cases) {
    WireStream stream(bytes);
    const Endpoint endpoint = Endpoint::Read(stream);
    EXPECT_EQ(endpoint.ToString(), text);
    // Byte 7 is the minor encoding version, behind type, size and major version. Writing must use
    // the same one, because udp carries four more bytes under 1.0 than under 1.1, as the two udp
    // rows show.
    WireStream written(Rpc::EncodingVersion{1, Bytes(bytes)[7]});
    endpoint.Write(written);
    EXPECT_EQ(Hex(written.Bytes()), Hex(bytes));
  }
  // Sizes and layout are right here, so that just the value can be the reason for the refusal: 00
  // 00 01 00 is port 65536, one too many, and the resource contains a line break.
  for (const char* const bad : {
           "01 00  11 00 00 00 01 01  01 'a'  00 00 01 00  FF FF FF FF  01",                // the port
           "04 00  15 00 00 00 01 01  01 'a'  50 00 00 00  FF FF FF FF  00  03 '/' 0D 0A",  // the resource
       }) {
    WireStream stream(bad);
    EXPECT_THROW(Endpoint::Read(stream), Rpc::MarshalException) << bad;
  }
}
