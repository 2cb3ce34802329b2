#include "protocol/Servant.h"

#include "engine/World.h"
#include "protocol/BattleRoom.h"
#include "protocol/Chat.h"
#include "protocol/Matches.h"
#include "rpc/bridge/Call.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/invocation/Communicator.h"
#include "server/StandInServer.h"
#include "tests/protocol/Filler.h"

#include <gtest/gtest.h>

namespace GameCallback = ChannelSlice::GameCallback;
namespace GameChannelRoom = ChannelSlice::GameChannelRoom;
namespace GuildCallback = ChannelSlice::GuildCallback;
namespace GuildChannelRoom = ChannelSlice::GuildChannelRoom;
namespace PublicCallback = ChannelSlice::PublicCallback;
namespace PublicChannelRoom = ChannelSlice::PublicChannelRoom;

namespace {

// Drops all lines, so that the calls refused on purpose don't fill the test output.
struct Silence : Rpc::Logger {
  void trace(std::string_view, std::string_view) override {}
  void warning(std::string_view) override {}
  void error(std::string_view) override {}
};

// A client whose frames run while it waits for something.
class Game {
 public:
  // The delegator must be registered before its instance is asked for. The callback notes only
  // where a fault arose, since the tests compare these names and not the exceptions. It uses
  // mutex_ and faults_, which are declared before world_ and communicator_ and so are destroyed
  // after them.
  Game() {
    RegisterComponent<CoroutineDelegator>();
    CoroutineDelegator::Instance()->Init([this](std::string_view source, std::exception_ptr) {
      const std::lock_guard lock(mutex_);
      faults_.emplace_back(source);
    });
  }

  // Returns true as soon as the condition holds, and checks it before the first frame, so a
  // condition already met costs nothing. After 10,000 frames, which is at least ten seconds of
  // sleeping, it gives up and returns false.
  template <class Condition>
  bool Await(Condition condition) {
    for (int i = 0; i < 10'000; ++i) {
      if (condition()) return true;
      world_.RunFrame(0.01);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }

  // With a connection of its own.
  Rpc::ObjectPrx Room(std::uint16_t port, std::string_view name) {
    // A connection id that differs for each call keeps the communicator from sharing one
    // connection between two rooms on the same port.
    return communicator_.stringToProxy(fmt::format("{}:tcp -h 127.0.0.1 -p {}", name, port))
        .rpc_connectionId(std::to_string(++rooms_));
  }
  // Runs frames until the attempt is over. If no connection has arrived by then, be it through
  // failure or because the time ran out, result is still empty and the exception ends the test.
  std::shared_ptr<RpcInternal::Connection> Connect(const Rpc::ObjectPrx& room) {
    std::shared_ptr<RpcInternal::Connection> result;
    const auto wait = Rpc::rpc_getConnectionAsync(room, [&](const auto& connection) { result = connection; }, {});
    Await([&] { return !wait->keepWaiting(); });
    if (!result) throw std::runtime_error("The room can't be reached.");
    return result;
  }
  // Waits for the call to finish, so that the room has dealt with the identity before a test
  // pushes anything to it.
  template <class RegistNotify>
  void Register(const Rpc::ObjectPrx& room, const Rpc::Identity& identity) {
    const auto wait = Rpc::Call<RegistNotify>(room, {identity}, {}, {});
    Await([&] { return !wait->keepWaiting(); });
  }

  std::vector<std::string> TakeFaults() {
    const std::lock_guard lock(mutex_);
    // Leaves the list empty, so the next look shows only faults that came later.
    return std::exchange(faults_, {});
  }

 private:
  std::mutex mutex_;
  std::vector<std::string> faults_;
  int rooms_ = 0;
  World world_;
  Rpc::Communicator communicator_{
      {.properties = {}, .logger = std::make_shared<Silence>(), .classes = ProtocolClasses()}};
};

const Rpc::Identity kMe{"1", ""};

// OnJoin with a record of another class.
struct WrongJoin {
  struct In {
    std::int64_t room_index = 0, uid = 0;
    // Filled from the start, so a call with default values already carries the record of the wrong
    // class.
    std::shared_ptr<GameSlice::MultiPlayerInfo> player_info = std::make_shared<GameSlice::MultiPlayerInfo>();
    static const Type description;
  };
  static const ::Operation info;
};
constexpr Member wrongJoin[] = {MEMBER(WrongJoin::In, room_index), MEMBER(WrongJoin::In, uid),
                                MEMBER(WrongJoin::In, player_info)};
// The order of these definitions matters: the table of members is a constant, the description is
// built from it, and info below comes last.
const Type WrongJoin::In::description = StructType<WrongJoin::In>(wrongJoin);
const ::Operation WrongJoin::info{"", "OnJoin", {}, ValuesOf<WrongJoin::In>(), ValuesOf<Nothing>()};

}  // namespace

// For each of three rooms, every push of the callback interface is filled, sent and compared with
// what the handler received. The counts are fixed by hand, so an operation added to or missing
// from an interface fails here until its row is changed.
TEST(Servant, HearsEveryPushWithItsValues) {
  const struct {
    const char* room;
    std::string_view callbacks;
    void (Game::*enter)(const Rpc::ObjectPrx&, const Rpc::Identity&);
    std::size_t count;
  } rows[] = {
      {"battle", GameCallback::P::info.interfaceId, &Game::Register<GameChannelRoom::RegistNotify>, 61},
      {"public", PublicCallback::P::info.interfaceId, &Game::Register<PublicChannelRoom::RegistNotify>, 14},
      {"guild", GuildCallback::P::info.interfaceId, &Game::Register<GuildChannelRoom::RegistNotify>, 5},
  };
  // Joins name and bytes, so that one comparison of texts covers which push arrived, its values
  // and the order of arrival.
  const auto text = [](const ::Operation& push, const void* in) {
    return fmt::format("{} {:02x}", push.name, fmt::join(Written(push.in, in, Rpc::Util::Encoding_1_1), ""));
  };
  StandInServer server;
  Game game;
  for (const auto& row : rows) {
    const Rpc::ObjectPrx room = game.Room(server.port(), row.room);
    Servant servant(game.Connect(room), kMe, row.callbacks);
    (game.*row.enter)(room, kMe);

    std::vector<std::string> sent, heard;
    for (const ::Operation* push : AllOperations()) {
      if (push->interfaceId != row.callbacks) continue;
      // push is captured by value because the loop changes it before the handlers have all run,
      // while heard has to be shared and is captured by reference.
      servant.On(*push, [&, push](const void* in) { heard.push_back(text(*push, in)); });
      const auto in = push->in.create();
      Filler().Fill(push->in.type, in.get(), 5);  // so deep that no list lacks an element
      server.Push(*push, in.get());
      sent.push_back(text(*push, in.get()));
    }
    EXPECT_EQ(sent.size(), row.count);
    // No frame has run since the first push was sent. If some never arrive, the wait runs out and
    // the comparison below shows which ones.
    game.Await([&] { return heard.size() == sent.size(); });
    EXPECT_EQ(heard, sent);
  }
  const auto replies = server.GetTraffic().replies;
  // Both sides are signed, as count returns a signed number.
  EXPECT_EQ(std::ranges::count(replies, ReplyStatus::Ok), std::ssize(replies));
}

TEST(Servant, RefusesWhatIsNotForIt) {
  StandInServer server;
  Game game;
  const auto room = game.Room(server.port(), "battle");
  // Optional, so that the test can end the servant while its connection and the server live on.
  std::optional<Servant> servant(std::in_place, game.Connect(room), kMe, GameCallback::P::info.interfaceId);
  int heard = 0;
  // Handlers are set even for operations of other interfaces. A refusal below thus can't come from
  // a missing handler, and heard staying at 0 proves that no refused call got through.
  for (const ::Operation* push : AllOperations()) servant->On(*push, [&](const void*) { ++heard; });

  // Sends one call and returns the status of its reply. The number of replies is taken before the
  // call, so that an earlier reply isn't mistaken for the new one. The operation comes in as an
  // empty tag argument, which lets the compiler deduce it.
  const auto call = [&]<class Op>(std::type_identity<Op>, typename Op::In in, const Rpc::Identity& object = kMe) {
    const std::size_t before = server.GetTraffic().replies.size();
    server.Call<Op>(object, in, true);
    game.Await([&] { return server.GetTraffic().replies.size() > before; });
    return server.GetTraffic().replies.back();
  };
  constexpr std::type_identity<GameCallback::OnStartGame> start;
  // An identity has to match in both parts: first the name differs, then only the category.
  EXPECT_EQ(call(start, {1}, {"2", ""}), ReplyStatus::ObjectNotExist);
  EXPECT_EQ(call(start, {1}, {"1", "1"}), ReplyStatus::ObjectNotExist);
  EXPECT_EQ(call(std::type_identity<PublicCallback::OnKickOut>(), {}), ReplyStatus::OperationNotExist);
  EXPECT_EQ(call(std::type_identity<GameChannelRoom::NB>(), {}), ReplyStatus::OperationNotExist);
  // GameCallback has a P as well, so the name is found, but the parameters of the other interface
  // don't fit it. The two calls of OnJoin fail in the same way, one with a record of the wrong
  // class and one with default values.
  EXPECT_EQ(call(std::type_identity<PublicCallback::P>(), {1}), ReplyStatus::UnknownLocalException);
  EXPECT_EQ(call(std::type_identity<WrongJoin>(), {}), ReplyStatus::UnknownLocalException);
  EXPECT_EQ(call(std::type_identity<GameCallback::OnJoin>(), {}), ReplyStatus::UnknownLocalException);
  // Each of the seven refused calls has left one fault, named after the operation that was asked
  // for, in the order of the calls.
  EXPECT_EQ(game.TakeFaults(),
            (std::vector<std::string>{"Servant.OnStartGame", "Servant.OnStartGame", "Servant.OnKickOut", "Servant.NB",
                                      "Servant.P", "Servant.OnJoin", "Servant.OnJoin"}));
  EXPECT_EQ(heard, 0);

  EXPECT_EQ(call(start, {1}), ReplyStatus::Ok);
  // The reply may be there before the handler has run, so the effect is awaited separately.
  EXPECT_TRUE(game.Await([&] { return heard == 1; }));
  std::size_t revived = 0;  // an empty record takes nobody else with it
  servant->On<GameCallback::OnPlayerRevival>([&](const auto& in) { revived = in.list.size(); });
  call(std::type_identity<GameCallback::OnPlayerRevival>(),
       {{nullptr, std::make_shared<GameSlice::MultiPlayerInfo>()}});
  EXPECT_TRUE(game.Await([&] { return revived == 1; }));
  servant.reset();
  EXPECT_EQ(call(start, {1}), ReplyStatus::ObjectNotExist);
}

// Two servants share a server and an interface but have different identities and connections. A
// call for the first is sent over both connections: only the first hears it, and the other
// connection still replies. Heartbeat and close are then heard in the order in which the server
// caused them.
TEST(Servant, IsReachedOverItsOwnConnectionOnly) {
  StandInServer server;
  Game game;
  const auto make = [&] { return game.Connect(game.Room(server.port(), "battle")); };
  std::string events;
  Servant mine(make(), kMe, GameCallback::P::info.interfaceId);
  Servant other(make(), {"2", ""}, GameCallback::P::info.interfaceId);
  mine.On<GameCallback::OnStartGame>([&](const auto& in) { events += fmt::format("start {}, ", in.room_index); });
  other.On<GameCallback::OnStartGame>([&](const auto&) { events += "other, "; });
  server.Call<GameCallback::OnStartGame>(kMe, {7}, true);  // over both
  // Two replies show that both connections have answered; the second condition is needed because
  // the handler may run later than its reply.
  game.Await([&] { return server.GetTraffic().replies.size() == 2 && !events.empty(); });

  mine.OnHeartbeat([&] { events += "heartbeat, "; });
  mine.OnClosed([&] { events += "closed"; });
  server.SendHeartbeat();
  server.Cut();
  game.Await([&] { return events.ends_with("closed"); });
  EXPECT_EQ(events, "start 7, heartbeat, closed");
}
