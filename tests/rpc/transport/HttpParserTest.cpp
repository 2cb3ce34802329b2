/*
 * Feeds whole message heads to HttpParser and checks the parts it finds, or the reason it gives
 * for refusing them.
 */
#include "rpc/transport/HttpParser.h"

#include "rpc/encoding/Exceptions.h"

#include <gtest/gtest.h>

TEST(HttpParser, ReadsRequestsToo) {
  // The empty line in front is skipped, and the header A comes twice on purpose.
  const RpcInternal::HttpParser request("\r\nGET /x HTTP/1.1\r\nHost: a\r\nA: 1\r\nA: 2\r\n\r\n");
  EXPECT_EQ(request.method() + request.uri(), "GET/x");
  EXPECT_EQ(request.version(), "1.1");
  EXPECT_EQ(request.getHeader("HOST", false), "a");
  // Names match in either case, and repeated headers are joined in order.
  EXPECT_EQ(request.getHeader("a", false), "1, 2");
  // Bare line feeds end lines too.
  EXPECT_EQ(RpcInternal::HttpParser("HEAD /x HTTP/1.0\n\n").method(), "HEAD");
  const std::pair<const char*, std::string_view> rows[] = {{"HX /x HTTP/1.1\r\n\r\n", "malformed request or response"},
                                                           {"GET /x\r\n\r\n", "malformed request"},
                                                           {"GET /x HTTP/1.1 \r\n\r\n", "malformed version"}};
  for (const auto& [head, reason] : rows) {
    try {
      RpcInternal::HttpParser{head};
      // Reached only if the constructor accepted the head.
      ADD_FAILURE() << head;
    } catch (const Rpc::ProtocolException& failure) {
      EXPECT_EQ(failure.reason, reason);
    }
  }
}
