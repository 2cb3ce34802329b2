#include "rpc/encoding/BasicStream.h"
#include "tests/protocol/Filler.h"

#include <gtest/gtest.h>

using RpcInternal::BasicStream;

static std::vector<std::uint8_t> Written(const Rpc::Object& object, Rpc::EncodingVersion encoding,
                                         Rpc::FormatType format) {
  BasicStream stream(Context());
  stream.startWriteEncaps(encoding, format);
  stream.writeObject(&object);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  return {stream.Bytes().begin(), stream.Bytes().end()};
}

TEST(Classes, EachComesBackAsItWasWritten) {
  const std::pair<Rpc::EncodingVersion, Rpc::FormatType> forms[] = {
      {Rpc::Util::Encoding_1_1, Rpc::FormatType::CompactFormat},
      {Rpc::Util::Encoding_1_1, Rpc::FormatType::SlicedFormat},
      {Rpc::Util::Encoding_1_0, Rpc::FormatType::DefaultFormat}};
  for (const Rpc::ObjectClass* info : ProtocolClasses()) {
    const auto object = info->create();
    Filler().Fill(info->type, object.get(), 2);
    for (const auto& [encoding, format] : forms) {
      std::vector<std::uint8_t> bytes = Written(*object, encoding, format);
      BasicStream stream(Context(), encoding, bytes);
      std::shared_ptr<Rpc::Object> read;
      stream.startReadEncaps();
      stream.readObject(read);
      stream.readPendingObjects();
      stream.endReadEncaps();
      ASSERT_EQ(read->rpc_id(), info->typeId);
      EXPECT_EQ(Written(*read, encoding, format), bytes) << info->typeId;
    }
  }
}
