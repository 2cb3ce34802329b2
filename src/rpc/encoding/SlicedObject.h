#pragma once
#include "rpc/encoding/Object.h"

#include <string>
#include <vector>

namespace Rpc {

// A slice of a class that this program lacks, as it was received.
struct SliceInfo {
  std::string typeId;  // empty when only an unknown compact id was given
  std::int32_t compactId = -1;
  std::vector<std::uint8_t> bytes;               // without the end mark of optional members
  std::vector<std::shared_ptr<Object>> objects;  // that its members refer to
  bool hasOptionalMembers = false;
  bool isLastSlice = false;
};

// Stands for an instance of whose classes this program has none. It can be written again in the sliced format. Those
// that refer to each other in a circle are only freed once somebody clears `slices` of one.
class UnknownSlicedObject : public Object {
 public:
  explicit UnknownSlicedObject(std::string typeId) : unknownTypeId(std::move(typeId)) {}

  std::string unknownTypeId;
  std::vector<SliceInfo> slices;  // the most derived one first

  static const ObjectClass classInfo;
  const ObjectClass& Class() const override { return classInfo; }
  void writeImpl(RpcInternal::BasicStream& stream) const override;
  void readImpl(RpcInternal::BasicStream&) override {}
};

}  // namespace Rpc
