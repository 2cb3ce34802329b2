/*
 * Runs a client world and a server in one process and lets a test act as several players. The
 * constructor connects accounts and server, boots the client and gets the proxy of the game
 * server; SignIn then makes a Guest, Ask sends requests in that guest's name, and Enter opens a
 * room for it. Whatever has to wait goes through Await, which runs the client's frames meanwhile.
 */
#pragma once
#include "core/DataManager.h"
#include "multiplayer/RoomConnection.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "server/Accounts.h"
#include "server/StandInServer.h"
#include "tests/core/Boot.h"

#include <atomic>
#include <thread>

// Several players who sign in to one server, each with a connection to a room. One client plays them all.
class GuestsTest : public BootTest {
 protected:
  struct Guest {
    std::int64_t uid = 0, token = 0;
    std::unique_ptr<RoomConnection> room = {};
    std::vector<std::string> heard = {};
  };

  explicit GuestsTest(AccountSettings settings = {}) : accounts(Completed(std::move(settings))) {
    accounts.Serve(server);
    Global::ManagerMakers = AllManagers();
    const auto root = SceneObject::Create("Global");
    root->Add<NetworkManagerSetting>()->RepeatTimeout = 0;
    Boot(root);
    game = Global::NetworkManager()->RoomAt(fmt::format("G:tcp -h 127.0.0.1 -p {}", server.port()));
  }

  bool Await(const std::function<bool()>& condition) {
    // At most 5'000 frames, with a real millisecond after each for the server to work in. The
    // condition is checked before each frame and once more at the end, so it must bear repeated
    // calls.
    for (int frame = 0; frame < 5'000 && !condition(); ++frame) {
      world.RunFrame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }

  // Throws what the call has failed by.
  template <class Op>
  typename Op::Out Call(const Rpc::ObjectPrx& object, typename Op::In in) {
    typename Op::Out out{};
    std::exception_ptr failure;
    const auto wait = Rpc::Call<Op>(
        object, std::move(in), [&](const auto& answer) { out = answer; }, [&](auto error) { failure = error; });
    Await([&] { return !wait->keepWaiting(); });
    // Thrown here, in the test's own flow, and not from the callback inside a frame.
    if (failure) std::rethrow_exception(failure);
    return out;
  }
  // An operation of the game server, by that player.
  template <class Op>
  typename Op::Out Ask(const Guest& guest, typename Op::In in) {
    // Decided at compile time: a request type without lui is sent just as the test wrote it.
    if constexpr (requires { in.lui; }) {
      in.access_token = guest.token;
      in.uid = guest.uid;
    }
    return Call<Op>(game, std::move(in));
  }

  Guest SignIn(const std::string& name, int characterId = 1) {
    using namespace GameSlice::GameServer;
    // The session from the login opens the three calls after it, which create the character, look
    // up its uid and fetch the token. The answer to the creation isn't looked at, so signing in
    // twice under one name ends at the same uid.
    const std::string session = Call<PkvalLogin2>(game, {fmt::format(R"({{"username": "{}"}})", name), true}).session;
    Call<CreateCharacter>(game, {session, 1, 1, "", "", characterId, name, {}, {}});
    Guest guest;
    guest.uid = Call<GameSlice::GameServer::ServerInfo>(game, {session, 1, 1, "", ""}).server_info_list[0]->uid;
    guest.token = Call<LoginCharacter>(game, {session, 1, 1, "", "", guest.uid, {}}).out_access_token;
    return guest;
  }

  bool Enter(Guest& guest, const RoomKind& kind, const std::string& address, RoomConnection::Bind bind) {
    guest.room = std::make_unique<RoomConnection>(kind, *Global::NetworkManager()->Setting(), std::move(bind));
    const Task opening = StartTask(Global::NetworkManager()->Setting(), guest.room->Open(address));
    Await([&] { return !opening.IsRunning(); });
    return static_cast<bool>(guest.room->Room());
  }

  void PassTime(double seconds) { now += TimeSpan::Seconds(seconds).Ticks(); }

  // Declared before the accounts, whose clock reads it, so it is made earlier and destroyed later.
  // Being atomic, it can be read on another thread while PassTime writes.
  std::atomic<std::int64_t> now = DateTime(2026, 12, 23, 12).Ticks();
  Accounts accounts;
  StandInServer server;
  Rpc::ObjectPrx game;

 private:
  AccountSettings Completed(AccountSettings settings) {
    settings.tables = CONTENT_FOLDER "/tables";
    settings.developmentLogin = true;
    settings.clock = [this] { return DateTime(now); };
    return settings;
  }
};
