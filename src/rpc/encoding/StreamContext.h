#pragma once
#include "rpc/encoding/Object.h"
#include "rpc/encoding/Values.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace Rpc::Instrumentation {
class CommunicatorObserver;
}

namespace RpcInternal {

class BasicStream;

// Texts travel with each byte combined with a value that depends on its distance from the end. That only hides them
// from a glance; who must keep them secret needs a secure connection.
class StringScrambling {
 public:
  // Both peers must use the same two numbers.
  StringScrambling(int modulus, int addend);

  // Done twice, it gives the bytes back.
  void Apply(std::uint8_t* bytes, std::size_t count) const;

 private:
  std::vector<std::uint8_t> values_;  // for the distances size() to 1
};

// All classes that a message may name. Nothing else is ever created for a peer.
class ClassRegistry {
 public:
  // Throws Rpc::AlreadyRegisteredException where two classes have the same id.
  explicit ClassRegistry(std::span<const Rpc::ObjectClass* const> classes);

  // Null for an unknown one.
  const Rpc::ObjectClass* Find(std::string_view typeId) const;
  const Rpc::ObjectClass* Find(std::int32_t compactId) const;

 private:
  std::unordered_map<std::string_view, const Rpc::ObjectClass*> byTypeId_;
  std::unordered_map<std::int32_t, const Rpc::ObjectClass*> byCompactId_;
};

// A proxy is described like a reference to an instance, but travels in its own way.
inline constexpr std::string_view proxyTypeName = "proxy";
inline bool IsProxy(const Type& type) { return type.name == proxyTypeName; }

// What encoding asks of the run time that a stream belongs to. Streams of several threads read it, so it doesn't
// change once the first one exists.
class StreamContext {
 public:
  explicit StreamContext(const ClassRegistry& classes) : classes(classes) {}
  virtual ~StreamContext() = default;

  const ClassRegistry& classes;
  bool overrideXorString = true;         // whether texts are scrambled
  StringScrambling scrambling{251, 17};  // "Peer.StringModulus" and "Peer.StringAddend"
  std::string typeScope = "Rpc";         // "Peer.TypeScope": what peers call the scope `Rpc` in type ids
  std::string operationPrefix = "rpc_";  // "Peer.OperationPrefix": of the operations that every object has
  Rpc::EncodingVersion defaultEncoding = Rpc::Util::currentEncoding;
  Rpc::FormatType defaultFormat = Rpc::FormatType::CompactFormat;
  std::int32_t messageSizeMax = 1024 * 1024;
  std::shared_ptr<Rpc::Instrumentation::CommunicatorObserver> observer;  // none as a rule

  // A proxy among the values. Only a communicator's streams can hold others than none.
  virtual void writeProxy(BasicStream& stream, const void* proxy);
  virtual void readProxy(BasicStream& stream, void* proxy);

  // Called on the thread that decodes: an unknown slice was left out, or a class isn't known.
  virtual void Sliced(std::string_view /*kind*/, std::string_view /*typeId*/) {}
  virtual void UnknownCompactId(std::int32_t /*compactId*/) {}
};

}  // namespace RpcInternal
