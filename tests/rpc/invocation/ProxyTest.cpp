#include "rpc/encoding/Exceptions.h"
#include "rpc/invocation/TextForms.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;
using Rpc::ObjectPrx;

TEST(Proxy, Texts) {
  Client client({{"Rpc.Default.Timeout", "5000"}, {"Rpc.Default.Host", "play"}});
  // What it prints, or the message of the failure.
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"", ""},
      {" \"\" ", ""},
      {"game", "game -t -e 1.1"},
      {" chat/room -o -t -s -p 1.0", "chat/room -t -s -e 1.1"},
      {"'a room' -f \"x:y\" -D -e 1.0 -p 1.1", "\"a room\" -f \"x:y\" -D -p 1.1 -e 1.0"},
      {"game:tcp -h \"::1\" -p 1 -t 7 -z:default -p 2",
       "game -t -e 1.1:tcp -h \"::1\" -p 1 -t 7 -z:tcp -h play -p 2 -t 5000"},
      {"game -d:udp -p 1", "game -d -e 1.1:udp -h play -p 1"},
      {"game @ a:b@c", "game -t -e 1.1 @ \"a:b@c\""},
      {"  ", "no non-whitespace characters found in `  '"},
      {"'game", "mismatched quotes around identity in `'game'"},
      {":tcp", "no identity in `:tcp'"},
      {"\"\" -t", "invalid characters after identity in `\"\" -t'"},
      {"a/b/c", "unescaped backslash in identity `a/b/c'"},
      {"game tcp", "expected a proxy option but found `tcp' in `game tcp'"},
      {"game -x", "unknown option `-x' in `game -x'"},
      {"game -t now", "unexpected argument `now' provided for -t option in `game -t now'"},
      {"game -f -t", "no argument provided for -f option in `game -f -t'"},
      {"game -f \"\\400\"", "invalid facet in `game -f \"\\400\"': octal value \\400 (256) is out of range"},
      {"game -e", "no argument provided for -e option `game -e'"},
      {"game -e 2", "invalid encoding version `2' in `game -e 2':\\nmalformed version value `2'"},
      {"game:quic -p 1", "invalid endpoint `quic -p 1' in `game:quic -p 1'"},
      {"game @ ", "missing adapter id in `game @ '"},
      {"game @ a b", "invalid trailing characters after `game @ a ' in `game @ a b'"},
      {"game @ ''", "empty adapter id in `game @ '''"},
  };
  for (const auto& [text, expected] : rows) {
    std::string printed;
    const std::string raised = Raised([&] { printed = client.communicator.stringToProxy(text).ToString(); });
    EXPECT_TRUE(raised == "nothing" ? printed == expected : raised.find(expected) != raised.npos) << text << "\n"
                                                                                                  << printed << "\n"
                                                                                                  << raised;
    if (raised == "nothing") EXPECT_EQ(client.communicator.stringToProxy(printed).ToString(), expected);
  }
  EXPECT_EQ(client.log->Take(), std::vector<std::string>());
  // The texts of an endpoint that this client speaks after all. They aren't scrambled here.
  EXPECT_EQ(client.communicator.stringToProxy("game:opaque -t 1 -e 1.0 -v AWEHAAAACQAAAAA=").ToString(),
            "game -t -e 1.1:tcp -h a -p 7 -t 9");
  EXPECT_EQ(client.communicator.stringToProxy("game:ssl -p 1:tcp -p 2").rpc_getEndpoints().size(), 1u);
  EXPECT_EQ(client.log->Take(), std::vector<std::string>{"warning: Proxy contains unknown endpoints: `ssl -p 1'"});
}

TEST(Proxy, IdentitiesKeepTheirSlashes) {
  const std::tuple<std::string_view, std::string_view, std::string_view> rows[] = {
      {"a/b", "a", "b"}, {"a\\/b", "", "a/b"}, {"c\\/d/n", "c/d", "n"}, {"a/", "a", ""}, {"/b", "", "b"}};
  for (const auto& [text, category, name] : rows) {
    const Rpc::Identity identity = Rpc::Util::stringToIdentity(text);
    EXPECT_EQ(identity, (Rpc::Identity{std::string(name), std::string(category)})) << text;
    EXPECT_EQ(Rpc::Util::stringToIdentity(Rpc::Util::identityToString(identity)), identity);
  }
}

TEST(Proxy, InMessages) {
  Client client;
  const auto opaque = "game -o -s -e 1.0:tcp -h a -p 1 -t 2:opaque -t 9 -e 1.1 -v YWJj";
  for (const char* text : {"", "game -f x -t -e 1.1", "game -t -e 1.1 @ id", opaque}) {
    for (const auto encoding : {Rpc::Util::Encoding_1_0, Rpc::Util::Encoding_1_1}) {
      WireStream stream(encoding);
      Rpc::Communicator::proxyToStream(client.communicator.stringToProxy(text), stream);
      const std::string bytes = Hex(stream.Bytes());
      WireStream reader(bytes, encoding);
      const ObjectPrx read = client.communicator.streamToProxy(reader);
      // The older encoding has no room for the proxy's own.
      const auto expected = client.communicator.stringToProxy(text);
      EXPECT_EQ(read,
                !expected || encoding == Rpc::Util::Encoding_1_1 ? expected : expected.rpc_encodingVersion(encoding));
      EXPECT_EQ(reader.pos(), reader.size());
    }
  }
  for (const char* bytes : {"01 'g' 00 02 01 'a' 01 'b' 00 00", "01 'g' 00 00 05 00"}) {
    WireStream stream(bytes);
    EXPECT_THROW(client.communicator.streamToProxy(stream), Rpc::ProxyUnmarshalException) << bytes;
  }
}

TEST(Proxy, ChangesGiveAnotherOne) {
  Client client;
  const ObjectPrx proxy = client.communicator.stringToProxy("game -o:tcp -h a -p 1");
  const ObjectPrx changed =
      proxy.rpc_twoway().rpc_facet("f").rpc_timeout(9).rpc_encodingVersion({1, 0}).rpc_invocationTimeout(-2);
  EXPECT_EQ(changed.ToString(), "game -f f -t -e 1.0:tcp -h a -p 1 -t 9");
  EXPECT_EQ(changed.rpc_getInvocationTimeout(), -2);
  EXPECT_EQ(proxy.ToString(), "game -o -e 1.1:tcp -h a -p 1 -t 60000");
  EXPECT_NE(proxy.rpc_connectionId("own"), proxy);
  EXPECT_EQ(&proxy.rpc_timeout(60'000).reference(), &proxy.reference());  // nothing changed
  EXPECT_EQ(Raised([&] { proxy.rpc_timeout(0); }), "invalid value passed to rpc_timeout: 0");
  EXPECT_EQ(Raised([&] { proxy.rpc_invocationTimeout(-3); }), "invalid value passed to rpc_invocationTimeout: -3");
  EXPECT_THROW(ObjectPrx().rpc_getIdentity(), std::logic_error);
}
