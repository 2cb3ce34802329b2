#include "core/DataManager.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "server/StandInServer.h"
#include "tests/core/Boot.h"

using GameSlice::GameServer::MailBoxOpen;
using Code = GameSlice::eErrorCode;

using RequestEngineTest = BootTest;

// Which code leads where, with handlers for failure and success only.
TEST_F(RequestEngineTest, EachResultEndsInOneAnswer) {
  struct Case {
    std::vector<int> codes;  // of the tries
    const char* heard;
  };
  const Case cases[] = {
      {{1}, "loading, SUCCESS free, done"},         {{0}, "loading, FAILURE free, done"},
      {{11, 11, 1}, "loading, SUCCESS free, done"}, {{5}, "loading, done, exception 5"},
      {{10}, "loading, done, message, login"},      {{8000}, "loading, done, message, login"},
      {{8001}, "loading, done, message"},           {{8002}, "loading, done, message"},
  };
  Global::ManagerMakers = AllManagers();
  const auto root = Boot();
  NetworkManager& network = *Global::NetworkManager();
  StandInServer server;
  network.NetworkHostSetting("127.0.0.1", server.port());
  EXPECT_THROW(network.NetworkHostSetting("a\" -p 1:tcp -h \"b", 1), std::invalid_argument);
  for (const Case& test : cases) {
    std::string heard;
    const auto tries = std::make_shared<std::atomic<std::size_t>>(0);
    server.On<MailBoxOpen>([tries, codes = test.codes](const auto&) {
      auto out = StandInServer::Success<MailBoxOpen>();
      out.ret = static_cast<Code>(codes.at((*tries)++));
      return out;
    });
    network.ShowLoading = {root, [&](bool isShown) { heard += isShown ? "loading" : ", done"; }};
    network.ShowMessage = {root, [&](const std::string&, const std::function<void()>& confirmed) {
                             heard += ", message";
                             if (confirmed) confirmed();
                           }};
    network.LoadLoginScene = {root, [&] { heard += ", login"; }};
    const auto request = std::make_shared<NetworkCommunicator>();
    request->packet = "MailBoxOpenAsync";
    request->networkAction = [](const Rpc::ObjectPrx& session, const std::shared_ptr<NetworkCommunicator>& self) {
      return Rpc::Call<MailBoxOpen>(
          session, {}, [self](const auto& out) { self->Communication_rtn = out.ret; },
          [self](const std::exception_ptr& failure) { self->Communication_excb = failure; });
    };
    const auto answer = [&](const char* name) {
      return [&, name] { heard += std::string(", ") + name + (network.IsNotworkProcessing() ? " busy" : " free"); };
    };
    request->conditions = {{Code::FAILURE, answer("FAILURE")}, {Code::SUCCESS, answer("SUCCESS")}};
    request->exceptionAction = [&](Code code, const std::exception_ptr&) {
      heard += ", exception " + std::to_string(static_cast<int>(code));
    };
    network.NetworkCommunication(request);
    network.NetworkCommunication(request);  // dropped
    for (int frame = 0; frame < 3000 && network.IsNotworkProcessing(); ++frame) {
      world.RunFrame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(heard, test.heard) << test.codes[0];
    EXPECT_EQ(*tries, test.codes.size());
  }
}

TEST_F(RequestEngineTest, ACharacterIsMadeSignsInAndOut) {
  using namespace GameSlice::GameServer;
  Global::ManagerMakers = AllManagers();
  const auto root = Boot();
  NetworkManager& network = *Global::NetworkManager();
  DataManager& data = *Global::DataManager();
  StandInServer server;
  network.NetworkHostSetting("127.0.0.1", server.port());
  server.On<CreateCharacter>([](const auto& in) {
    auto out = StandInServer::Success<CreateCharacter>();
    const auto character = std::make_shared<GameSlice::DisplayGameServerInfo>();
    character->uid = 7;
    character->nick_name = in.nick_name;
    out.server_info_list = {character};
    return out;
  });
  server.On<LoginCharacter>([](const auto& in) {
    auto out = StandInServer::Success<LoginCharacter>();
    out.game_tables->uid = in.uid;
    out.game_tables->nick_name = "Mina";
    out.out_access_token = 987654321;
    return out;
  });
  std::string heard;
  const auto hear = [&](bool succeeded) { heard += succeeded ? "yes " : "no "; };
  const RequestFailed failed{root, [&](Code, const std::exception_ptr&) { heard += "failed "; }};
  const auto wait = [&] {
    for (int frame = 0; frame < 3000 && network.IsNotworkProcessing(); ++frame) {
      world.RunFrame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  };
  network.RequestGameServerInfo({root, hear}, failed);
  wait();
  EXPECT_TRUE(data.DisplayGameServerInfos.empty());
  network.RequestCreateCharacter(1, "Mina", {}, network.GetLogInfo(), {root, hear}, failed);
  wait();
  ASSERT_EQ(data.DisplayGameServerInfos.size(), 1u);
  data.InitGameDataTables();
  data.GameDataTable()->uid = data.DisplayGameServerInfos[0]->uid;
  const Callback<bool, std::int64_t> signedIn{root, [&](bool succeeded, std::int64_t) { hear(succeeded); }};
  network.RequestLoginCharacter(signedIn, failed);
  wait();
  EXPECT_EQ(data.GameDataTable()->nick_name, "Mina");
  EXPECT_EQ(network.Access_token(), 987654321);
  network.RequestLoginCharacter(signedIn, failed);  // refused at once
  const Callback<const std::string&, bool> signedOut{root,
                                                     [&](const std::string&, bool succeeded) { hear(succeeded); }};
  network.RequestLogoutCharacter("LOGOUT_CHARACTER", signedOut, failed);
  wait();
  EXPECT_EQ(heard, "yes yes yes no yes ");
  EXPECT_FALSE(network.HasLoginCharacter);
}
