/*
 * Fills an instance of each protocol class, writes it, reads it back and writes it again, in three
 * forms of encoding. A second test checks the names that an instance answers to.
 */
#include "protocol/Metrics.h"
#include "tests/protocol/Messages.h"

#include <gtest/gtest.h>

TEST(Classes, EachComesBackAsItWasWritten) {
  const std::pair<Rpc::EncodingVersion, Rpc::FormatType> forms[] = {
      {Rpc::Util::Encoding_1_1, Rpc::FormatType::CompactFormat},
      {Rpc::Util::Encoding_1_1, Rpc::FormatType::SlicedFormat},
      {Rpc::Util::Encoding_1_0, Rpc::FormatType::DefaultFormat}};
  for (const Rpc::ObjectClass* info : ProtocolClasses()) {
    const auto object = info->create();
    Filler().Fill(info->type, object.get(), 2);
    for (const auto& [encoding, format] : forms) {
      const std::vector<std::uint8_t> bytes = Written(*object, encoding, format);
      const auto read = Read(bytes, encoding);
      ASSERT_EQ(read->rpc_id(), info->typeId);
      // Bytes are compared, not members: a member lost in reading would change the second writing,
      // while one left out of both directions would go unnoticed.
      EXPECT_EQ(Written(*read, encoding, format), bytes) << info->typeId;
    }
  }
}

TEST(Classes, AnInstanceIsWhatItsClassBuildsOn) {
  const RpcMX::ThreadMetrics metrics;
  for (const char* id : {"::RpcMX::ThreadMetrics", "::RpcMX::Metrics", "::Rpc::Object"}) {
    EXPECT_TRUE(metrics.rpc_isA(id)) << id;
  }
  EXPECT_FALSE(metrics.rpc_isA("::RpcMX::DispatchMetrics"));
}
