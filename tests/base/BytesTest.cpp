/*
 * Checks the basic tools that other code builds on: reading and writing bytes, digests, Base64,
 * Bzip2, random draws, typed values, descriptions of structs, and times in JSON. The tests share
 * no state. Many of them pin down the edges, where bad input has to throw and not yield a wrong
 * value. The structs in the middle serve as samples for the description of members.
 */
#include "base/Bytes.h"
#include "base/Bzip2.h"
#include "base/DateTime.h"
#include "base/Encoding.h"
#include "base/JsonValues.h"
#include "base/Members.h"
#include "base/Random.h"
#include "base/Value.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include <set>
#include <string>
#include <vector>

namespace {

std::string Hex(ByteSpan bytes) { return ToHex(bytes); }

TEST(BytesTest, ValuesAreLittleEndianAndReadsStopAtTheEnd) {
  ByteWriter writer;
  writer.Write(std::int32_t{-2});
  writer.Write(1.5f);
  writer.Write(std::uint8_t{7});
  writer.WriteText("ab");
  // Overwrites the first four bytes and leaves the end where it was: 4 + 4 + 1 + 2 bytes stay 11.
  writer.Rewrite(0, std::int32_t{0x01020304});
  EXPECT_EQ(Hex(writer.Bytes()), "040302010000c03f076162");
  // Four bytes from 9 on would reach 13, beyond the 11 that are written.
  EXPECT_THROW(writer.Rewrite(9, std::int32_t{1}), std::out_of_range);
  ByteReader reader(writer.Bytes());
  EXPECT_EQ(reader.Read<std::int32_t>(), 0x01020304);
  EXPECT_EQ(reader.Read<float>(), 1.5f);
  reader.Skip(1);
  // Two bytes are left and four are wanted. The failed read must not move the reader, as the text
  // is still read whole below.
  EXPECT_THROW(reader.Read<std::int32_t>(), DataError);
  // The greatest size would wrap round if it were added to the position: 9 plus it gives 8, which
  // looks like a valid place.
  EXPECT_THROW(reader.Skip(static_cast<std::size_t>(-1)), DataError);
  EXPECT_EQ(reader.ReadText(2), "ab");
  EXPECT_EQ(reader.Remaining(), 0u);
}

TEST(BytesTest, AnyByteIsReadAsASoundBool) {
  // In C++ a bool that holds a byte such as 2 is undefined behaviour, so the reader has to turn
  // each byte other than zero into true.
  const std::uint8_t bytes[] = {0, 1, 2, 255};
  ByteReader reader(bytes);
  for (const bool expected : {false, true, true, true}) EXPECT_EQ(reader.Read<bool>(), expected);
}

TEST(BytesTest, DigestsAndTextFormsAreTheStandardOnes) {
  EXPECT_EQ(Hex(Md4(ToBytes("abc"))), "a448017aaf21d8525fc10ae87aa6729d");
  EXPECT_EQ(Hex(Sha1(ToBytes("abc"))), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(Hex(Sha256(ToBytes("abc"))), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  for (const auto& [text, base64] : std::vector<std::pair<std::string, std::string>>{
           {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"abcd", "YWJjZA=="}}) {
    EXPECT_EQ(ToBase64(ToBytes(text)), base64);
    EXPECT_EQ(ToText(FromBase64(base64)), text);
  }
  // Missing padding, a space, too much padding, a line break, foreign characters, and text or data
  // after the padding: decoding is strict and forgives none of them.
  for (const char* wrong : {"YQ", "YQ= =", "Y===", "YQ==\n", "????", "YWJj----", "YQ==YWJj", "Y=Q="})
    EXPECT_THROW(FromBase64(wrong), DataError) << wrong;
}

TEST(BytesTest, CompressedDataIsCheckedAndLimited) {
  const std::string text(200'000, 'x');
  const std::vector<std::uint8_t> packed = Bzip2::Compress(ToBytes(text));
  EXPECT_EQ(ToText(Bzip2::Decompress(packed, text.size())), text);
  // The limit is the greatest size allowed for the result: 200,000 is enough, 199,999 is not.
  EXPECT_THROW(Bzip2::Decompress(packed, text.size() - 1), DataError);
  // Without its last byte the stream is incomplete, even though the limit would do.
  EXPECT_THROW(Bzip2::Decompress(ByteSpan(packed).first(packed.size() - 1), text.size()), DataError);
  std::vector<std::uint8_t> damaged = packed;
  damaged[20] ^= 1;
  EXPECT_THROW(Bzip2::Decompress(damaged, text.size()), DataError);
  EXPECT_THROW(Bzip2::Decompress({}, 10), DataError);
  // Even empty input makes a complete stream, of 14 bytes, whereas no bytes at all are refused
  // above.
  EXPECT_EQ(ToBase64(Bzip2::Compress({})), "QlpoORdyRThQkAAAAAA=");
}

TEST(RandomTest, DrawsStayBetweenTheirBounds) {
  Random random(7);
  std::set<int> seen;
  for (int i = 0; i < 1000; ++i) {
    // Whole numbers leave the upper bound out, so 3 is never drawn. The seed is fixed, so each run
    // sees the same draws.
    seen.insert(random.Between(-2, 3));
    // Fractions take their bounds in either order.
    const float draw = random.Between(5.0f, 2.0f);
    EXPECT_TRUE(draw >= 2 && draw <= 5);
  }
  EXPECT_EQ(seen, (std::set<int>{-2, -1, 0, 1, 2}));
  EXPECT_EQ(random.Between(4, 4), 4);
  // With equal or reversed bounds a whole number comes out as the first one.
  EXPECT_EQ(random.Between(4, 1), 4);
  Random a(1), b(1), c(2);
  EXPECT_EQ(a.Next(), b.Next());
  EXPECT_NE(a.Next(), c.Next());
}

TEST(ValueTest, ReceiversSeeTheExactType) {
  enum class Color { Red };
  EXPECT_TRUE(Value("text").Is<std::string>());
  EXPECT_TRUE(Value(std::string_view("text")).Is<std::string>());
  // On platforms where std::int64_t is long, long long is another type of the same size, yet
  // receivers must find the one they ask for.
  EXPECT_TRUE(Value(3LL).Is<std::int64_t>());
  EXPECT_FALSE(Value(3).Is<std::int64_t>());
  EXPECT_FALSE(Value(3u).Is<int>());
  EXPECT_FALSE(Value(Color::Red).Is<int>());
  EXPECT_TRUE(Value().IsEmpty());
  EXPECT_EQ(Value("text").As<std::string>(), "text");
}

struct Base {
  int number = 1;
  static const Type type;
};
struct Derived : Base {
  std::vector<float> list;
  static const Type type;
};
constexpr Member baseMembers[] = {MEMBER(Base, number)};
constexpr Member derivedMembers[] = {MEMBER(Derived, list)};
// constinit demands that the descriptions are ready at compile time, so no order of initialisation
// can leave Derived with an unfinished base.
constinit const Type Base::type = StructType<Base>(baseMembers);
constinit const Type Derived::type = StructType<Derived>(derivedMembers, &Base::type);

TEST(MembersTest, AStructIsReachedThroughItsDescription) {
  Derived derived;
  const Member* number = FindMember(Derived::type, "number");
  ASSERT_TRUE(number);
  // The offset is counted within Base, and it fits here because Base begins where Derived does.
  EXPECT_EQ(*reinterpret_cast<int*>(reinterpret_cast<char*>(&derived) + number->offset), 1);
  const Type& list = *FindMember(Derived::type, "list")->type;
  // The list is handled through untyped pointers: it grows to three zeros, then the element at
  // index 2 becomes 2.5.
  list.list->resize(&derived.list, 3);
  *static_cast<float*>(list.list->element(&derived.list, 2)) = 2.5f;
  EXPECT_EQ(derived.list, (std::vector<float>{0, 0, 2.5f}));
  EXPECT_EQ(list.element->kind, Kind::Float);
  EXPECT_FALSE(FindMember(Derived::type, "nothing"));
}

template <class T>
concept CanBeMember = requires { TypeFor<T>::type; };
static_assert(CanBeMember<int> && CanBeMember<Base> && CanBeMember<std::vector<std::string>>);
static_assert(!CanBeMember<std::set<int>>, "Copies would lose what has no description.");

TEST(JsonValuesTest, ATimeThatDoesNotExistIsRefused) {
  DateTime time;
  FromJson(TypeFor<DateTime>::type, &time, "2020-01-31 23:59:58");
  EXPECT_EQ(time, DateTime(2020, 1, 31, 23, 59, 58));
  // A thirteenth month, a twenty-fifth hour and a plain word must all throw and not be bent into
  // some other time.
  for (const char* wrong : {"2020-13-01", "2020-01-31 25:00:00", "soon"})
    EXPECT_THROW(FromJson(TypeFor<DateTime>::type, &time, wrong), JsonError) << wrong;
}

}  // namespace
