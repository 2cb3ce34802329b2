#pragma once
#include "rpc/encoding/Object.h"

#include <string>
#include <vector>

namespace Rpc {

// What a member of an unknown class refers to.
struct SliceReference {
  const Object* object = nullptr;  // lasts as long as the instance with that member
  std::shared_ptr<Object> known;   // owns it where its class is known; the others of a message have one owner
};

// A slice of a class that this program lacks, as it was received.
struct SliceInfo {
  std::string typeId;  // empty when only an unknown compact id was given
  std::int32_t compactId = -1;
  std::vector<std::uint8_t> bytes;  // without the end mark of optional members
  std::vector<SliceReference> objects;
  bool hasOptionalMembers = false;
  bool isLastSlice = false;
};

// Stands for an instance of whose classes this program has none. It can be written again in the sliced format. They may
// refer to each other in a circle, so who holds one holds all that came with it in the same message.
class UnknownSlicedObject : public Object {
 public:
  explicit UnknownSlicedObject(std::string typeId) : unknownTypeId(std::move(typeId)) {}
  UnknownSlicedObject(const UnknownSlicedObject&) = delete;

  std::string unknownTypeId;
  std::vector<SliceInfo> slices;  // the most derived one first

  static const ObjectClass classInfo;
  const ObjectClass& Class() const override { return classInfo; }
  void writeImpl(RpcInternal::BasicStream& stream) const override;
  void readImpl(RpcInternal::BasicStream&) override {}
};

}  // namespace Rpc
