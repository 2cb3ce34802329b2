/*
 * Lets guests talk in the public channel and checks who hears what and when the server refuses.
 * Join gets the channel's address from the game server, enters the room and turns its pushes into
 * lines of text; Say and Whisper send through that room and return the code. A push may arrive
 * later than the answer to the call that caused it, so the tests wait for lines before they
 * compare them.
 */
#include "protocol/Chat.h"
#include "rpc/encoding/Exceptions.h"
#include "server/Rivals.h"
#include "tests/multiplayer/Guests.h"

using namespace ChannelSlice;
using Code = GameSlice::eErrorCode;

class ChatRoomsTest : public GuestsTest {
 protected:
  void Join(Guest& guest) {
    const auto out = Ask<GameSlice::GameServer::JoinPublicChannel>(guest, {guest.token, 1, guest.uid});
    ASSERT_TRUE(Enter(guest, kPublicRoom, out.channel_room, [&guest](Servant& pushes) {
      // One generic handler serves both C and OnWhisper, since both carry player_name and msg;
      // only the word in front differs.
      const auto hear = [&guest](const char* kind) {
        return [&guest, kind](const auto& in) {
          guest.heard.push_back(fmt::format("{} {}: {}", kind, in.player_name, in.msg));
        };
      };
      pushes.On<PublicCallback::C>(hear("says"));
      pushes.On<PublicCallback::OnWhisper>(hear("whispers"));
      pushes.On<PublicCallback::OnClosed>(
          [&guest](const auto& in) { guest.heard.push_back(in.duplicated ? "another login" : "closed"); });
    }));
  }
  Code Say(const Guest& guest, const std::string& text) {
    return Call<PublicChannelRoom::C>(guest.room->Room(), {"", text}).ret;
  }
  Code Whisper(const Guest& guest, std::int64_t to, const std::string& text) {
    return Call<PublicChannelRoom::Whisper>(guest.room->Room(), {"", to, text}).ret;
  }
};

TEST_F(ChatRoomsTest, PlayersHearEachOther) {
  Guest mina = SignIn("Mina"), jo = SignIn("Jo"), away = SignIn("Away");
  Join(mina);
  Join(jo);
  EXPECT_EQ(Say(mina, "hello"), Code::SUCCESS);
  EXPECT_EQ(Whisper(mina, jo.uid, "psst"), Code::SUCCESS);
  EXPECT_EQ(Whisper(jo, away.uid, "psst"), Code::NOT_LOGIN_USER);
  EXPECT_TRUE(Await([&] { return jo.heard.size() == 2; }));
  EXPECT_EQ(jo.heard, (std::vector<std::string>{"says Mina: hello", "whispers Mina: psst"}));
  // Mina's own words don't come back to her.
  EXPECT_TRUE(mina.heard.empty());

  // Who says too much has to wait.
  int said = 0;
  while (Say(jo, "and") == Code::SUCCESS) ++said;
  // Four calls succeed and the fifth is refused, which ends the loop. Ten seconds later Jo may
  // speak again.
  EXPECT_EQ(said, 4);
  PassTime(10);
  EXPECT_EQ(Say(jo, "so"), Code::SUCCESS);

  // Nobody but they know these rooms.
  const auto stranger = Global::NetworkManager()->RoomAt(fmt::format("0/public:tcp -h 127.0.0.1 -p {}", server.port()));
  EXPECT_THROW(Call<PublicChannelRoom::C>(stranger, {"", "hello"}), Rpc::ObjectNotExistException);
}

TEST_F(ChatRoomsTest, ASecondSignInEndsTheFirst) {
  Guest mina = SignIn("Mina");
  Join(mina);
  const Guest again = SignIn("Mina");
  EXPECT_EQ(again.uid, mina.uid);
  EXPECT_TRUE(Await([&] { return !mina.heard.empty(); }));
  EXPECT_EQ(mina.heard, std::vector<std::string>{"another login"});
  // The old room object is gone from the server, so the call throws instead of returning a code.
  EXPECT_THROW(Say(mina, "hello"), Rpc::ObjectNotExistException);
}

TEST_F(ChatRoomsTest, RivalsAreCompany) {
  Guest mina = SignIn("Mina");
  Join(mina);
  const auto online = Call<PublicChannelRoom::GetOnlineUsers>(
      mina.room->Room(), {std::vector<std::int64_t>{mina.uid, kFirstRival, kFirstRival + 1, 77}});
  // Not every rival is online: the first is left out and the second is reported like a player.
  EXPECT_EQ(std::vector(online.ret.begin(), online.ret.end()), (std::vector<std::int64_t>{mina.uid, kFirstRival + 1}));
  EXPECT_EQ(Whisper(mina, kFirstRival + 1, "hi"), Code::SUCCESS);
  // The rival answers after a while. Its words aren't fixed, so only the kind of line is checked.
  PassTime(6);
  EXPECT_TRUE(Await([&] { return !mina.heard.empty(); }));
  EXPECT_TRUE(mina.heard[0].starts_with("whispers ")) << mina.heard[0];
}
