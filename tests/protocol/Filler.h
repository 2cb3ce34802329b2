/*
 * Gives the protocol tests instances full of data and the means to write values as bytes. Filler
 * walks the description of a type and fills the memory at the matching offsets, calling itself for
 * members, elements and referenced instances. Written puts the values of an operation into an
 * encapsulation. Streams get their class registry from one shared Context().
 */
#pragma once
#include "base/DateTime.h"
#include "protocol/Classes.h"
#include "protocol/Operation.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/StreamContext.h"

#include <cstring>

// For streams that may hold any class of the protocol.
inline RpcInternal::StreamContext& Context() {
  // Declared before the context that is built on it, so it is also destroyed after it.
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  return context;
}

inline std::vector<std::uint8_t> Written(const OperationValues& description, const void* values,
                                         Rpc::EncodingVersion encoding) {
  RpcInternal::BasicStream stream(Context());
  stream.startWriteEncaps(encoding, Rpc::FormatType::DefaultFormat);
  description.Write(stream, values);
  stream.endWriteEncaps();
  return {stream.Bytes().begin(), stream.Bytes().end()};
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
        if (type.base) Fill(*type.base, value, depth);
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
        // The lambda captures nothing and gets the filler and the type through the context
        // pointer. The key is filled at depth 0, so it references no instances.
        void* const place = type.dictionary->add(value, &context, [](void* context, void* key) {
          auto& [filler, type] = *static_cast<Context*>(context);
          filler.Fill(*type.key, key, 0);
        });
        Fill(*type.element, place, depth);
        break;
      }
      case Kind::Instance: {
        // The depth ends the walk where classes refer to each other in a circle. Starting from 2,
        // two levels of instances are made and the references of the second stay null.
        if (depth == 0 || RpcInternal::IsProxy(type)) break;  // these streams belong to no communicator
        const auto& reference = static_cast<const Rpc::ReferenceType&>(*type.instance);
        auto object = reference.expected()->create();
        Fill(object->Class().type, object.get(), depth - 1);
        reference.set(value, std::move(object));
        break;
      }
      // A running number could lie outside the enum, so the largest valid value is taken.
      case Kind::Enum:
        *static_cast<std::int32_t*>(value) = type.largest;
        break;
      case Kind::Bool:
        *static_cast<bool*>(value) = true;
        break;
      default:
        // Copies the low bytes on a little-endian machine: a one-byte member gets 44 when last_ is
        // 300. The size must not exceed the eight bytes of last_.
        std::memcpy(value, &last_, type.size);
    }
  }

 private:
  std::int64_t last_ = 0;
};
