/*
 * Checks that a log message survives being written and read, and that request descriptions compare
 * by content, their context included.
 */
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Current.h"
#include "rpc/encoding/LogMessage.h"

#include <gtest/gtest.h>

TEST(Values, LogMessagesTravel) {
  const RpcInternal::ClassRegistry classes({});
  RpcInternal::StreamContext context(classes);
  RpcInternal::BasicStream stream(context);
  stream.Write(Rpc::LogMessage());
  EXPECT_EQ(stream.size(), 11);

  const Rpc::LogMessage message{Rpc::LogMessageType::ErrorMessage, 5, "Network", "lost"};
  stream.Write(message);
  // Goes back to byte 11, just behind the default message, so that the second message is the one
  // read.
  stream.pos(11);
  EXPECT_EQ(stream.Read<Rpc::LogMessage>(), message);
}

TEST(Values, DescriptionsOfRequestsAreEqualByContent) {
  Rpc::Current request;
  request.id.name = "room";
  request.ctx = {{"a", "1"}, {"b", "2"}};
  Rpc::Current other = request;
  EXPECT_EQ(other, request);
  other.ctx["b"] = "3";
  EXPECT_NE(other, request);
}
