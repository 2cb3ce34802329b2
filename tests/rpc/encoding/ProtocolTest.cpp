/*
 * Checks the 14-byte frame header and the compression of what follows it. Headers are written as
 * hexadecimal text, turned into bytes and handed to checkHeader or checkValidation, and Raised
 * turns the outcome into a text to compare. Two of the compression tests start from the same
 * 300-byte frame, compress it, patch its fields and unpack it again.
 */
#include "rpc/encoding/Protocol.h"

#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/encoding/Wire.h"

namespace Protocol = RpcInternal::Protocol;
using Test::Bytes;
using Test::Hex;
using Test::Raised;
using Test::WireStream;

// Faults are looked for in the order magic, protocol, encoding, size, and the first one found is
// raised. The row with magic FE FF FE FE also has protocol 2.0, encoding 2.0 and size 13, yet only
// its magic is reported. Size FF FF FF FF is -1 as a signed number, so it counts as too small and
// not as over the limit of 4096, which itself is still allowed.
TEST(Protocol, HeadersAreCheckedInOrder) {
  const struct {
    std::string_view header;
    std::string_view raised;
  } rows[] = {
      {"FE FF FE FF 01 00 01 00 02 01 0E 00 00 00", "nothing"},
      {"FE FF FE FF 01 00 01 00 02 01 00 10 00 00", "nothing"},
      {"FE FF FE FF 01 00 01 00 02 01 0E 00 00", "Rpc::IllegalMessageSizeException"},
      {"FE FF FE FE 02 00 02 00 02 01 0D 00 00 00",
       "Rpc::BadMagicException reason = \"The peer doesn't speak this protocol.\" badMagic[0] = 254 badMagic[1] = 255 "
       "badMagic[2] = 254 badMagic[3] = 254"},
      {"FE FF FE FF 01 01 01 01 02 01 0D 00 00 00",
       "Rpc::UnsupportedProtocolException reason = \"\" bad.major = 1 bad.minor = 1 supported.major = 1 "
       "supported.minor = 0"},
      {"FE FF FE FF 01 00 01 01 02 01 0D 00 00 00",
       "Rpc::UnsupportedEncodingException reason = \"\" bad.major = 1 bad.minor = 1 supported.major = 1 "
       "supported.minor = 0"},
      {"FE FF FE FF 01 00 01 00 02 01 0D 00 00 00", "Rpc::IllegalMessageSizeException"},
      {"FE FF FE FF 01 00 01 00 02 01 FF FF FF FF", "Rpc::IllegalMessageSizeException"},
      {"FE FF FE FF 01 00 01 00 02 01 01 10 00 00",
       "Rpc::MemoryLimitException reason = \"requested 4097 bytes, maximum allowed is 4096 bytes (see "
       "Rpc.MessageSizeMax)\""},
  };
  for (const auto& [header, raised] : rows) {
    const std::string text = Raised([&] { Protocol::checkHeader(Bytes(header), 4096); });
    // Only the start is compared, so a row may give just the class name and leave out the members.
    EXPECT_EQ(text.substr(0, raised.size()), raised) << header;
  }
  const auto header = Protocol::checkHeader(Bytes("FE FF FE FF 01 00 01 00 04 02 2C 01 00 00"), 4096);
  EXPECT_EQ(header.type, Protocol::MessageType::CloseConnection);
  EXPECT_EQ(header.compression, Protocol::Compression::Compressed);
  EXPECT_EQ(header.size, 300);
}

// The type is checked before the size: type 02 with size 13 raises
// ConnectionNotValidatedException. The size must be exactly 14, while the compression byte isn't
// looked at, as 07 passes.
TEST(Protocol, FirstFrameMustValidateTheConnection) {
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"FE FF FE FF 01 00 01 00 03 00 0E 00 00 00", "nothing"},
      {"FE FF FE FF 01 00 01 00 03 07 0E 00 00 00", "nothing"},
      {"FE FF FE FF 01 00 01 00 02 00 0D 00 00 00", "Rpc::ConnectionNotValidatedException"},
      {"FE FF FE FF 01 00 01 00 03 00 0F 00 00 00", "Rpc::IllegalMessageSizeException"},
      {"00 00 00 00 01 00 01 00 03 00 0E 00 00 00", "Rpc::BadMagicException"},
  };
  for (const auto& [header, raised] : rows) {
    const std::string text = Raised([&] { Protocol::checkValidation(Bytes(header)); });
    EXPECT_EQ(text.substr(0, raised.size()), raised) << header;
  }
}

TEST(Protocol, CompatibleVersionIsTheNewestThatBothKnow) {
  const std::pair<Rpc::EncodingVersion, Rpc::EncodingVersion> rows[] = {
      {{1, 0}, {1, 0}}, {{1, 1}, {1, 1}}, {{1, 3}, {1, 1}}, {{2, 0}, {2, 0}}};
  for (const auto& [theirs, common] : rows) EXPECT_EQ(Protocol::getCompatibleEncoding(theirs), common);
  EXPECT_EQ(Protocol::getCompatibleProtocol({1, 4}), (Rpc::ProtocolVersion{1, 0}));
}

// A frame of 300 bytes whose body is all the same byte.
static WireStream Frame() {
  WireStream frame;
  frame.writeBlob(Protocol::replyHdr);
  frame.writeBlob(std::vector<std::uint8_t>(286, 7));
  return frame;
}

TEST(Compression, FrameComesBackWithTheHeaderThatItTravelledWith) {
  const auto frame = Frame();
  auto compressed = frame.compress(Protocol::headerSize, 1);
  ASSERT_TRUE(compressed);
  // After these two changes the header tells of the compressed frame, while the size before
  // compression, 300 or 2C 01 00 00, stands in the four bytes behind it, ahead of the bzip2 data.
  compressed->rewriteByte(2, Protocol::compressionOffset);
  compressed->rewriteInt(compressed->size(), Protocol::sizeOffset);
  EXPECT_EQ(Hex(compressed->Bytes().subspan(14, 7)), Hex("2C 01 00 00 'BZh'"));

  auto message = compressed->uncompress(Protocol::headerSize, 300);
  // The header comes back unchanged, so its size field still gives the compressed size and not
  // 300.
  EXPECT_EQ(Hex(message.Bytes().first(14)), Hex(compressed->Bytes().first(14)));
  EXPECT_EQ(Hex(message.Bytes().subspan(14)), Hex(frame.Bytes().subspan(14)));
  EXPECT_EQ(message.pos(), 14);
  message.skip(286);
  EXPECT_THROW(message.readByte(), Rpc::UnmarshalOutOfBoundsException);
}

TEST(Compression, FrameThatWouldGrowStaysAsItIs) {
  WireStream frame;
  frame.writeBlob(Protocol::replyHdr);
  frame.writeBlob(Bytes("01 02 03 04 05 06 07 08 09 0A"));
  EXPECT_FALSE(frame.compress(Protocol::headerSize, 9));
}

TEST(Compression, DamagedFramesAreRefused) {
  const struct {
    std::int32_t total;
    std::int32_t length;  // of the frame, with a whole one of some 60 bytes
    std::string_view raised;
  } rows[] = {
      {299, 1000, "Rpc::CompressionException"},
      {301, 1000, "Rpc::CompressionException"},
      {300, 40, "Rpc::CompressionException"},
      {300, 18, "Rpc::CompressionException"},
      {300, 17, "Rpc::UnmarshalOutOfBoundsException"},
      {14, 1000, "Rpc::IllegalMessageSizeException reason = \"compressed size <= header size\""},
      {-1, 1000, "Rpc::IllegalMessageSizeException reason = \"compressed size <= header size\""},
      {4097, 1000, "Rpc::MemoryLimitException"},
  };
  for (const auto& [total, length, raised] : rows) {
    auto frame = Frame().compress(Protocol::headerSize, 1);
    // The size is written before the frame is cut, because a frame of 17 bytes no longer holds all
    // four bytes at 14 to 17. With 18 bytes the size is whole but no bzip2 data follows, hence the
    // other exception. A length of 1000 leaves the frame as it is.
    frame->rewriteInt(total, Protocol::headerSize);
    frame->resize(std::min(length, frame->size()), true);
    const std::string text = Raised([&] { frame->uncompress(Protocol::headerSize, 4096); });
    EXPECT_EQ(text.substr(0, raised.size()), raised) << total << " " << length;
  }
}
