#pragma once
#include "base/DateTime.h"
#include "base/Random.h"
#include "protocol/Chat.h"
#include "server/GameData.h"
#include "server/People.h"
#include "server/StandInServer.h"

#include <deque>

// The public room, where everybody meets, and one for each guild. Who has registered hears the others.
class ChatRooms {
 public:
  ChatRooms(StandInServer& server, People& people, const GameData& data, std::function<DateTime()> clock)
      : server_(server), people_(people), data_(data), clock_(std::move(clock)) {}

  // A call to "public" or "guild" by that player.
  std::shared_ptr<const void> Answer(std::int64_t uid, const ReceivedCall& call);
  void Left(int connection);
  void Dismiss(std::int64_t uid, bool isForAnother);
  void Pass();

  bool IsPresent(std::int64_t uid) const;  // rivals are, though they have no connection
  // To that player over the public room, for all that concerns him: notices, invitations, his guild. Nothing happens
  // where he isn't there.
  template <class Push>
  void Tell(std::int64_t uid, const typename Push::In& in) {
    for (const Guest& guest : guests_) {
      if (guest.uid == uid && guest.guild == 0) Send(guest, Push::info, &in);
    }
  }
  template <class Push>
  void TellAll(const typename Push::In& in) {
    for (const Guest& guest : guests_) {
      if (guest.guild == 0) Send(guest, Push::info, &in);
    }
  }

 private:
  struct Guest {
    std::int64_t uid, guild;  // in whose room he is; 0 is the public one
    int connection;
    Rpc::Identity object;
    std::deque<DateTime> lines = {};  // of the last seconds
  };

  struct Whisper {  // of a rival, who takes his time
    DateTime due;
    std::int64_t from, to;
    std::string text;
  };

  // A line of somebody's in the room where he speaks, or to somebody.
  void Say(std::int64_t uid, std::int64_t guild, const std::string& text);
  void SayTo(std::int64_t listener, std::int64_t uid, const std::string& text);
  void LetRivalsSpeak();
  void Send(const Guest& guest, const ::Operation& push, const void* in) {
    server_.Send(guest.connection, guest.object, push, in, false);
  }

  StandInServer& server_;
  People& people_;
  const GameData& data_;
  const std::function<DateTime()> clock_;
  std::vector<Guest> guests_;
  DateTime toldAt_;  // that the rooms are alive
  DateTime nextLine_;
  std::vector<Whisper> whispers_;
  Random random_;
};
