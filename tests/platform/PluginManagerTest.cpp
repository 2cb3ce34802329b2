#include "platform/PluginManager.h"

#include "core/LogManager.h"
#include "platform/SdkG3d.h"
#include "tests/platform/SdkTest.h"

namespace {

struct PluginManagerTest : SdkTest {
  struct Request {
    const char* name;
    std::function<bool(PluginManager&)> send;
    Lines answered;  // what the SDK gets and the layers above are asked for, until its answer has come
  };
  // The rows are meant to be run in this order on one manager: the second login no longer shows
  // the compact view, and the second end has nothing left to do.
  static std::vector<Request> Requests() {
    const auto login = [](PluginManager& plugin) {
      plugin.SendSdkG3dLogin();
      // Whether the login was accepted is read from the wait for its answer, which is registered
      // only if the request went out.
      return plugin.IsCallBackEventDelegate("OnLoginDone");
    };
    const Lines signedIn = {"> LoginUI",
                            "> kqLogin",
                            "wait",
                            "go on",
                            "OnSdkG3dLogin 0 same",
                            "> setPropStr UIN 10001",
                            "> setPropStr SESSION stand-in-session",
                            "> kqGameLoginSuccess"};
    Lines first = signedIn;  // the compact view shows once
    first.insert(first.end(), {"> setPropStr UIN 10001", "> kqShowCompactView true"});
    return {
        {"login", login, first},
        {"second login", login, signedIn},
        {"is signed in", [](auto& plugin) { return plugin.HasSdkG3dLogin(); }, {}},
        {"has logout", [](auto& plugin) { return plugin.HasSdkG3dLogout(); }, {}},
        {"user centre", [](auto& plugin) { return plugin.SendSdkG3dUserCenter(); }, {"> kqOpenManager"}},
        {"news",
         [](auto& plugin) { return plugin.SendSdkG3dIsVorelUpdated(); },
         {"> kqIsVorelUpdated", "OnSdkG3dIsVorelUpdated 0 true"}},
        {"web view",
         [](auto& plugin) { return plugin.SendSdkG3dWebView("https://example.com"); },
         {"> kqOpenWebView https://example.com", "OnSdkG3dWebViewNativeCall 0 finish"}},
        {"logout",
         [](auto& plugin) { return plugin.SendSdkG3dLogout(); },
         {"> kqLogout", "wait", "go on", "OnSdkG3dLogout 0"}},
        {"leaving without an exit view",
         [](auto& plugin) { return plugin.SendSdkG3dOpenExitView(); },
         {"LOGOUT_CHARACTER_WITH_APP_EXIT"}},
        {"leaving with one",
         [](auto& plugin) {
           // Switched on inside the row, so that the row before it still runs without an exit
           // view.
           plugin.Setting()->StandIn.features = {"FEATURE_EXIT_VIEW"};
           return plugin.SendSdkG3dOpenExitView();
         },
         {"> kqOpenExitView", "LOGOUT_CHARACTER_WITH_APP_EXIT"}},
        {"end", [](auto& plugin) { return plugin.SendSdkG3dOpenExit(true); }, {"> exit", "quit"}},
        {"end again", [](auto& plugin) { return plugin.SendSdkG3dOpenExit(false); }, {}},
    };
  }
  // Delivers a message the way the phone's native side does, by object and method name, then runs
  // a frame of no length so that it is handled without time passing.
  void Say(const std::string& message) {
    world.native.Send("Global", "OnSdkMsgCallback", message);
    world.RunFrame(0);
  }
};

TEST_F(PluginManagerTest, RequestsReachThePhonesSdkAndItsAnswersTheScreens) {
  StartSdk(Platform::Android);
  for (const Request& request : Requests()) {
    EXPECT_TRUE(request.send(*plugin)) << request.name;
    world.RunFrame(0);
    EXPECT_EQ(Take(), request.answered) << request.name;
  }
}

TEST_F(PluginManagerTest, WithoutAStartedSdkRequestsAreRefused) {
  for (const Platform platform : {Platform::Desktop, Platform::IPhone}) {
    SCOPED_TRACE(static_cast<int>(platform));
    // Started once only; the second round just changes the platform under the same manager.
    if (!root) Start(platform);
    world.thisDevice.platform = platform;
    // Being accepted is not the same as being started: on the phone this returns true, yet the
    // requests that follow, with no frame in between, are still refused.
    EXPECT_EQ(plugin->SendSdkG3dInitialize(), platform != Platform::Desktop);
    Take();
    for (const Request& request : Requests()) EXPECT_FALSE(request.send(*plugin)) << request.name;
    // A refused request leaves no trace, neither at the SDK nor in the layers above.
    EXPECT_EQ(Take(), Lines());
  }
  // Whoever reports about the device gets facts all the same.
  EXPECT_EQ(KqHubSdk::Stage3d::SdkG3d::getUdid(), "stand-in-udid");
  EXPECT_EQ(KqHubSdk::Stage3d::SdkG3d::getPropStr("DEVICE_ID"), "stand-in-device");
  // This value is set during a login, and none has taken place here.
  EXPECT_EQ(KqHubSdk::Stage3d::SdkG3d::getPropStr("UIN"), std::nullopt);
}

// Only what the screens and managers hear.
TEST_F(PluginManagerTest, MessagesOfTheSdkBecomeEvents) {
  StartSdk(Platform::Android);
  const auto message = [](const char* type, const char* data, const char* more = "") {
    // Doubled braces are literal ones to fmt. The data goes in as it stands, so a text has to
    // bring its own quotes, while true and [] become a boolean and an array.
    return fmt::format(R"({{"callbackType": "{}", "code": 3, "data": {}{}}})", type, data, more);
  };
  // The spelling of the type matters: "onLogoutDone" becomes an event, whereas "OnLogoutDone" is
  // ignored when no logout has been asked for. The 3 must come through as the event's code.
  const struct {
    std::string text;
    Lines heard;
  } cases[] = {
      {message("OnLoginDone", R"("x")"), {"OnSdkG3dUserCenterLogin 3 x same"}},  // nobody has asked for it
      {message("onLogoutDone", R"("")"), {"OnSdkG3dUserCenterLogout 3"}},
      {message("OnLogoutDone", R"("")"), {}},
      {message("OnContinue", R"("")"), {"OnSdkG3dContinue 3"}},
      {message("OnLeaveSdk", R"("")"), {"go on", "OnSdkG3dLeave 3"}},
      {message("OnExitView", R"("")"), {"LOGOUT_CHARACTER_WITH_APP_EXIT"}},
      {message("OnShare", "true"), {"OnSdkG3dShare 3 true"}},
      {message("OnReceivedNotification", "false"), {"OnSdkG3dNotification 3 false"}},
      {message("OnExtendFuncCall", R"("{}")"), {"OnSdkG3dExtendFuncCall 3 {}"}},
      {message("OnQueryFriendList", "[]"), {}},
      {message("OnWebViewNativeCall", R"("finish")", R"(, "action": "")"), {}},  // no page is open
      // These are faulty.
      {message("OnShare", R"("true")"), {}},
      {R"({"callbackType": "OnContinue", "code": "stand-in-session", "data": ""})", {}},
      {R"({"callbackType": "OnContinue", "code": 1})", {}},
      {R"({"callbackType": "OnContinue", "data": stand-in-session)", {}},
  };
  for (const auto& test : cases) {
    Say(test.text);
    Lines heard = Take();
    std::erase_if(heard, [](const std::string& line) { return line.starts_with("> "); });
    EXPECT_EQ(heard, test.heard) << test.text;
  }
  // One for each of the four faulty messages. Those that are merely ignored, such as the friend
  // list, are not errors.
  EXPECT_EQ(errors.size(), 4u);

  // These two come as method names of their own with no text, not as JSON through the usual
  // callback.
  world.native.Send("Global", "KQ_NOTIFICATION_REGISTER", "");
  world.native.Send("Global", "KQ_NOTIFICATION_CLOSE_MANAGERVIEW", "");
  world.RunFrame(0);
  EXPECT_EQ(Take(), (Lines{"OnSdkG3dNotificationFunCall 0 KQ_NOTIFICATION_REGISTER", "go on",
                           "OnSdkG3dNotificationFunCall 0 KQ_NOTIFICATION_CLOSE_MANAGERVIEW"}));
}

TEST_F(PluginManagerTest, APageInTheWebViewSaysWhenItIsDone) {
  StartSdk(Platform::IPhone);
  plugin->Setting()->StandIn.mood = StandInMood::Silent;
  // Only the last page is done: its action is "finished" and its data is a text, which is passed
  // on. Neither another action, nor none, nor data that is an object will do.
  const std::pair<const char*, Lines> cases[] = {
      {R"("data": "more", "action": "next")", {}},
      {R"("data": "finish")", {}},
      {R"("data": {"finish": 1}, "action": "finish")", {}},
      {R"("data": "7", "action": "finished")", {"OnSdkG3dWebViewNativeCall 0 7"}},
  };
  for (const auto& [parts, expected] : cases) {
    // Each case opens the page anew, since a message without an open page is ignored whatever it
    // says.
    plugin->SendSdkG3dWebView("https://example.com");
    Take();
    Say(fmt::format(R"({{"callbackType": "OnWebViewNativeCall", "code": 0, {}}})", parts));
    EXPECT_EQ(Take(), expected) << parts;
  }
}

TEST_F(PluginManagerTest, ALoginThatTheSdkDoesntAnswerEndsSoonAfterThePlayerIsBack) {
  StartSdk(Platform::Android);
  const struct {
    StandInMood mood;
    Lines asked, afterwards;
  } cases[] = {
      {StandInMood::Silent, {"> LoginUI", "> kqLogin", "wait"}, {"go on", "OnSdkG3dTimeOut -100"}},
      {StandInMood::Throwing, {}, {}},
  };
  for (const auto& test : cases) {
    plugin->Setting()->StandIn.mood = test.mood;
    plugin->SendSdkG3dLogin();
    // A whole minute passes without a timeout, because the limit does not run while the player may
    // still be busy in the SDK's view.
    world.RunFrame(60);
    EXPECT_EQ(Take(), test.asked);
    world.Focus(true);
    world.RunFrame(60);  // the first frame counts the time away
    // 16 frames of 0.1 make 1.6 seconds, which is still too early; the two after them make 1.8,
    // and by then the login has been given up.
    for (int frame = 0; frame < 16; ++frame) world.RunFrame(0.1);
    EXPECT_EQ(Take(), Lines());
    for (int frame = 0; frame < 2; ++frame) world.RunFrame(0.1);
    EXPECT_EQ(Take(), test.afterwards);
  }
  // From the login that threw; the silent one is no error.
  EXPECT_EQ(errors.size(), 1u);
  plugin->Setting()->StandIn.mood = StandInMood::Answering;
  Say(R"({"callbackType": "OnLoginDone", "code": 0, "data": ""})");  // late, but the player is signed in
  // Nobody waits for the answer any longer, so it arrives as a login from the user centre instead
  // of OnSdkG3dLogin.
  EXPECT_EQ(Take().at(0), "OnSdkG3dUserCenterLogin 0 same");
}

TEST_F(PluginManagerTest, AFailedLoginCanBeTriedAgainAtOnce) {
  StartSdk(Platform::IPhone);
  plugin->Setting()->StandIn.mood = StandInMood::Failing;
  // Asks again from inside the handler of the failure. That only works if the first login has been
  // put away before its event is handed out; otherwise the second would be refused as still
  // running.
  plugin->NotifyToEventHandler = {root, [this](const PluginManager::SdkEvent& event) {
                                    heard.push_back(fmt::format("{} {}", event.name, event.code));
                                    plugin->Setting()->StandIn.mood = StandInMood::Answering;
                                    if (event.code != 0) plugin->SendSdkG3dLogin();
                                  }};
  plugin->SendSdkG3dLogin();
  world.RunFrame(0);
  // Drops the lines of the failed attempt. The next frame brings the answer to the second.
  Take();
  world.RunFrame(0);
  const Lines heard = Take();
  EXPECT_EQ((Lines{heard.begin(), heard.begin() + 2}), (Lines{"go on", "OnSdkG3dLogin 0"}));
}

TEST_F(PluginManagerTest, ALoginTellsWhoItIsUntilTheLogout) {
  StartSdk(Platform::IPhone);
  // Returns what the manager tells after a login with this type. The types 1 and 2 come back as
  // text, but 4 gives an empty one, just as after a logout.
  const auto authTypeAfterLogin = [this](int authType) {
    plugin->Setting()->StandIn.authType = authType;
    plugin->SendSdkG3dLogin();
    world.RunFrame(0);
    return plugin->HubSDKAuthType();
  };
  EXPECT_EQ(authTypeAfterLogin(2), "2");
  EXPECT_EQ(plugin->HubSDKUID(), "stand-in-udid");
  EXPECT_EQ(Json::parse(plugin->PkvalJson())["sessionid"], "stand-in-session");
  Take();
  // Another device id makes the next login report "new" instead of "same".
  plugin->Setting()->StandIn.udid = "other";
  EXPECT_EQ(authTypeAfterLogin(4), "");
  EXPECT_TRUE(std::ranges::count(Take(), "OnSdkG3dLogin 0 new"));
  EXPECT_EQ(authTypeAfterLogin(1), "1");
  plugin->SendSdkG3dLogout();
  world.RunFrame(0);
  EXPECT_EQ(plugin->HubSDKAuthType(), "");
}

TEST_F(PluginManagerTest, TheNextRunKnowsThatTheCompactViewHasShown) {
  StartSdk(Platform::IPhone);
  plugin->SendSdkG3dLogin();
  world.RunFrame(0);
  // The first line is the version of the file, the second whether the compact view has shown.
  EXPECT_EQ(world.files.ReadData("PluginSettingInfo"), "16102001\n1\n");
  // Ends and starts the same manager with the same settings, so only the file can carry the state
  // over.
  const auto startAgain = [this] {
    plugin->OnAppEnd();
    plugin->OnAppStart(plugin->Setting());
    return plugin->HubSDKCompactState();
  };
  EXPECT_EQ(startAgain(), 1);
  // The saved file still has the old version, so its state is not used and the view counts as not
  // yet shown.
  plugin->Setting()->pluginSettingInfoFileVersion = 16102002;
  EXPECT_EQ(startAgain(), 0);
}

TEST_F(PluginManagerTest, TheBackKeyLeadsBackOrOut) {
  StartSdk(Platform::Android);
  const Ref<SceneObject> page = SceneObject::Create("page"), battle = SceneObject::Create("battle");
  const auto back = [this] {
    world.inputs.keysDown = {27};
    plugin->Update();
    return Take();
  };
  const Lines leaves = {"LOGOUT_CHARACTER_WITH_APP_EXIT"};
  EXPECT_EQ(back(), leaves);
  plugin->OnBackButtonAction = {page, [this] { heard.push_back("back"); }};
  EXPECT_EQ(back(), Lines{"back"});
  // The pause menu takes precedence over the page's action, which stays registered and is used
  // again once the battle is gone.
  plugin->OnPauseMenu = {battle, [this] { heard.push_back("pause menu"); }};
  EXPECT_EQ(back(), Lines{"pause menu"});
  // During the tutorial neither action is used and the key asks to leave, as if nothing were
  // registered.
  Global::IsTutorial_Ing = true;
  EXPECT_EQ(back(), leaves);
  Global::IsTutorial_Ing = false;
  // An action belongs to the object it was registered with, so destroying the object is enough to
  // withdraw it.
  Destroy(battle);
  EXPECT_EQ(back(), Lines{"back"});
  Destroy(page);
  EXPECT_EQ(back(), leaves);
  world.thisDevice.platform = Platform::IPhone;
  EXPECT_EQ(back(), Lines());
}

TEST_F(PluginManagerTest, ALongPauseSignsTheCharacterOutOrEndsTheClient) {
  StartSdk(Platform::Android);
  // The length of a pause is measured by the uptime, so the clock is moved by hand between its two
  // ends.
  double now = 5;
  world.thisDevice.uptime = [&now] { return now; };
  const auto pause = [&](double seconds) {
    world.Pause(true);
    now += seconds;
    world.Pause(false);
    world.RunFrame(1);
    return Take();
  };
  const Lines signsOut = {"LOGOUT_CHARACTER_WITH_TIME_OUT"};
  // The limit is 1800 seconds: 1799 pass unnoticed, and exactly 1800 sign the character out.
  EXPECT_EQ(pause(30 * 60 - 1), Lines());
  EXPECT_EQ(pause(30 * 60), signsOut);
  plugin->ReceivedLogoutCharacter("LOGOUT_CHARACTER_WITH_TIME_OUT", false);
  world.RunFrame(3);
  EXPECT_EQ(Take(), Lines{"login scene"});

  // After eight hours the sign-out is asked for first and the client ends only some seconds later,
  // which leaves time for another pause to call it off.
  EXPECT_EQ(pause(8 * 3600), signsOut);
  EXPECT_EQ(pause(1), Lines());  // the next pause stops it
  world.RunFrame(3);
  EXPECT_EQ(Take(), Lines());

  EXPECT_EQ(pause(8 * 3600), signsOut);
  world.RunFrame(3);
  EXPECT_EQ(Take(), (Lines{"> exit", "quit"}));

  // Answers the sign-out from inside the request. The login scene then opens at once, and the end
  // that would otherwise follow must not come.
  plugin->RequestLogoutCharacter = {
      root, [this](const std::string& command) { plugin->ReceivedLogoutCharacter(command, false); }};
  EXPECT_EQ(pause(8 * 3600), Lines{"login scene"});  // nobody was in the game, and the answer comes at once
  world.RunFrame(3);
  EXPECT_EQ(Take(), Lines());
  // On the desktop even eight hours have no effect.
  world.thisDevice.platform = Platform::Desktop;
  EXPECT_EQ(pause(8 * 3600), Lines());
}

}  // namespace
