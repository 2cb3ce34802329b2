#pragma once
#include "base/Members.h"
#include "rpc/encoding/Exception.h"

#include <memory>
#include <span>
#include <string_view>

namespace RpcInternal {
class BasicStream;
}

// Instances of the protocol's classes. They are shared by whoever refers to them, and a message keeps that: one that
// is referred to twice is written once and read back as one.
namespace Rpc {

class Object;
struct SliceInfo;

// A class as the schema states it.
struct ObjectClass {
  std::string_view typeId;  // "::Database::game::t_character"
  std::int32_t compactId;   // stands for the type id in messages; -1 for none
  const Type& type;         // its members, in the order in which they travel
  std::shared_ptr<Object> (*create)();
  std::span<const std::uint8_t> keys = {};  // the members that tell two records of a list apart
  const ObjectClass* base = nullptr;
};

class Object {
 public:
  virtual ~Object() = default;
  virtual const ObjectClass& Class() const = 0;

  std::string_view rpc_id() const { return Class().typeId; }
  bool rpc_isA(std::string_view id) const {
    for (const ObjectClass* one = &Class(); one; one = one->base) {
      if (id == one->typeId) return true;
    }
    return id == "::Rpc::Object";
  }

  // Its slices, the most derived one first. What the schema states has one.
  virtual void writeImpl(RpcInternal::BasicStream& stream) const;
  virtual void readImpl(RpcInternal::BasicStream& stream);
};

template <class T>
std::shared_ptr<Object> MakeObject() {
  return std::make_shared<T>();
}

// A new instance with the same content; lists and the instances in its members are copied too.
std::shared_ptr<Object> DeepCopy(const Object& object);
template <class T>
std::shared_ptr<T> DeepCopy(const T& object) {
  return std::static_pointer_cast<T>(DeepCopy(static_cast<const Object&>(object)));
}

// What a reference to an instance of some class offers to who doesn't know the class.
struct ReferenceType : InstanceAccess {
  const ObjectClass* (*expected)();                                     // null for any
  void (*set)(void* reference, const std::shared_ptr<Object>& object);  // throws for another class
};

}  // namespace Rpc

template <class T>
  requires std::is_base_of_v<Rpc::Object, T>
struct TypeFor<std::shared_ptr<T>> {
  static constexpr bool isAny = std::is_same_v<T, Rpc::Object>;
  static constexpr Rpc::ReferenceType access{
      {[](const void* reference) -> const void* {
         return static_cast<const Rpc::Object*>(static_cast<const std::shared_ptr<T>*>(reference)->get());
       },
       [](const void* from, void* to) {
         const auto& source = *static_cast<const std::shared_ptr<T>*>(from);
         if constexpr (isAny) {
           *static_cast<std::shared_ptr<T>*>(to) = source;
         } else {
           *static_cast<std::shared_ptr<T>*>(to) = source ? Rpc::DeepCopy(*source) : nullptr;
         }
       }},
      []() -> const Rpc::ObjectClass* {
        if constexpr (isAny) {
          return nullptr;
        } else {
          return &T::classInfo;
        }
      },
      [](void* reference, const std::shared_ptr<Rpc::Object>& object) {
        if constexpr (!isAny) {
          if (object && &object->Class() != &T::classInfo && !dynamic_cast<T*>(object.get())) {
            RpcInternal::Ex::throwUOE(T::classInfo.typeId, object->rpc_id());
          }
        }
        *static_cast<std::shared_ptr<T>*>(reference) = std::static_pointer_cast<T>(object);
      }};
  static constexpr Type type{
      .name = "reference", .kind = Kind::Instance, .size = sizeof(std::shared_ptr<T>), .instance = &access};
};
