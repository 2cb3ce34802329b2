/*
 * Writes records of a class to a stream and reads them back, in both encodings, including an
 * absent one and a stream that ends too early.
 */
#include "rpc/invocation/StoredObjects.h"

#include "protocol/Metrics.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/invocation/Client.h"

using namespace Test;

// Also one whose class has bases.
TEST(StoredObjects, ComeBack) {
  for (const std::string_view encoding : {"1.0", "1.1"}) {
    Client client({{"Rpc.Default.EncodingVersion", encoding}});
    RpcMX::RemoteMetrics record;
    record.id = "a";
    record.replySize = 7;
    Rpc::OutputStreamI out(client.communicator);
    out.writeObject(&record);
    out.writeObject(nullptr);
    // Closes the list of records. In 1.0 the stream holds only references until this call, and the
    // records themselves follow here.
    out.writePendingObjects();
    const std::vector<std::uint8_t> bytes = out.finished();

    std::shared_ptr<RpcMX::Metrics> read, none;
    Rpc::InputStreamI in(client.communicator, bytes);
    in.readObject(read);
    in.readObject(none);
    in.readPendingObjects();
    // The record was read through a pointer to its base, so the cast shows that its own class was
    // restored.
    const auto remote = std::dynamic_pointer_cast<RpcMX::RemoteMetrics>(read);
    ASSERT_TRUE(remote);
    EXPECT_EQ(remote->id, "a");
    EXPECT_EQ(remote->replySize, 7);
    EXPECT_FALSE(none);

    Rpc::InputStreamI cut(client.communicator, {bytes.begin(), bytes.begin() + 9});
    // Depending on the encoding, the missing bytes are noticed by the first call or only by the
    // second, so both stand in one check.
    EXPECT_THROW(cut.readObject(read); cut.readPendingObjects(), Rpc::MarshalException);
  }
}
