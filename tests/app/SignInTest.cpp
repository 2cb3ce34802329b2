#include "app/SignIn.h"

#include "core/DataManager.h"
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/PlayerState.h"
#include "server/ContentServer.h"
#include "server/StandInServer.h"
#include "tests/core/Boot.h"

#include <thread>

using namespace GameSlice::GameServer;

class SignInTest : public BootTest {
 public:
  SignInTest() {
    Global::ManagerMakers = AllManagers();
    const auto root = SceneObject::Create("Global");
    const auto setting = root->Add<NetworkManagerSetting>();
    setting->DevelopmentLogin = true;
    setting->InvocationTimeout = 1500;  // a busy machine answers within it
    setting->RepeatTimeout = 400;
    Boot(root);
    documents.ServeVersion(server.port());
  }

  // Does nothing, or breaks the connections as soon as an operation is called.
  template <class Op>
  void At(const Behaviour& fault) {
    // The fault is set only when the operation arrives, so the steps before it run undisturbed. It
    // belongs to the server and not to the operation, and therefore lasts until Behave is called
    // again.
    server.On<Op>([this, fault](const auto& in) {
      server.Behave(fault);
      auto out = StandInServer::Success<Op>();
      if constexpr (std::same_as<Op, CreateCharacter>) {
        out.server_info_list = {std::make_shared<GameSlice::DisplayGameServerInfo>()};
        out.server_info_list[0]->uid = 7;
      }
      // Echoes the uid that was asked for, so the tables fit whichever character enters.
      if constexpr (std::same_as<Op, LoginCharacter>) out.game_tables->uid = in.uid;
      return out;
    });
  }

  // Both parameters are taken by value, because the coroutine runs on after the call that started
  // it and needs its own address and its own share of the string.
  static Task Try(std::string url, std::shared_ptr<std::string> end) {
    try {
      co_await SignIn(url);
      *end = "signed in";
    } catch (const std::exception& failure) {
      *end = failure.what();
    }
  }
  std::string SignInNow() {
    const auto end = std::make_shared<std::string>();
    Global::StartCoroutine(Try(documents.Url() + "/version", end));
    // An empty result means that the sign-in neither succeeded nor failed within 10,000 frames.
    // The sleep gives the servers real time to answer: at least ten seconds in all, against twenty
    // of the game.
    for (int frame = 0; frame < 10'000 && end->empty(); ++frame) {
      world.RunFrame(0.002);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return *end;
  }

  StandInServer server;
  ContentServer documents{"/nowhere"};
};

TEST_F(SignInTest, ItRecoversFromEachFaultAtEachStep) {
  using Step = void (SignInTest::*)(const Behaviour&);
  // Four steps with three faults each make twelve rounds, and each round signs in twice: once with
  // the fault and once without.
  constexpr std::pair<const char*, Step> steps[] = {{"login", &SignInTest::At<PkvalLogin2>},
                                                    {"characters", &SignInTest::At<GameSlice::GameServer::ServerInfo>},
                                                    {"creation", &SignInTest::At<CreateCharacter>},
                                                    {"entry", &SignInTest::At<LoginCharacter>}};
  const std::pair<const char*, Behaviour> faults[] = {
      {"cut", {.cutAfter = 0}},
      {"silent", {.reply = FrameFault::Missing}},
      {"slow", {.pause = std::chrono::microseconds(50)}},
  };
  const auto reset = [&] {
    for (const auto& [name, step] : steps) (this->*step)({});
    // New handlers alone would leave the last fault in force until one of them is called, and the
    // connection comes before that.
    server.Behave({});
  };
  for (const auto& [stepName, step] : steps) {
    for (const auto& [faultName, fault] : faults) {
      SCOPED_TRACE(fmt::format("{} {}", stepName, faultName));
      reset();
      (this->*step)(fault);
      const std::string end = SignInNow();
      EXPECT_FALSE(end.empty());
      // Only the slow server may still let the player in. The cut and the silent one must end in a
      // failure with a text.
      EXPECT_EQ(end == "signed in", std::string_view(faultName) == "slow") << end;
      // Compares pointers, not text. That works because stepName is copied out of this very array.
      if (stepName == steps[0].first) EXPECT_EQ(end.find("doesn't accept"), end.npos) << "a lost answer is no refusal";
      reset();
      // The slow round has signed in already, so the flag is cleared to let the second attempt
      // start like a first one.
      Global::NetworkManager()->HasLoginCharacter = false;
      EXPECT_EQ(SignInNow(), "signed in");
      SignOut();
      EXPECT_FALSE(Global::NetworkManager()->HasLoginCharacter);
    }
  }
}

TEST_F(SignInTest, ACharacterIsMadeOnlyWhereTheAccountIsKnownToHaveNone) {
  // A failed list says nothing about whether the account has characters, so it must not be taken
  // for an empty one.
  server.On<GameSlice::GameServer::ServerInfo>([](const auto&) {
    auto out = StandInServer::Success<GameSlice::GameServer::ServerInfo>();
    out.ret = GameSlice::eErrorCode::FAILURE;
    return out;
  });
  // Creation would succeed if it were asked for, so the count of calls below is what shows that it
  // wasn't.
  At<CreateCharacter>({});
  EXPECT_NE(SignInNow(), "signed in");
  EXPECT_EQ(std::ranges::count(server.TakeCalls(), &CreateCharacter::info, &ReceivedCall::operation), 0);
}

TEST_F(SignInTest, ACharacterWhoIsJustSigningInIsSignedOutToo) {
  std::atomic<bool> isAsked = false;
  At<CreateCharacter>({});
  server.On<LoginCharacter>([&isAsked](const auto&) {
    isAsked = true;
    return StandInServer::Success<LoginCharacter>();
  });
  Global::StartCoroutine(Try(documents.Url() + "/version", std::make_shared<std::string>()));
  // Stops as soon as the server has been asked to let the character in, so that SignOut meets an
  // entry still under way.
  while (!isAsked) {
    world.RunFrame(0.002);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  SignOut();
  // The logout must have reached the server by the time SignOut returns, and nothing may follow
  // it.
  EXPECT_EQ(server.TakeCalls().back().operation, &LogoutCharacter::info);
}

TEST_F(SignInTest, APhoneSignsInThroughItsPlatformAndNoSecretReachesTheLog) {
  world.thisDevice.platform = Platform::Android;
  server.On<PkvalLogin2>([](const auto& in) {
    // The fixture has switched the development login on, yet a phone must not use it.
    EXPECT_FALSE(in.dev_login);
    EXPECT_NE(in.authJson.find("stand-in-session"), std::string::npos);
    auto out = StandInServer::Success<PkvalLogin2>();
    out.session = "secret-session";
    return out;
  });
  At<CreateCharacter>({});
  server.On<LoginCharacter>([](const auto&) {
    auto out = StandInServer::Success<LoginCharacter>();
    out.out_access_token = 987654321;
    return out;
  });
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  const std::string end = SignInNow();
  Global::NetworkManager()->HasLoginCharacter = false;
  SignInNow();  // knows the token already
  const std::string log = testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr();
  EXPECT_EQ(end, "signed in");
  // Shows that something was logged and captured. Without it the searches for secrets below would
  // also pass on an empty log.
  EXPECT_NE(log.find("market_aid"), std::string::npos);
  // The lambda keeps the former handler in `sdk` before it takes its place, and passes on every
  // call but the one for the proof.
  world.native.call = [sdk = world.native.call](const NativeCall& call) {
    const bool isProof = call.method == "getPropStr" && std::get<std::string>(call.arguments.at(0)) == "PKVAL_JSON";
    // The colon is missing, so this is no valid JSON. The error must be the fixed sentence below
    // and not quote the text.
    return isProof ? R"({"sessionid" "secret"})" : sdk(call);
  };
  EXPECT_EQ(SignInNow(), "The platform's login can't be read.");
  for (const char* secret : {"secret-session", "stand-in-", "987654321"}) {
    EXPECT_EQ(log.find(secret), std::string::npos) << log;
  }
}
