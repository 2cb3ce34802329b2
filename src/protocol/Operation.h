#pragma once
#include "base/Members.h"
#include "rpc/encoding/Values.h"

#include <memory>

namespace RpcInternal {
class BasicStream;
}

// The parameters or results of an operation call their type so, because some have a member `type`.
template <class T>
  requires requires {
    { T::description } -> std::same_as<const Type&>;
  }
struct TypeFor<T> {
  static constexpr const Type& type = T::description;
};

// One direction of an operation: the parameters of a call, or what comes back, with the returned value `ret` last.
struct OperationValues {
  const Type& type;
  void (*construct)(void* memory);
  void (*destroy)(void* values);

  // New values, for who doesn't know the operation.
  std::shared_ptr<void> create() const;

  // Within the encapsulation of a request or reply. What was read is complete only once `Read` has returned.
  void Write(RpcInternal::BasicStream& stream, const void* values) const;
  void Read(RpcInternal::BasicStream& stream, void* values) const;
};

// Takes absent elements out of the lists among values and of those that an instance there holds: nobody could do
// anything with them. Lists further inside get empty ones in their place, as `FillGaps` says.
void LeaveOutAbsent(const Type& type, void* value);

template <class T>
constexpr OperationValues ValuesOf() {
  return {TypeFor<T>::type, [](void* memory) { new (memory) T(); },
          [](void* values) { static_cast<T*>(values)->~T(); }};
}

// A remote operation, made from schema/operations. The client writes `in` and reads `out`, a server the other way
// round:
//
//   GameSlice::GameServer::MailBoxOpen::In in{session, mailUid};
//   GameSlice::GameServer::MailBoxOpen::info.in.Write(stream, &in);
struct Operation {
  std::string_view interfaceId;  // "::GameSlice::GameServer"
  std::string_view name;
  std::span<const std::string_view> secrets;  // names of values that are empty in log texts
  OperationValues in;
  OperationValues out;
  std::span<const std::string_view> raises = {};  // type ids of the exceptions that callers get as they are
  Rpc::OperationMode mode = Rpc::OperationMode::Normal;
  Rpc::FormatType format = Rpc::FormatType::DefaultFormat;  // of the results

  // Those without may be sent without waiting for an answer.
  bool HasResults() const { return !out.type.members.empty() || !raises.empty(); }

  // What logs say about a call: " lui:'7' uid:'12'" and "ret:'SUCCESS' game_tables:'exist'".
  std::string BeginText(const void* in) const;
  std::string EndText(const void* out) const;
};

// The parameters or results of an operation that has none.
struct Nothing {
  static const Type description;
};

// By interface and name, in the order of their bytes. (Game code knows an Engine::Operation too, hence the colons.)
std::span<const ::Operation* const> AllOperations();

// Null when the interface has no such operation.
const ::Operation* FindOperation(std::string_view interfaceId, std::string_view name);
