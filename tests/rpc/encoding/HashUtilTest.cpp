#include "rpc/encoding/HashUtil.h"

#include "base/List.h"
#include "rpc/encoding/Exceptions.h"

#include <gtest/gtest.h>

using namespace RpcInternal::HashUtil;

template <class T>
static std::int32_t Added(const T& value) {
  std::int32_t hash = 5381;
  hashAdd(hash, value);
  return hash;
}

// What 5381 becomes with these hashes mixed in, one after the other.
static std::int32_t Mixed(std::initializer_list<std::int32_t> hashes) {
  std::uint32_t hash = 5381;
  for (const std::int32_t next : hashes) hash = hash * 33 ^ static_cast<std::uint32_t>(next);
  return static_cast<std::int32_t>(hash);
}

static std::int32_t TextHash(std::string text) { return GetHashCode(text); }

TEST(HashUtil, MixesEachKindOfValue) {
  EXPECT_EQ(Added(1), -1640641516);
  EXPECT_EQ(Added(std::uint8_t{1}), -1640641516);
  EXPECT_EQ(Added(true), Mixed({1}));
  EXPECT_EQ(Added(std::int64_t{5} << 32 | 3), Mixed({6}));
  EXPECT_EQ(Added(1.0f), Mixed({0x3F800000}));
  EXPECT_EQ(Added(std::string("ab")), Mixed({5860902}));
  EXPECT_EQ(TextHash("𝄞"), Mixed({0xD834, 0xDD1E}));
  EXPECT_EQ(Added(List<std::int32_t>()), 5381) << "an absent list";
  EXPECT_EQ(GetHashCode(List<std::int32_t>(std::vector<std::int32_t>())), 5381);
  EXPECT_EQ(GetHashCode(List<std::int32_t>{7, 8}), Mixed({7, 8}));
  EXPECT_EQ(GetHashCode(List<std::uint8_t>{7}), 7) << "raw bytes begin with 0";
  EXPECT_EQ(GetHashCode(Dictionary<std::string, std::int32_t>(std::map<std::string, std::int32_t>{{"a", 1}})),
            Mixed({TextHash("a"), 1}));
}

TEST(HashUtil, StructuresAndExceptionsMixTheirNameAndMembers) {
  EXPECT_EQ(GetHashCode(Rpc::Identity{"a", "b"}), Mixed({TextHash("::Rpc::Identity"), TextHash("a"), TextHash("b")}));
  EXPECT_NE(GetHashCode(Rpc::ProtocolVersion{1, 1}), GetHashCode(Rpc::EncodingVersion{1, 1}));
  EXPECT_EQ(Rpc::UnmarshalOutOfBoundsException("x").GetHashCode(),
            Mixed({TextHash("::Rpc::ProtocolException"), TextHash("x"), TextHash("::Rpc::MarshalException"),
                   TextHash("::Rpc::UnmarshalOutOfBoundsException")}));
}
