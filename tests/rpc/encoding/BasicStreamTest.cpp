#include "rpc/encoding/Exceptions.h"
#include "tests/rpc/encoding/Wire.h"

using Rpc::Util::Encoding_1_0;
using Rpc::Util::Encoding_1_1;
using Test::Hex;
using Test::Raised;
using Test::WireStream;

TEST(Stream, SizesTakeOneByteBelow255) {
  const std::pair<std::int32_t, std::string_view> rows[] = {
      {0, "00"}, {254, "FE"}, {255, "FF FF 00 00 00"}, {70000, "FF 70 11 01 00"}};
  for (const auto& [size, bytes] : rows) {
    WireStream stream;
    stream.writeSize(size);
    EXPECT_EQ(Hex(stream.Bytes()), Hex(bytes));
    EXPECT_EQ(WireStream(bytes).readSize(), size);
  }
  EXPECT_EQ(WireStream("FF 05 00 00 00").readSize(), 5);
  for (const auto* bytes : {"", "FF 00 00 00", "FF FF FF FF FF"}) {
    EXPECT_THROW(WireStream(bytes).readSize(), Rpc::UnmarshalOutOfBoundsException) << bytes;
  }
}

struct Mixed {
  bool flag = true;
  std::int16_t small = -2;
  float third = 1.5f;
  List<std::int32_t> numbers{1, -1};
  List<std::int32_t> absent;
  Dictionary<std::int32_t, std::string> names{std::map<std::int32_t, std::string>{{7, "a"}}};
  static const Type type;
};
static constexpr Member mixedMembers[] = {MEMBER(Mixed, flag),    MEMBER(Mixed, small),  MEMBER(Mixed, third),
                                          MEMBER(Mixed, numbers), MEMBER(Mixed, absent), MEMBER(Mixed, names)};
constinit const Type Mixed::type = StructType<Mixed>(mixedMembers);

TEST(Stream, MembersFollowEachOther) {
  WireStream stream;
  stream.Write(Mixed());
  const std::string bytes = Hex("01 FE FF 00 00 C0 3F 02 01 00 00 00 FF FF FF FF 00 01 07 00 00 00 01 'a'");
  EXPECT_EQ(Hex(stream.Bytes()), bytes);
  const auto read = WireStream(bytes).Read<Mixed>();
  EXPECT_EQ(read.numbers[1], -1);
  EXPECT_EQ(*read.names.Find(7), "a");
  EXPECT_FALSE(WireStream("02").readBool());  // as peers see it
}

TEST(Stream, EnumerationsDependOnTheEncoding) {
  const struct {
    std::int32_t value, largest;
    std::string_view old, present;
  } rows[] = {
      {5, 10, "05", "05"},       {126, 126, "7E", "7E"},          {5, 127, "05 00", "05"},
      {200, 300, "C8 00", "C8"}, {5, 32767, "05 00 00 00", "05"}, {70000, 70000, "70 11 01 00", "FF 70 11 01 00"}};
  for (const auto& [value, largest, old, present] : rows) {
    for (const auto& [encoding, bytes] : {std::pair{Encoding_1_0, old}, std::pair{Encoding_1_1, present}}) {
      WireStream stream(encoding);
      stream.writeEnum(value, largest);
      EXPECT_EQ(Hex(stream.Bytes()), Hex(bytes)) << value;
      EXPECT_EQ(WireStream(bytes, encoding).readEnum(largest), value);
    }
  }
}

static RpcInternal::StreamContext Scrambling(int modulus, int addend) {
  RpcInternal::StreamContext context(Test::Context().classes);
  context.scrambling = {modulus, addend};
  return context;
}

TEST(Texts, EachByteIsCombinedWithItsDistanceFromTheEnd) {
  const struct {
    int modulus, addend;
    std::string_view text, bytes;
  } rows[] = {{251, 17, "abc", "03 75 71 71"},  // with 14 13 12
              {2, 250, "abc", "03 9A 98 98"},   // with FB FA FB
              {3, 255, "abc", "03 9E 63 63"},   // with FF 01 00
              {251, 17, "c", "01 71"},
              {251, 17, "값", "03 FE A3 80"},  // EA B0 92
              {251, 17, "", "00"}};
  for (const auto& [modulus, addend, text, bytes] : rows) {
    auto context = Scrambling(modulus, addend);
    RpcInternal::BasicStream stream(context);
    stream.writeString(text);
    EXPECT_EQ(Hex(stream.Bytes()), Hex(bytes)) << text;
    EXPECT_EQ(WireStream(bytes, Encoding_1_1, context).readString(), text);
  }
  WireStream plain;
  plain.writeString("abc");
  EXPECT_EQ(Hex(plain.Bytes()), Hex("03 'abc'"));
}

TEST(Texts, LongOnesRepeatTheValuesFromTheEnd) {
  auto context = Scrambling(251, 17);
  RpcInternal::BasicStream stream(context);
  stream.writeString(std::string(600, 'a'));
  EXPECT_EQ(Hex(stream.Bytes().first(5)), Hex("FF 58 02 00 00"));
  const ByteSpan body = stream.Bytes().subspan(5);
  const std::pair<std::size_t, int> rows[] = {{0, 98}, {97, 1}, {98, 0}, {99, 250}, {348, 1}, {349, 0}, {599, 1}};
  for (const auto& [index, distance] : rows)
    EXPECT_EQ(body[index], 'a' ^ static_cast<std::uint8_t>(distance + 17)) << index;
}

TEST(Texts, MalformedOnesAreRefused) {
  EXPECT_EQ(Raised([] { WireStream("02 C3 28").readString(); }),
            "Rpc::MarshalException reason = \"Invalid UTF8 string\"");
  WireStream stream("05 'abcd'");
  EXPECT_THROW(stream.readString(), Rpc::UnmarshalOutOfBoundsException);
  EXPECT_EQ(stream.pos(), 1);
  WireStream written;
  EXPECT_THROW(written.writeString("\xED\xA0\x80"), Rpc::MarshalException);
  EXPECT_TRUE(written.isEmpty());
}

TEST(Serializables, AllKindsComeBack) {
  using Stream = RpcInternal::BasicStream;
  const std::pair<Stream::Serializable, std::string_view> rows[] = {
      {std::monostate(), "00"},
      {DateTime(7), "01 01 07 00 00 00 00 00 00 00"},
      {TimeSpan(7), "01 02 07 00 00 00 00 00 00 00"},
      {Stream::Colour{1, 0, 0, 0}, "01 03 00 00 80 3F 00 00 00 00 00 00 00 00 00 00 00 00"},
      {Stream::Vector{0, 0, 1}, "01 04 00 00 00 00 00 00 00 00 00 00 80 3F"}};
  for (const auto& [value, bytes] : rows) {
    WireStream stream;
    stream.writeSerializable(value);
    EXPECT_EQ(Hex(stream.Bytes()), Hex(bytes));
    EXPECT_EQ(WireStream(bytes).readSerializable(), value);
  }
  EXPECT_EQ(WireStream("05 01 07 00 00 00 00 00 00 00").readSerializable(), Stream::Serializable(DateTime(7)));
  for (const std::string_view bytes : {"01 07", "01 04 00", "01", "01 02 00"}) {
    EXPECT_THROW(WireStream(bytes).readSerializable(), Rpc::MarshalException) << bytes;
  }
}

TEST(Times, AreTicksBehindTheirKind) {
  WireStream stream;
  stream.writeSerializable(DateTime());
  stream.writeSerializable(TimeSpan::Seconds(1));
  stream.writeSerializable(std::optional<DateTime>());
  EXPECT_EQ(Hex(stream.Bytes()), Hex("01 01 00 00 00 00 00 00 00 00  01 02 80 96 98 00 00 00 00 00  00"));
  EXPECT_FALSE(WireStream("00").readDateTime());
  EXPECT_EQ(WireStream("05 01 07 00 00 00 00 00 00 00").readDateTime(), DateTime(7));  // no byte count
  EXPECT_EQ(WireStream("01 01 FF 3F 37 F4 75 28 CA 2B").readDateTime(),
            DateTime(9999, 12, 31) + TimeSpan(863'999'999'999));
  const std::string_view damaged[] = {"01 07 00 00 00 00 00 00 00 00", "01 02 00 00 00 00 00 00 00 00",
                                      "01 01 00 00 00 00", "01 01 00 40 37 F4 75 28 CA 2B"};
  for (const auto bytes : damaged) {
    EXPECT_EQ(Raised([&] { WireStream(bytes).readDateTime(); }),
              "Rpc::MarshalException reason = \"cannot deserialize object:\"")
        << bytes;
  }
  EXPECT_THROW(WireStream("00").Read<DateTime>(), Rpc::MarshalException);  // a member always has one
}

TEST(Lists, CountsThatTheMessageCantHoldAreRefused) {
  EXPECT_THROW(WireStream("FF 00 00 00 40 00 00 00 00").Read<List<std::int32_t>>(), Rpc::UnmarshalOutOfBoundsException);
  // Two lists of ten numbers, of which the message has room for one and a half.
  WireStream stream("02 0A" + std::string(80, '0') + "0A" + std::string(34, '0'));
  EXPECT_EQ(stream.readAndCheckSeqSize(1), 2);
  EXPECT_EQ(stream.Read<List<std::int32_t>>().size(), 10u);
  EXPECT_THROW(stream.readAndCheckSeqSize(4), Rpc::UnmarshalOutOfBoundsException);
  // One list after another: what the first needed doesn't count for the second.
  WireStream following("02 01 00 02 00 01 01 00");
  EXPECT_EQ(following.Read<List<std::int16_t>>()[1], 2);
  EXPECT_EQ(following.Read<List<std::int16_t>>()[0], 1);
}

TEST(Encapsulations, SizesCountTheirHeader) {
  WireStream stream;
  stream.startWriteEncaps(Encoding_1_1, Rpc::FormatType::DefaultFormat);
  stream.writeByte(7);
  stream.startWriteEncaps(Encoding_1_0, Rpc::FormatType::DefaultFormat);
  stream.writeEnum(5, 300);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  stream.writeEnum(5, 300);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  stream.writeEmptyEncaps(Encoding_1_1);
  EXPECT_EQ(Hex(stream.Bytes()), Hex("11 00 00 00 01 01 07  09 00 00 00 01 00 05 00 00  05  06 00 00 00 01 01"));
}

TEST(Encapsulations, AreCheckedWhereTheyBeginAndEnd) {
  const struct {
    std::string_view bytes;
    int read;  // bytes
    std::string_view raised;
  } rows[] = {
      {"06 00 00 00 01 01", 0, "nothing"},
      {"05 00 00 00 01 01", 0, "Rpc::UnmarshalOutOfBoundsException"},
      {"07 00 00 00 01 01", 0, "Rpc::UnmarshalOutOfBoundsException"},
      {"06 00 00 00 01 02", 0, "Rpc::UnsupportedEncodingException"},
      {"06 00 00 00 02 00", 0, "Rpc::UnsupportedEncodingException"},
      {"08 00 00 00 01 00 00 00", 1, "nothing"},  // some peers leave one byte
      {"08 00 00 00 01 00 00 00", 0, "Rpc::EncapsulationException"},
      {"07 00 00 00 01 00 00 00", 2, "Rpc::EncapsulationException"},
      // Members that only newer peers know: a number, one with a number of its own, a list, a size, and their end.
      {"12 00 00 00 01 01 0A 01 02 03 04 F2 05 01 02 03 04 FF", 0, "nothing"},
      {"12 00 00 00 01 01 0D 02 01 02 0E 02 00 00 00 01 02 0C", 0, "Rpc::UnmarshalOutOfBoundsException"},
      {"13 00 00 00 01 01 0D 02 01 02 0E 02 00 00 00 01 02 0C 07", 0, "nothing"},
      {"08 00 00 00 01 01 FF 00", 0, "Rpc::EncapsulationException"},
  };
  for (const auto& [bytes, read, raised] : rows) {
    const std::string text = Raised([&] {
      WireStream stream(bytes);
      stream.startReadEncaps();
      stream.skip(read);
      stream.endReadEncaps();
    });
    EXPECT_EQ(text.substr(0, raised.size()), raised) << bytes;
  }
  EXPECT_EQ(WireStream("08 00 00 00 01 02 00 00").skipEncaps(), (Rpc::EncodingVersion{1, 2}));
  EXPECT_THROW(WireStream("09 00 00 00 01 02 00 00").skipEncaps(), Rpc::UnmarshalOutOfBoundsException);
  EXPECT_THROW(WireStream("08 00 00 00 01 02 00 00").skipEmptyEncaps(), Rpc::EncapsulationException);
}

TEST(Stream, ThatWasMovedFromTakesTheNextMessage) {
  WireStream stream;
  stream.writeInt(1);
  const RpcInternal::BasicStream taken = std::move(static_cast<RpcInternal::BasicStream&>(stream));
  stream.writeInt(2);
  EXPECT_EQ(Hex(taken.Bytes()), Hex("01 00 00 00"));
  EXPECT_EQ(Hex(stream.Bytes()), Hex("02 00 00 00"));
}

TEST(Buffer, GivesMemoryBackAfterThreeSmallMessages) {
  RpcInternal::Buffer buffer;
  const auto use = [&](std::size_t size) {
    buffer.expand(size);
    const std::int32_t capacity = buffer.b.capacity();
    buffer.reset();
    return capacity;
  };
  EXPECT_EQ(use(1), 240);
  EXPECT_EQ(use(241), 480);
  EXPECT_EQ(use(1000), 1000);
  for (int i = 0; i < 3; ++i) EXPECT_EQ(use(100), 1000);
  EXPECT_EQ(use(100), 100);
}
