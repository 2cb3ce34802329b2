#pragma once
#include "protocol/Servant.h"
#include "rpc/bridge/Call.h"

// Which room a connection leads to.
struct RoomKind {
  const ::Operation& anyPush;  // of those that the room makes
  int heartbeat;               // seconds
  Rpc::CallWait (*regist)(const Rpc::ObjectPrx& room, const Rpc::Identity& me, std::function<void()> onResult,
                          Rpc::FailureHandler onFailure);
};
extern const RoomKind kBattleRoom, kPublicRoom, kGuildRoom;

// The client's own connection to a room, over which the room also calls back.
//
//   RoomConnection connection_{kPublicRoom, *this, [this](Servant& pushes) { pushes.On<PublicCallback::C>(...); }};
//   ...
//   co_await connection_.Open(address);
//   Rpc::Call<PublicChannelRoom::C>(connection_.Room(), ...);
//
// It is open once the room has taken the registration. Nothing is left of a failed try, and nothing that comes late
// reaches a newer one. Whoever owns it must outlive it.
class RoomConnection {
 public:
  // `bind` gives each new connection its handlers, all but the one for its end.
  using Bind = std::function<void(Servant& pushes)>;
  RoomConnection(const RoomKind& kind, Component& owner, Bind bind)
      : kind_(kind), owner_(&owner), bind_(std::move(bind)) {}
  ~RoomConnection() { Close(); }
  RoomConnection(const RoomConnection&) = delete;

  // Tries once a second, as long as requests are tried again, and throws why the last try has failed. What was open
  // before is closed.
  Task Open(std::string address);
  void Close();

  // None unless it is open.
  Rpc::ObjectPrx Room() const;

  Callback<> OnLost;  // what was open has ended, and nobody here has closed it

  Ref<Component> TaskOwner() const { return owner_; }

 private:
  struct Attempt;
  Task Try(std::string address);
  void Lose();

  const RoomKind& kind_;
  const Ref<Component> owner_;
  const Bind bind_;
  std::shared_ptr<Attempt> attempt_;  // the present one
};
