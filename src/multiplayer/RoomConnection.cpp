/*
 * Keeps one registered connection to a room, on which the room's pushes also arrive. Open repeats
 * Try until one succeeds or time is over; each Try replaces the attempt before it. Calls under way
 * share their Attempt, so Close can end it while they still wait, and they find isOver set when
 * they resume. Room gives the proxy only between a successful registration and Close or Lose.
 */
#include "multiplayer/RoomConnection.h"

#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "protocol/BattleRoom.h"
#include "protocol/Chat.h"
#include "rpc/transport/Connection.h"

using namespace ChannelSlice;

template <class RegistNotify>
static Rpc::CallWait Regist(const Rpc::ObjectPrx& room, const Rpc::Identity& me, std::function<void()> onResult,
                            Rpc::FailureHandler onFailure) {
  return Rpc::Call<RegistNotify>(room, {me}, [onResult](const auto&) { onResult(); }, std::move(onFailure));
}

constinit const RoomKind kBattleRoom{GameCallback::P::info, 4, Regist<GameChannelRoom::RegistNotify>};
constinit const RoomKind kPublicRoom{PublicCallback::P::info, 30, Regist<PublicChannelRoom::RegistNotify>};
constinit const RoomKind kGuildRoom{GuildCallback::P::info, 30, Regist<GuildChannelRoom::RegistNotify>};

// Calls that are under way keep it, and find that it is over.
struct RoomConnection::Attempt {
  Rpc::ObjectPrx room;
  std::shared_ptr<RpcInternal::Connection> connection;
  std::optional<Servant> pushes;
  std::exception_ptr failure;
  bool isOpen = false, isOver = false;

  // Works at any stage: the connection may still be missing, and is then closed when it arrives.
  void End() {
    isOpen = false;
    isOver = true;
    pushes.reset();
    if (connection) connection->close(true);
  }
};

Rpc::ObjectPrx RoomConnection::Room() const { return attempt_ && attempt_->isOpen ? attempt_->room : Rpc::ObjectPrx(); }

void RoomConnection::Close() {
  if (const auto attempt = std::exchange(attempt_, nullptr)) attempt->End();
}

// Close comes before OnLost, so that OnLost already finds no room and may open a new attempt.
void RoomConnection::Lose() {
  if (!attempt_->isOpen) return;  // the registration fails by itself
  Close();
  OnLost();
}

Task RoomConnection::Open(std::string address) {
  const double end = Time().sinceStart + Global::NetworkManager()->Setting()->RepeatTimeout / 1000.0;
  for (std::exception_ptr failure;; co_await RealSeconds(1)) {
    try {
      co_await Try(address);
      co_return;
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    // The pause counts too, so that no try starts after the end: with a RepeatTimeout of 10000, a
    // failure after 8.5 seconds leads to a try at 9.5, one after 9 seconds is thrown.
    if (Time().sinceStart + 1 >= end) std::rethrow_exception(failure);
  }
}

Task RoomConnection::Try(std::string address) {
  Close();
  const auto attempt = attempt_ = std::make_shared<Attempt>();
  const auto fail = [attempt](const std::exception_ptr& failure) { attempt->failure = failure; };
  const auto connected = [attempt](const std::shared_ptr<RpcInternal::Connection>& connection) {
    attempt->connection = connection;
    // Close came while the connection was being made; ending the attempt again closes the late
    // arrival.
    if (attempt->isOver) attempt->End();
  };
  attempt->room = Global::NetworkManager()->RoomAt(address);
  co_await Rpc::rpc_getConnectionAsync(attempt->room, connected, fail);
  if (attempt->isOver) co_return;
  if (!attempt->failure) {
    // Ties the proxy to this one connection, so that registration and later calls use the one that
    // the pushes listen on.
    attempt->room = attempt->room.rpc_fixed(attempt->connection);
    attempt->connection->setACM({.timeout = static_cast<double>(kind_.heartbeat),
                                 .close = RpcInternal::ACM::CloseOff,
                                 .heartbeat = RpcInternal::ACM::HeartbeatAlways});
    const Rpc::Identity me = Global::NetworkManager()->NewIdentity();
    // The servant and its handlers are in place before the registration, as the room may push as
    // soon as it knows the identity.
    attempt->pushes.emplace(attempt->connection, me, kind_.anyPush.interfaceId);
    bind_(*attempt->pushes);
    attempt->pushes->OnClosed([this] { Lose(); });
    co_await kind_.regist(attempt->room, me, [attempt] { attempt->isOpen = !attempt->isOver; }, fail);
  }
  // An attempt ended by Close returns quietly, even if its call failed, and Open then stops
  // without another try.
  if (!attempt->failure || attempt->isOver) co_return;
  attempt->End();
  std::rethrow_exception(attempt->failure);
}
