/*
 * Reads a request, finds who answers its operation and hands back the encoded reply. Serve lets
 * Dispatch decode the call, tells `received` about it and then runs what Find picks. The setters
 * and Find share one mutex, which guards the handlers but isn't held while one of them runs, so
 * handlers may run on several threads at the same time.
 */
#include "server/Services.h"

#include "protocol/ResultCodes.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"

using RpcInternal::BasicStream;

// The objects that clients can call, each with its interface.
static constexpr std::pair<std::string_view, std::string_view> objects[] = {
    {"G", "::GameSlice::GameServer"},
    {"battle", "::ChannelSlice::GameChannelRoom"},
    {"public", "::ChannelSlice::PublicChannelRoom"},
    {"guild", "::ChannelSlice::GuildChannelRoom"},
};

// A room is reached under the player's ticket, which is its category.
static std::string_view InterfaceOf(const Rpc::Identity& id) {
  const auto object = std::ranges::find(objects, id.name, [](const auto& entry) { return entry.first; });
  // Empty for an unknown name, and for G under a category, since only rooms are reached by ticket.
  return object == std::end(objects) || (id.name == "G" && !id.category.empty()) ? "" : object->second;
}

void Services::Set(const Operation& operation, Handler handler) {
  const std::lock_guard lock(mutex_);
  handlers_[&operation] = std::move(handler);
}

void Services::SetOther(AnyHandler handler) {
  const std::lock_guard lock(mutex_);
  other_ = std::move(handler);
}

void Services::SetRooms(Handler handler) {
  const std::lock_guard lock(mutex_);
  rooms_ = std::move(handler);
}

Services::Handler Services::Find(const Operation& operation) const {
  const std::lock_guard lock(mutex_);
  // The most specific wins: an operation's own handler, then the rooms' for interfaces other than
  // that of G, then the general one. What is returned is a copy, which stays valid when a setter
  // replaces the handler meanwhile.
  if (const auto found = handlers_.find(&operation); found != handlers_.end()) return found->second;
  if (rooms_ && operation.interfaceId != objects[0].second) return rooms_;
  return [other = other_](const ReceivedCall& call) -> std::shared_ptr<const void> {
    return other ? other(*call.operation, call.in.get()) : EmptySuccess(*call.operation);
  };
}

std::optional<BasicStream> Services::Serve(BasicStream& request, int connection,
                                           const std::function<void(const ReceivedCall&)>& received) const {
  const std::int32_t requestId = request.readInt();
  const auto call = [&](const Rpc::Current& current, const Operation& operation,
                        std::shared_ptr<void> in) -> std::shared_ptr<const void> {
    const ReceivedCall call{connection, current, &operation, std::move(in)};
    received(call);
    return Find(operation)(call);
  };
  return Dispatch(request, requestId, {.interfaceOf = InterfaceOf, .call = call});
}

std::shared_ptr<void> Services::EmptySuccess(const Operation& operation) {
  std::shared_ptr<void> out = operation.out.create();
  // Members that none of the cases fits keep what create gave them. An instance gets a new object
  // of its expected type, so that the answer holds no null there.
  for (const Member& member : operation.out.type.members) {
    void* const value = member.In(out.get());
    if (member.type->kind == Kind::Instance) {
      const auto& reference = static_cast<const Rpc::ReferenceType&>(*member.type->instance);
      reference.set(value, reference.expected()->create());
    } else if (member.type == &TypeFor<GameSlice::eErrorCode>::type) {
      *static_cast<GameSlice::eErrorCode*>(value) = GameSlice::eErrorCode::SUCCESS;
    } else if (member.name == "ret" && member.type->kind == Kind::Bool) {
      *static_cast<bool*>(value) = true;
    }
  }
  return out;
}
