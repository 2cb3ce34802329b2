#include "protocol/Classes.h"

#include "rpc/encoding/BasicStream.h"

#include <gtest/gtest.h>

using RpcInternal::BasicStream;

static RpcInternal::StreamContext& Context() {
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  return context;
}

// Gives every member a value of its own, lists two elements and references an instance, down to some depth.
class Filler {
 public:
  void Fill(const Type& type, void* value, int depth) {
    ++last_;
    switch (type.kind) {
      case Kind::Text:
        *static_cast<std::string*>(value) = fmt::format("값 {}", last_);
        break;
      case Kind::Struct:
        for (const Member& member : type.members) Fill(*member.type, static_cast<char*>(value) + member.offset, depth);
        break;
      case Kind::List:
        type.list->resize(value, 2);
        for (std::size_t i = 0; i < 2; ++i) Fill(*type.element, type.list->element(value, i), depth);
        break;
      case Kind::Dictionary: {
        type.dictionary->clear(value);
        struct Context {
          Filler& filler;
          const Type& type;
        } context{*this, type};
        void* const place = type.dictionary->add(value, &context, [](void* context, void* key) {
          auto& [filler, type] = *static_cast<Context*>(context);
          filler.Fill(*type.key, key, 0);
        });
        Fill(*type.element, place, depth);
        break;
      }
      case Kind::Instance: {
        const auto& reference = static_cast<const Rpc::ReferenceType&>(*type.instance);
        if (depth == 0) break;
        auto object = reference.expected()->create();
        Fill(object->Class().type, object.get(), depth - 1);
        reference.set(value, std::move(object));
        break;
      }
      case Kind::Enum:
        *static_cast<std::int32_t*>(value) = type.largest;
        break;
      case Kind::Bool:
        *static_cast<bool*>(value) = true;
        break;
      default:
        std::memcpy(value, &last_, type.size);
    }
  }

 private:
  std::int64_t last_ = 0;
};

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
