#include "rpc/encoding/StreamContext.h"

#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exceptions.h"

#include <fmt/format.h>

namespace RpcInternal {

StringScrambling::StringScrambling(int modulus, int addend) {
  if (modulus < 1 || modulus > 65536) {
    throw Rpc::InitializationException(fmt::format("Peer.StringModulus is {}, but must be from 1 to 65536.", modulus));
  }
  // Whole periods, so that a long text can be done in pieces of this length.
  values_.resize(static_cast<std::size_t>(modulus) * (1 + 255 / static_cast<std::size_t>(modulus)));
  for (std::size_t i = 0; i < values_.size(); ++i) {
    const std::size_t distance = values_.size() - i;
    values_[i] = static_cast<std::uint8_t>(static_cast<int>(distance % static_cast<std::size_t>(modulus)) + addend);
  }
}

void StringScrambling::Apply(std::uint8_t* bytes, std::size_t count) const {
  while (count > 0) {
    const std::size_t length = std::min(count, values_.size());
    std::uint8_t* const last = bytes + count - length;
    const std::uint8_t* const values = values_.data() + values_.size() - length;
    for (std::size_t i = 0; i < length; ++i) last[i] ^= values[i];
    count -= length;
  }
}

ClassRegistry::ClassRegistry(std::span<const Rpc::ObjectClass* const> classes) {
  for (const Rpc::ObjectClass* entry : classes) {
    if (!byTypeId_.emplace(entry->typeId, entry).second) {
      throw Rpc::AlreadyRegisteredException("object factory", std::string(entry->typeId));
    }
    if (entry->compactId >= 0 && !byCompactId_.emplace(entry->compactId, entry).second) {
      throw Rpc::AlreadyRegisteredException("compact id", fmt::to_string(entry->compactId));
    }
  }
}

const Rpc::ObjectClass* ClassRegistry::Find(std::string_view typeId) const {
  const auto found = byTypeId_.find(typeId);
  return found == byTypeId_.end() ? nullptr : found->second;
}

const Rpc::ObjectClass* ClassRegistry::Find(std::int32_t compactId) const {
  const auto found = byCompactId_.find(compactId);
  return found == byCompactId_.end() ? nullptr : found->second;
}

void StreamContext::writeProxy(BasicStream& stream, const void* /*proxy*/) { stream.Write(Rpc::Identity{}); }

void StreamContext::readProxy(BasicStream& stream, void* /*proxy*/) {
  if (stream.Read<Rpc::Identity>() != Rpc::Identity{}) throw Rpc::ProxyUnmarshalException();
}

}  // namespace RpcInternal
