#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/SlicedObject.h"
#include "tests/rpc/encoding/Wire.h"

using Rpc::FormatType;
using Rpc::Util::Encoding_1_0;
using Rpc::Util::Encoding_1_1;
using Test::Context;
using Test::Hex;
using Test::Item;
using Test::Node;
using Test::Raised;
using Test::WireStream;

static std::shared_ptr<Node> MakeNode(std::int32_t value, std::shared_ptr<Node> next = {}) {
  auto node = std::make_shared<Node>();
  node->value = value;
  node->next = std::move(next);
  return node;
}

// The instances as parameters, without the encapsulation around them.
static std::string Written(Rpc::EncodingVersion encoding, FormatType format,
                           const std::vector<const Rpc::Object*>& objects) {
  WireStream stream;
  stream.startWriteEncaps(encoding, format);
  for (const auto* object : objects) stream.writeObject(object);
  stream.writePendingObjects();
  stream.endWriteEncaps();
  return Hex(stream.Bytes().subspan(6));
}

template <class T = Rpc::Object>
static std::shared_ptr<T> Read(std::string_view bytes, Rpc::EncodingVersion encoding = Encoding_1_1,
                               RpcInternal::StreamContext& context = Context()) {
  WireStream stream(bytes, encoding, context);
  std::shared_ptr<T> object;
  stream.readObject(object);
  stream.readPendingObjects();
  EXPECT_EQ(stream.pos(), stream.size());
  return object;
}

TEST(Classes, AreWrittenAsPeersExpect) {
  Item item;
  item.count = 5;
  const auto second = MakeNode(2);
  const auto first = MakeNode(1, second);
  const auto loop = MakeNode(1, MakeNode(2));
  loop->next->next = loop;

  struct {
    Rpc::EncodingVersion encoding;
    FormatType format;
    std::vector<const Rpc::Object*> objects;
    std::string_view bytes;
  } rows[] = {
      {Encoding_1_1, FormatType::DefaultFormat, {nullptr}, "00"},
      {Encoding_1_1, FormatType::DefaultFormat, {&item, &item}, "01 23 FF 82 2E 00 00 05 00 00 00  02"},
      {Encoding_1_1, FormatType::SlicedFormat, {&item}, "01 33 FF 82 2E 00 00 08 00 00 00 05 00 00 00"},
      {Encoding_1_1,
       FormatType::CompactFormat,
       {first.get(), second.get()},
       "01 21 0C '::Test::Node' 01 00 00 00  01 22 01 02 00 00 00 00  03"},
      {Encoding_1_1,
       FormatType::CompactFormat,
       {loop.get()},
       "01 21 0C '::Test::Node' 01 00 00 00  01 22 01 02 00 00 00 02"},
      {Encoding_1_1,
       FormatType::SlicedFormat,
       {first.get(), second.get()},
       "01 39 0C '::Test::Node' 09 00 00 00 01 00 00 00 01  01 01 32 01 09 00 00 00 02 00 00 00 00  03"},
      {Encoding_1_0, FormatType::DefaultFormat, {nullptr}, "00 00 00 00 00"},
      {Encoding_1_0,
       FormatType::DefaultFormat,
       {first.get(), first.get()},
       "FF FF FF FF FF FF FF FF"
       "01 01 00 00 00 00 0C '::Test::Node' 0C 00 00 00 01 00 00 00 FE FF FF FF 00 0D '::Rpc::Object' 05 00 00 00 00"
       "01 02 00 00 00 01 01 0C 00 00 00 02 00 00 00 00 00 00 00 01 02 05 00 00 00 00"
       "00"},
  };
  for (const auto& [encoding, format, objects, bytes] : rows) {
    EXPECT_EQ(Written(encoding, format, objects), Hex(bytes));
  }
  loop->next->next = nullptr;  // or it would never be freed
}

TEST(Classes, SharedAndCyclicOnesComeBackSo) {
  for (const auto& [encoding, format] : {std::pair{Encoding_1_1, FormatType::CompactFormat},
                                         {Encoding_1_1, FormatType::SlicedFormat},
                                         {Encoding_1_0, FormatType::DefaultFormat}}) {
    const auto loop = MakeNode(1, MakeNode(2));
    loop->next->next = loop;
    const std::string bytes = Written(encoding, format, {loop->next.get(), loop.get()});
    loop->next = nullptr;

    WireStream stream(bytes, encoding);
    std::shared_ptr<Node> second, first;
    stream.readObject(second);
    stream.readObject(first);
    stream.readPendingObjects();
    EXPECT_EQ(first->value, 1);
    EXPECT_EQ(first->next, second);
    EXPECT_EQ(second->next, first);
    first->next = nullptr;
  }
}

TEST(Classes, SlicesOfUnknownClassesAreLeftOut) {
  // Two classes that this program lacks, the first with a node among its members, above an item.
  const auto item = Read<Item>(
      "01 1D 08 '::T::Top' 06 00 00 00 01 FF  01 01 31 0C '::Test::Node' 09 00 00 00 02 00 00 00 00"
      "   13 07 05 00 00 00 63"
      "   33 FF 82 2E 00 00 08 00 00 00 05 00 00 00");
  EXPECT_EQ(item->count, 5);
  const auto node = Read<Node>(
      "FF FF FF FF  01 01 00 00 00"
      "00 08 '::T::Top' 05 00 00 00 63"
      "00 0C '::Test::Node' 0C 00 00 00 05 00 00 00 00 00 00 00"
      "00 0D '::Rpc::Object' 05 00 00 00 00  00",
      Encoding_1_0);
  EXPECT_EQ(node->value, 5);
}

TEST(Classes, WhollyUnknownOnesAreKeptAsTheyCame) {
  const std::string bytes = Hex(
      // Members, optional members with their end mark, and a table of an item and the instance itself.
      "01 1D 08 '::T::Top' 08 00 00 00 01 0A 02 FF  02 01 33 FF 82 2E 00 00 08 00 00 00 05 00 00 00 02"
      "   33 07 05 00 00 00 63");
  auto object = std::dynamic_pointer_cast<Rpc::UnknownSlicedObject>(Read(bytes));
  ASSERT_TRUE(object);
  EXPECT_EQ(object->unknownTypeId, "::T::Top");
  EXPECT_EQ(object->slices[0].objects[1].object, object.get());
  EXPECT_EQ(Written(Encoding_1_1, FormatType::SlicedFormat, {object.get()}), bytes);
  EXPECT_THROW(Written(Encoding_1_1, FormatType::CompactFormat, {object.get()}), Rpc::MarshalException);
  const std::weak_ptr<Rpc::Object> item = object->slices[0].objects[0].known, itself = object;
  object = nullptr;
  EXPECT_TRUE(item.expired() && itself.expired());
}

TEST(Classes, DamagedOnesAreRefused) {
  const std::string_view noSlicing =
      "Rpc::NoObjectFactoryException reason = \"no object factory found and compact format prevents slicing (the "
      "sender should use the sliced format instead)\" type = ";
  const struct {
    Rpc::EncodingVersion encoding;
    std::string_view bytes;
    std::string raised;
  } rows[] = {
      {Encoding_1_1, "01 23 FF 82 2E 00 00 05 00 00", "Rpc::UnmarshalOutOfBoundsException"},
      {Encoding_1_1, "02", "Rpc::MarshalException reason = \"index for class received, but no instance\""},
      {Encoding_1_1, "01 21 0C '::Test::Node' 01 00 00 00 03",
       "Rpc::MarshalException reason = \"index for class received, but no instance\""},
      {Encoding_1_1, "01 22 01 02 00 00 00 00", "Rpc::UnmarshalOutOfBoundsException"},  // a type id that never came
      {Encoding_1_1, "01 21 08 '::T::Top' 63", std::string(noSlicing) + "\"::T::Top\""},
      {Encoding_1_1, "01 23 07 63", std::string(noSlicing) + "\"\""},
      {Encoding_1_1, "01 33 07 03 00 00 00", "Rpc::UnmarshalOutOfBoundsException"},
      {Encoding_1_1, "01 37 07 04 00 00 00 FF", "Rpc::UnmarshalOutOfBoundsException"},
      {Encoding_1_1, "01 39 0C '::Test::Node' 09 00 00 00 01 00 00 00 01  00",
       "Rpc::MarshalException reason = \"empty indirection table\""},
      {Encoding_1_1, "01 39 0C '::Test::Node' 09 00 00 00 01 00 00 00 02  01 02",
       "Rpc::MarshalException reason = \"indirection out of range\""},
      {Encoding_1_1, "01 39 0C '::Test::Node' 09 00 00 00 01 00 00 00 00  01 02",
       "Rpc::MarshalException reason = \"no references to indirection table\""},
      {Encoding_1_1, "01 23 FF 82 2E 00 00 05 00 00 00",
       "Rpc::UnexpectedObjectException reason = \"expected element of type `::Test::Node' but received "
       "'::Test::Item'\" type = \"::Test::Item\" expectedType = \"::Test::Node\""},
      {Encoding_1_1, "01 31 05 'T::Up' 04 00 00 00", "Rpc::NoObjectFactoryException reason = \"\" type = \"T::Up\""},
      {Encoding_1_0, "01 00 00 00", "Rpc::MarshalException reason = \"invalid object id\""},
      {Encoding_1_0, "00 00 00 80", "Rpc::MarshalException reason = \"invalid object id\""},
      {Encoding_1_0, "FF FF FF FF 00", "Rpc::MarshalException reason = \"index for class received, but no instance\""},
      {Encoding_1_0, "FF FF FF FF 01 00 00 00 00", "Rpc::MarshalException reason = \"invalid object id\""},
      {Encoding_1_0, "FF FF FF FF 01 FF FF FF 7F 00 0C '::Test::Node' 0C 00 00 00 01 00 00 00 00 00 00 00",
       "Rpc::MarshalException reason = \"invalid object id\""},
      {Encoding_1_0, "FF FF FF FF 01 01 00 00 00 00 08 '::T::Top' 04 00 00 00 00 0D '::Rpc::Object' 05 00 00 00 00 00",
       "Rpc::NoObjectFactoryException reason = \"\" type = \"::T::Top\""},
      {Encoding_1_0,
       "FF FF FF FF 01 01 00 00 00 00 0C '::Test::Node' 0C 00 00 00 01 00 00 00 00 00 00 00"
       "00 0D '::Rpc::Object' 05 00 00 00 01",
       "Rpc::MarshalException reason = \"invalid Object slice\""},
  };
  for (const auto& [encoding, bytes, raised] : rows) {
    const std::string text = Raised([&] { Read<Node>(bytes, encoding); });
    EXPECT_EQ(text.substr(0, raised.size()), raised) << bytes;
  }
}

TEST(Classes, TypeIdsAreShort) {
  const auto message = [](int length) {
    return fmt::format("01 31 FF {:02X} {:02X} 00 00 '::{}' 04 00 00 00", length % 256, length / 256,
                       std::string(static_cast<std::size_t>(length - 2), 'a'));
  };
  EXPECT_TRUE(Read(message(1000)));
  EXPECT_THROW(Read(message(1001)), Rpc::MarshalException);
}

TEST(Classes, DeepNestingIsRefusedBeforeTheStackEnds) {
  const auto chain = [](int length) {
    std::shared_ptr<Node> first;
    for (int i = 0; i < length; ++i) first = MakeNode(i, first);
    return Written(Encoding_1_1, FormatType::CompactFormat, {first.get()});
  };
  EXPECT_EQ(Read<Node>(chain(100))->value, 99);
  EXPECT_THROW(Read<Node>(chain(101)), Rpc::MarshalException);
}

static std::string Thrown(std::string_view bytes, Rpc::EncodingVersion encoding) {
  WireStream stream(bytes, encoding);
  const std::string text = Raised([&] { stream.throwException(); });
  if (text == "Rpc::ObjectNotFoundException") EXPECT_EQ(stream.pos(), stream.size());
  return text;
}

TEST(UserExceptions, AreOneSlice) {
  const std::pair<Rpc::EncodingVersion, std::string_view> rows[] = {
      {Encoding_1_0, "00 1E '::Rpc::ObjectNotFoundException' 04 00 00 00"},
      {Encoding_1_1, "20 1E '::Rpc::ObjectNotFoundException'"}};
  for (const auto& [encoding, bytes] : rows) {
    WireStream stream(encoding);
    stream.writeUserException(Rpc::ObjectNotFoundException());
    EXPECT_EQ(Hex(stream.Bytes()), Hex(bytes));
    EXPECT_EQ(Thrown(bytes, encoding), "Rpc::ObjectNotFoundException");
  }
}

TEST(UserExceptions, BecomeTheNearestKnownOne) {
  const struct {
    Rpc::EncodingVersion encoding;
    std::string_view bytes, raised;
  } rows[] = {
      {Encoding_1_1, "10 08 '::T::Top' 05 00 00 00 63  30 1E '::Rpc::ObjectNotFoundException' 04 00 00 00",
       "Rpc::ObjectNotFoundException"},
      {Encoding_1_1, "10 08 '::T::Top' 05 00 00 00 63  30 09 '::T::Base' 04 00 00 00",
       "Rpc::UnknownUserException unknown = \"T::Top\""},
      {Encoding_1_1, "20 08 '::T::Top' 63", "Rpc::UnknownUserException unknown = \"T::Top\""},
      // Its own member was a node, which follows.
      {Encoding_1_0,
       "01 08 '::T::Top' 08 00 00 00 FF FF FF FF  1E '::Rpc::ObjectNotFoundException' 04 00 00 00"
       "01 01 00 00 00 00 0C '::Test::Node' 0C 00 00 00 05 00 00 00 00 00 00 00 00 0D '::Rpc::Object' 05 00 00 00 00 "
       "00",
       "Rpc::ObjectNotFoundException"},
      {Encoding_1_0, "00 08 '::T::Top' 05 00 00 00 63",
       "Rpc::UnmarshalOutOfBoundsException reason = \"unknown exception type `::T::Top'\""},
  };
  for (const auto& [encoding, bytes, raised] : rows) EXPECT_EQ(Thrown(bytes, encoding), raised) << bytes;
}

TEST(UserExceptions, ScopeOfTheRunTimeIsThatOfThePeer) {
  RpcInternal::StreamContext context(Context().classes);
  context.overrideXorString = false;
  context.typeScope = "Peer";
  for (const auto& [ours, theirs] : {std::pair{"::Rpc::Object", "0E '::Peer::Object'"},
                                     {"::RpcMX::Metrics", "11 '::PeerMX::Metrics'"},
                                     {"::Rpcs::Object", "0E '::Rpcs::Object'"},
                                     {"::Test::Node", "0C '::Test::Node'"}}) {
    RpcInternal::BasicStream stream(context);
    stream.writeTypeId(ours);
    EXPECT_EQ(Hex(stream.Bytes()), Hex(theirs));
    EXPECT_EQ(WireStream(theirs, Encoding_1_1, context).readTypeId(), ours);
  }
}
