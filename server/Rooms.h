#pragma once
#include "server/Services.h"

// The objects "battle", "public" and "guild": the battle room and the two chat rooms. A client is in a room once it has
// registered to be called back, until its connection ends; the others hear of both, and of what it says. The number of
// its connection is also the player's uid and the id of his character in the scene.
class Rooms {
 public:
  using Send =
      std::function<void(int connection, const Rpc::Identity& object, const ::Operation& push, const void* in)>;
  explicit Rooms(Send send) : send_(std::move(send)) {}

  void Received(const ReceivedCall& call);
  void Left(int connection);
  void Push(const ::Operation& push, const void* in) { Tell(0, push, in); }  // to everybody in that room

 private:
  struct Member {
    int connection;
    Rpc::Identity object;
    std::string_view callbacks;  // the interface of the object
  };

  void Join(const Member& member);
  void Relay(const ReceivedCall& call);
  // To the others in that room, or to one of them.
  template <class Op>
  void Tell(int speaker, const typename Op::In& in, std::int64_t listener = 0) {
    Tell(speaker, Op::info, &in, listener);
  }
  void Tell(int speaker, const ::Operation& push, const void* in, std::int64_t listener = 0);

  const Send send_;
  std::vector<Member> members_;
};
