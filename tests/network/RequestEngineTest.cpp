/*
 * Drives the request engine frame by frame and writes what happens into one text, the story: the
 * overlay's "wait" and "go on", messages, the change to the login scene and the callbacks. A
 * request is started with handlers by result code, and Wait runs frames until it has ended. The
 * story is then compared as a whole, so order counts as much as content. Tests with several parts
 * clear it in between.
 */
#include "network/Request.h"
#include "rpc/bridge/CoroutineDelegator.h"
#include "rpc/encoding/Exceptions.h"
#include "tests/core/HeardScreens.h"
#include "tests/network/RequestTable.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

class RequestEngineTest : public RequestTableTest {
 public:
  RequestEngineTest() {
    Global::SetScreens(&screens);
    Global::DataManager()->InitGameDataTables();
  }

  void Note(const std::string& what) { story += (story.empty() ? "" : ", ") + what; }
  // Notes also whether the network still counts as busy when the answer is heard. It has to be
  // free by then, or the answer could not start the next request.
  AnyHandler Hears(std::string name) {
    return [this, name](const auto&) { Note(name + (network->IsNotworkProcessing() ? " busy" : " free")); };
  }
  // Knows just two codes, so that the others show what the engine does by itself or tells the
  // exception callback.
  Request<MailBoxOpen> Common() {
    return {.in = {},
            .results = {{Code::FAILURE, Hears("FAILURE")}, {Code::SUCCESS, Hears("SUCCESS")}},
            .exception = {root, [this](Code code, const std::exception_ptr& failure) {
                            Note(fmt::format("exception {}{}", static_cast<int>(code), failure ? " failure" : ""));
                          }}};
  }

  std::string story;
  HeardScreens screens{[this](const std::string& what) { Note(what); }};
};

TEST_F(RequestEngineTest, EachResultEndsInOneAnswer) {
  using Row = Request<MailBoxOpen>;
  using Change = void (*)(RequestEngineTest&, Row&);
  const Change common = [](RequestEngineTest&, Row&) {};
  // Handlers for codes that the engine treats in its own way. 8001 is then answered by its
  // handler, while 10 and 8000 still lead to the login scene and 11 is still tried again.
  const Change all = [](RequestEngineTest& test, Row& row) {
    for (const int code : {10, 11, 8000, 8001}) row.results[static_cast<Code>(code)] = test.Hears(std::to_string(code));
  };
  const Change none = [](RequestEngineTest&, Row& row) { row.results.clear(); };
  // With no handlers, overlay or messages, results 1 and 0 end in silence, but 10 still leads to
  // the login scene.
  const Change ignored = [](RequestEngineTest&, Row& row) {
    row.results.clear();
    row.IsNeedCommunication_rtn = row.ControlLoadingWidget = false;
  };
  // Takes the place of the exception callback for code 5 and runs before the overlay goes. Code 10
  // passes it by.
  const Change forced = [](RequestEngineTest& test, Row& row) { row.forcedAction = [&test] { test.Note("forced"); }; };
  // An answer that throws ends in the exception callback, with the result's own code, 1.
  const Change failing = [](RequestEngineTest&, Row& row) {
    row.results[Code::SUCCESS] = [](const auto&) { throw std::runtime_error("on purpose"); };
  };
  struct Case {
    Change change;
    std::vector<int> codes;  // of the tries
    const char* story;
  };
  // For example {11, 11, 1}: the engine sends again after each 11 with nothing added to the story,
  // and the third answer ends it as a plain success.
  const Case cases[] = {
      {common, {1}, "wait, SUCCESS free, go on"},
      {common, {0}, "wait, FAILURE free, go on"},
      {common, {11, 11, 1}, "wait, SUCCESS free, go on"},
      {common, {5}, "wait, go on, exception 5"},
      {common, {10}, "wait, go on, message, login scene"},
      {common, {8000}, "wait, go on, message, login scene"},
      {common, {8001}, "wait, go on, message"},
      {common, {8002}, "wait, go on, message"},
      {all, {10}, "wait, go on, message, login scene"},
      {all, {8000}, "wait, go on, message, login scene"},
      {all, {11, 8001}, "wait, 8001 free, go on"},
      {none, {1}, "wait, go on, message"},
      {ignored, {1}, ""},
      {ignored, {11, 0}, ""},
      {ignored, {10}, "message, login scene"},
      {forced, {5}, "wait, forced, go on"},
      {forced, {10}, "wait, go on, message, login scene"},
      {failing, {1}, "wait, go on, exception 1"},
  };
  for (const Case& test : cases) {
    // Shared with the handler, which has its own copy of the codes. One try too many runs past the
    // list in at(), and the count below shows it too.
    const auto tries = std::make_shared<std::atomic<std::size_t>>(0);
    server.On<MailBoxOpen>([tries, codes = test.codes](const auto&) {
      auto out = StandInServer::Success<MailBoxOpen>();
      out.ret = static_cast<Code>(codes.at((*tries)++));
      return out;
    });
    story.clear();
    Row row = Common();
    test.change(*this, row);
    Start(row);
    // The first is still under way, so this one must leave no trace in the story or in the count.
    Start(Common());  // dropped
    Wait();
    EXPECT_EQ(story, test.story) << test.codes[0];
    EXPECT_EQ(*tries, test.codes.size());
  }
}

// Nobody else would take the overlay away.
TEST_F(RequestEngineTest, WorkThatFailsEndsTheWaiting) {
  CoroutineDelegator::AddGameThread([] { throw std::runtime_error("on purpose"); });
  for (int frame = 0; frame < 3; ++frame) world.RunFrame(0.02);
  EXPECT_EQ(story, "go on");
}

TEST_F(RequestEngineTest, TheServerIsReachedOverBothTransports) {
  // Set before the first request, as that is the one that connects.
  network->Setting()->Transport = "ws";
  network->NetworkHostSetting("127.0.0.1", server.webSocketPort());
  Start(Common());
  Wait();
  EXPECT_EQ(story, "wait, SUCCESS free, go on");
}

TEST_F(RequestEngineTest, AnAnswerMayStartTheNextRequest) {
  Request<MailBoxOpen> row = Common();
  row.results[Code::SUCCESS] = [this](const auto&) {
    // The new request takes over the overlay, so no "go on" and no second "wait" come between the
    // two. The throw still reaches the first one's exception callback and must not disturb the
    // second.
    Start(Common());
    throw std::runtime_error("on purpose");
  };
  Start(row);
  Wait();
  EXPECT_EQ(story, "wait, exception 1, SUCCESS free, go on");
}

// What is tried again, and for how long.
TEST_F(RequestEngineTest, TriesEndWithTheirWindow) {
  Start(Common());
  Wait();  // it is connected
  story.clear();
  const double begin = world.time.sinceStart;
  const auto waited = [&] { return world.time.sinceStart - begin; };
  result = Code::GAME_DATA_RELOAD;
  Start(Common());
  // Wait runs at most 10,000 frames. At 0.001 they would cover 10 of the 30 seconds; at 0.1 about
  // 300 frames are enough.
  Wait(0.1);
  EXPECT_EQ(story, "wait, go on, exception 11");
  EXPECT_GE(waited(), 30);

  story.clear();
  Request<MailBoxOpen> row = Common();
  row.results.erase(Code::FAILURE);  // now a failure of the call is worth another try
  std::atomic<int> tries = 0;
  server.On<MailBoxOpen>([&](const auto&) {
    if (++tries < 3) throw Rpc::UnknownException();
    return StandInServer::Success<MailBoxOpen>();
  });
  Start(row);
  Wait(0.1);
  EXPECT_EQ(story, "wait, SUCCESS free, go on");
  EXPECT_EQ(tries, 3);

  story.clear();
  // Makes the next request connect anew, which it then tries for the whole window.
  network->GameSessionClose();
  network->NetworkHostSetting("127.0.0.1", 1);  // nobody listens
  const double closed = waited();
  Start(Common());
  Wait(0.1);
  EXPECT_EQ(story, "wait, go on, exception 0 failure");
  EXPECT_GE(waited() - closed, 30);
}

// The server has done it, perhaps. The player sees that before he can ask for it again.
TEST_F(RequestEngineTest, WhatHasNoAnswerIsNeverDoneTwice) {
  network->HasLoginCharacter = true;
  std::atomic<int> deeds = 0;
  std::atomic<bool> tellsNews = true;
  server.On<MailBoxOpen>([&](const auto&) {
    // The answers to odd deeds are lost, those to even ones arrive.
    if (++deeds % 2) throw Rpc::UnknownException();
    return StandInServer::Success<MailBoxOpen>();
  });
  // The client fetches its news with this operation after an answer was lost.
  server.On<AlarmItemRemove>([&](const auto&) {
    if (!tellsNews) throw Rpc::UnknownException();
    return StandInServer::Success<AlarmItemRemove>();
  });
  const auto ask = [this] {
    story.clear();
    Start(Common());
    Wait();
    return story;
  };
  constexpr const char* lost = "wait, Widgets/ToastMessageWidget, FAILURE free, go on";
  EXPECT_EQ(ask(), lost);
  EXPECT_EQ(ask(), "wait, SUCCESS free, go on");
  tellsNews = false;
  EXPECT_EQ(ask(), lost);
  tellsNews = true;
  EXPECT_EQ(ask(), "wait, go on, exception 0");  // brings only the news
  // The deeds so far were lost, answered and lost. The fourth request never reached the handler:
  // the news was still owed, so the engine fetched that and gave up the deed.
  EXPECT_EQ(deeds, 3);
  EXPECT_EQ(ask(), "wait, SUCCESS free, go on");
}

TEST_F(RequestEngineTest, NothingIsSentForAPlayerWhoHasLeft) {
  Start(Common());
  Global::DataManager()->ReleaseGameDataTables();  // while it waits for its connection
  Wait();
  EXPECT_EQ(story, "wait, go on, exception 0");
  EXPECT_TRUE(server.TakeCalls().empty());
}

TEST_F(RequestEngineTest, AServerThatTakesConnectionsInSilenceIsGivenUp) {
  asio::io_context context;
  // Port 0 lets the system pick a free one. A listening socket lets clients connect though nobody
  // accepts them, so the connection stands but no answer comes.
  const asio::ip::tcp::acceptor silent(context, {asio::ip::make_address("127.0.0.1"), 0});
  network->NetworkHostSetting("127.0.0.1", silent.local_endpoint().port());
  Start(Common());
  Wait(0.1);
  EXPECT_EQ(story, "wait, go on, exception 0 failure");
}

TEST_F(RequestEngineTest, AFailureIsShownByItsNameWhereTheTablesHaveNoText) {
  result = Code::GAME_GOLD_SHORTAGE;
  Request<MailBoxOpen> row = Common();
  row.results.clear();
  Start(row);
  Wait();
  EXPECT_EQ(story, "wait, go on, message");
  EXPECT_EQ(screens.message, "GAME_GOLD_SHORTAGE");
}

TEST_F(RequestEngineTest, AScreenThatFailsToShowProgressDoesNotEndTheRequest) {
  // The answer's handler writes to the story directly, not through the screens, and so is still
  // heard.
  screens.note = [](const std::string&) { throw std::runtime_error("on purpose"); };
  Start(Common());
  Wait();
  EXPECT_EQ(story, "SUCCESS free");
}

TEST_F(RequestEngineTest, WhatMustNotBeLostWaitsForItsTurn) {
  Start(Common());
  for (const char* const name : {"first", "second"}) {
    // Start drops a request while another runs, but this keeps it. The second one must also wait
    // for the request that the first one starts.
    network->WhenFree({root, [this, name] {
                         Note(name);
                         Start(Common());
                       }});
  }
  for (int request = 0; request < 3; ++request) {
    Wait();
    // The network is free when Wait returns. One more frame lets the next in line begin, or the
    // next Wait would return at once.
    world.RunFrame(0.001);
  }
  EXPECT_EQ(story, "wait, SUCCESS free, go on, first, wait, SUCCESS free, go on, second, wait, SUCCESS free, go on");
}

// The connection's end is heard of, and a task still wants one.
TEST_F(RequestEngineTest, TheManagersMayEndInMidRun) {
  Start(Common());
  Wait();
  story.clear();
  const auto taken = [this](const auto&) { Note("taken"); };
  Global::StartCoroutine(network->GetGameSessionPrx(taken, [](const auto&) {}), root->Get<Global>());
  Global::DeinitializeManagers();
  // Frames are run by hand, as Wait would ask the manager that has just ended. The sleeps give the
  // connection real time to report its end.
  for (int frame = 0; frame < 20; ++frame) {
    world.RunFrame(0.1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(story, "") << "there is no connection any more";
}

TEST_F(RequestEngineTest, AnotherDevicesLoginLeadsOutOfABattleAndToTheLoginPage) {
  Global::OnLevelStart();
  network->HasLoginCharacter = true;
  network->LoseBattle = {root, [this] {
                           Note("battle lost");
                           // A battle that fails to end must not keep the player from the login
                           // scene.
                           throw std::runtime_error("on purpose");
                         }};
  Start(Common());
  // Ends the request under way: neither its answer nor an exception is in the story.
  network->OnDuplicatedLogin();
  EXPECT_FALSE(network->HasLoginCharacter || network->IsNotworkProcessing());
  Wait();
  EXPECT_EQ(story, "wait, go on, message, go on, battle lost, login scene");
}

// The login page signs the character out, which it can only while the client knows of it.
TEST_F(RequestEngineTest, TheWayBackToTheLoginPageForgetsOnlyLoginsThatTheServerHasEnded) {
  for (const Code code : {Code::SUCCESS, Code::GAME_LOGIN_RELOAD}) {
    network->HasLoginCharacter = true;
    result = code;
    Start(Common());
    Wait();
    network->GotoLoginPage();
    EXPECT_EQ(network->HasLoginCharacter, code == Code::SUCCESS);
  }
}
