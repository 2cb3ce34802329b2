/*
 * Compares the native calls that the client makes to the platform's SDK, line by line, with what
 * is expected of them. A test starts the client for one device, fills in tables, settings or the
 * player's state, makes a request and checks what Take() hands over. Take() also empties the
 * record, so a comparison covers just the calls made since the last one. Some tests swap the
 * device, the SDK's mood or the native call hook midway to reach another path.
 */
#include "platform/SdkRequests.h"

#include "base/Encoding.h"
#include "core/DataManager.h"
#include "platform/AccountRecords.h"
#include "platform/FaultSeeker.h"
#include "platform/Log.h"
#include "platform/SdkG3dCallbackMessage.h"
#include "protocol/Characters.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "server/ContentServer.h"
#include "tables/CharacterTable.h"
#include "tables/ItemTable.h"
#include "tables/MessageTable.h"
#include "tables/TableText.h"
#include "tests/platform/SdkTest.h"

namespace {

struct SdkRequestsTest : SdkTest {
  static void Load(const TableFile& file, std::string_view text) {
    ReadTableFile(file, PackTableText(file, text, "eng"));
  }
  // A player's state with a character in it.
  static void EnterGame(int characterId) {
    // The reference is taken after the state was made anew, so the values below land in the state
    // that the requests read.
    Global::DataManager()->InitGameDataTables();
    auto& tables = *Global::DataManager()->GameDataTable();
    tables.uid = 42;
    tables.nick_name = "Mina";
    // More than 32 bits can hold, so a balance cut short on its way to the SDK would show.
    tables.m_t_player->gold = 5'000'000'000;
    tables.m_t_player->cash = 2;
    tables.m_t_player->bonus_cash = 3;
    tables.m_t_character->character_id = characterId;
    tables.m_t_character->level = 12;
    tables.m_t_character->regist_date = DateTime(2016, 3, 1);
  }
};

TEST_F(SdkRequestsTest, TheSdkIsToldOfTheCharacterInTheGame) {
  // Only class type 4 gets a text below, so character 8 with its class type 9 takes the path
  // without a class name.
  Load(TBL::CharacterTable::file, R"({"Character": [{"character_id": 7, "class_type": 4, "Name": "Yssa"},
                                                    {"character_id": 8, "class_type": 9}]})");
  Load(TBL::ItemTable::file, R"({"Item": [{"Item_ID": 100, "Name": "Gold"}, {"Item_ID": 110, "Name": "Pearls"}]})");
  Load(TBL::MessageTable::file, R"({"UIText": [{"ID": 130027, "Text": "Supporter"}]})");
  StartSdk(Platform::Android);
  // The handler adds server and combat points while the request is put together; 600, Harbour and
  // 345 have to turn up among the lines below.
  plugin->CompleteUserInfo.Add({root, [](UserInfo& info) {
                                  info.serverId = 600;
                                  info.serverName = "Harbour";
                                  info.combatPoint = 345;
                                }});
  EXPECT_FALSE(SdkG3dUpLoadUserInfo::Send_Enter_Server());  // nobody is in the game
  EXPECT_EQ(Take(), Lines());

  EnterGame(7);
  EXPECT_TRUE(SdkG3dUpLoadUserInfo::Send_Enter_Server());
  // Gold goes out under item 100, and item 110 carries cash and bonus cash together, 2 + 3 = 5.
  // The keys are compared letter by letter, balacenum included.
  const std::string balance = R"([{"balanceid":100,"balancename":"Gold","balacenum":5000000000},)"
                              R"({"balanceid":110,"balancename":"Pearls","balacenum":5}])";
  // Order counts as much as content: kqUpLoadUserInfo has to follow the properties. The creation
  // time is midnight UTC of 1 March 2016 in Unix seconds.
  EXPECT_EQ(Take(), (Lines{"> setPropStr USERINFO_STAGE USERINFO_STAGE_ENTER_SERVER",
                           "> setPropInt USERINFO_HOSTID 600",
                           "> setPropStr USERINFO_HOSTNAME Harbour",
                           "> setPropStr USERINFO_UID 42",
                           "> setPropStr USERINFO_NAME Mina",
                           "> setPropInt USERINFO_MENPAI_ID 4",
                           "> setPropStr USERINFO_MENPAI_NAME Supporter",
                           "> setPropStr UGENDER 无",
                           "> setPropStr USERINFO_MENPAI_ROLE_ID 7",
                           "> setPropStr USERINFO_MENPAI_ROLE_NAME Yssa",
                           "> setPropInt USERINFO_GRADE 12",
                           "> setPropInt USERINFO_CAPABILITY 345",
                           "> setPropInt USERINFO_VIP 0",
                           "> setPropStr USERINFO_BALANCE " + balance,
                           "> setPropStr USERINFO_BALANCE_ARRAY " + balance,
                           "> setPropInt USERINFO_GANG_ID 0",
                           "> setPropStr USERINFO_GANG_NAME 无",
                           "> setPropInt USERINFO_GANG_ROLE_ID 0",
                           "> setPropStr USERINFO_GANG_ROLE_NAME 无",
                           "> setPropStr USERINFO_FRIEND 无",
                           "> setPropStr USERINFO_RANKING 无",
                           "> setPropStr USERINFO_ROLE_CTIME 1456790400",
                           "> kqUpLoadUserInfo"}));

  // The next ones by their stage, and by who it is about.
  const auto brief = [this] {
    const Lines lines = Take();
    return lines.size() < 6 ? lines : Lines{lines[0].substr(lines[0].rfind('_') + 1), lines[4], lines[6]};
  };
  const std::string name = "> setPropStr USERINFO_NAME ", type = "> setPropStr USERINFO_MENPAI_NAME ";
  EXPECT_TRUE(SdkG3dLevelInfo::Send_Level_Up());
  EXPECT_EQ(brief(), (Lines{"UP", name + "Mina", type + "Supporter"}));
  Global::DataManager()->InitGameDataTables();  // as the character selection does
  // The player's state was just made anew, yet the SDK still hears of Mina, so the request works
  // from what was told earlier. That holds once: the second call has nobody left to report and
  // returns false.
  EXPECT_TRUE(SdkG3dExit::Send_LEAVE_SERVER());
  EXPECT_EQ(brief(), (Lines{"SERVER", name + "Mina", type + "Supporter"}));
  EXPECT_FALSE(SdkG3dExit::Send_LEAVE_SERVER());

  // Name and character are taken from this record and not from the player's state, which knows
  // nothing of Tess.
  GameSlice::DisplayGameServerInfo created;
  created.nick_name = "Tess";
  created.m_t_character = std::make_shared<Database::game::t_character>();
  created.m_t_character->character_id = 8;
  EXPECT_TRUE(SdkG3dUpLoadUserInfo::Send_Create_Roll(created));
  EXPECT_EQ(brief(), (Lines{"ROLE", name + "Tess", type + "Error Class Type = 9"}));

  // An SDK that throws must end in false and not in an exception here. How far the call got
  // doesn't matter, so its lines are dropped before the desktop is tried, where no call may go
  // out.
  plugin->Setting()->StandIn.mood = StandInMood::Throwing;
  EXPECT_FALSE(SdkG3dUpLoadUserInfo::Send_Create_Roll(created));  // who made the character goes on
  Take();
  world.thisDevice.platform = Platform::Desktop;
  EXPECT_FALSE(SdkG3dUpLoadUserInfo::Send_Create_Roll(created));
  EXPECT_EQ(Take(), Lines());
}

TEST_F(SdkRequestsTest, TheSdkStartsWithWhatTheSettingsSay) {
  // Start and not StartSdk, which would send the initialization itself and drop its lines. The log
  // key must be set before the request, as it travels along as QX_LOG_KEY.
  Start(Platform::IPhone);
  plugin->Setting()->LogKey = "key";
  EXPECT_TRUE(plugin->SendSdkG3dInitialize());
  EXPECT_EQ(Take(), (Lines{"> setPropStr GAME_REGION CN", "> setPropStr GAME_LANGUAGE 0",
                           "> setPropInt HUBSDK_QX_RLM3 1", "> setPropStr QX_GAMEID q24", "> setPropStr QX_LOG_KEY key",
                           "> setCallbackModule Global", "> setCallbackModule Global", "> init", "> initDL"}));
}

TEST_F(SdkRequestsTest, ThePlatformHearsHowFarThePlayerHasCome) {
  Start(Platform::Android);
  world.thisDevice.model = "Phone";
  std::string sent;
  world.native.call = [&sent, sdk = world.native.call](const NativeCall& call) {
    if (call.method == "KXTM") sent = std::get<std::string>(call.arguments[0]);
    return sdk(call);
  };
  KqHubSdk::Log::Load("1.2", 3, "new", "old");
  Json event = Json::parse(sent);
  const std::int64_t now = event["reach_game_time"];
  // The time can't be known beforehand, so it is checked with two seconds of leeway and then set
  // to 0, which lets the rest be compared as one text.
  EXPECT_NEAR(static_cast<double>(now), static_cast<double>(time(nullptr)), 2);
  event["reach_game_time"] = 0;
  EXPECT_EQ(event.dump(),
            R"({"project":"q24","source":"tolvane_p1","type":"Load","udid":"stand-in-udid","load_time_long":3,)"
            R"("reach_game_time":0,"device_model":"Phone","app_ver":"1.2","account_id":"new","old_accountid":"old"})");
}

TEST_F(SdkRequestsTest, TheCrashReporterGetsErrorsByTheirText) {
  Start(Platform::Android);
  using KqHubSdk::Stage3d::Seeker4CS;
  Seeker4CS::HandleLog({LogKind::Warning, "abc", "here"});
  // The warning leaves no line. The exception is keyed by the MD5 of its trimmed text, here that
  // of "abc", while the text itself keeps its spaces: of the two blanks after the hash, one
  // separates the arguments and one belongs to " abc ".
  Seeker4CS::HandleLog({LogKind::Exception, " abc ", "here"});
  EXPECT_EQ(Take(), Lines{"> postScriptDump 900150983CD24FB0D6963F7D28E17F72  abc \nhere"});
}

TEST_F(SdkRequestsTest, TheAccountSystemTellsWhetherTheSessionIsGood) {
  ContentServer server("");
  StartSdk(Platform::Android);
  plugin->Setting()->ValidationURL = server.Url() + "/pkval";
  plugin->Setting()->StandIn.channel = "partner_sdk";
  // The session token comes as JSON in Base64 inside the message field, so the answer has to be
  // unpacked twice before "fresh" reaches the SDK.
  const std::string token = ToBase64(ToBytes(R"({"token": {"access_token": "fresh"}})"));
  // The user name is cut at its last @, so a@b@c becomes a@b. Refused or unreadable answers tell
  // the SDK nothing; for "busy" the log is only asked to end with a line break.
  const struct {
    std::string answer;
    Lines told;
    std::string log;
  } cases[] = {
      {R"({"code": 200, "aid": 7, "username": "a@b@c", "message": ")" + token + R"("})",
       {"> setPropInt USERINFO_AID 7", "> setPropStr UIN a@b", "> setPropStr SESSION fresh"},
       "OK!"},
      {R"({"code": 400, "subcode": 2})", {}, "code 400: bad gameid"},
      {R"({"code": 401})", {}, "code 401: auth fail"},
      {"busy", {}, ""},
  };
  for (const auto& test : cases) {
    server.Serve("/pkval", test.answer);
    const Task task = StartTask(root->Get<SdkG3dCallbackMessage>(),
                                root->Get<SdkG3dCallbackMessage>()->validateAccessTokenUsingOauthCodeRLM());
    // The answer comes from a real server, so frames alternate with short sleeps. The limit of
    // 5000 rounds makes a lost answer fail the test instead of hanging it.
    for (int frame = 0; frame < 5000 && task.IsRunning(); ++frame) {
      world.RunFrame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Whatever the answer, the waiting screen has to be lifted again, or the player would be stuck
    // behind it.
    Lines expected = test.told;
    expected.insert(expected.begin(), "wait");
    expected.push_back("go on");
    EXPECT_EQ(Take(), expected) << test.answer;
    EXPECT_TRUE(Global::LogManager()->LogText(LOG_TYPE::PLUGIN).ends_with(test.log + "\n")) << test.answer;
  }
}

TEST_F(SdkRequestsTest, AccountsAndSharesTravelAsJson) {
  using namespace KqHubSdk::Stage3d;
  // The flag and the score arrive as texts and have to leave as true and 1.5; the rank is beyond
  // 32 bits.
  Json friendly = Json::parse(R"({"accountId": "a", "idType": "b", "nickname": "c", "icon": "d", "inGame": "True",
                                  "rankScore": "1.5", "rank": 9000000000, "remark": "e"})");
  const std::vector<AccountInfo> accounts = AccountInfo::ListFromJsonData(Json::array({friendly}));
  ASSERT_EQ(accounts.size(), 1u);
  EXPECT_EQ(accounts[0].toJsonData().dump(), R"({"accountId":"a","idType":"b","nickname":"c","icon":"d","inGame":true,)"
                                             R"("rankScore":1.5,"rank":9000000000})");
  // The remark isn't written back by toJsonData, but reading an account without it fails.
  friendly.erase("remark");
  EXPECT_ANY_THROW(AccountInfo::fromJsonData(friendly));

  Start(Platform::Desktop);
  ShareInfo share;
  share.toUser = "x";
  // The list travels as a text that itself holds JSON, hence the escaped quotes in the expected
  // output.
  share.toUserList = {"y"};
  const std::pair<Platform, const char*> cases[] = {
      {Platform::Desktop, ""},
      {Platform::Android, R"(,"g3dshareThumb":"","g3dShareBitmap":"","scope":"","type":"","shareChannel":0)"},
      {Platform::IPhone, R"(,"localImage":"","shareScope":"","shareType":"","shareCommunity":"")"}};
  for (const auto& [platform, own] : cases) {
    // The platform is looked up when the JSON is made, so switching the device here is enough to
    // change the extra fields.
    world.thisDevice.platform = platform;
    EXPECT_EQ(share.ToJsonData().dump(), R"({"toUser":"x","title":"","desc":"","image":"","text":"","link":"",)"
                                         R"("toUserList":"[\"y\"]")" +
                                             std::string(own) + "}");
  }
}

}  // namespace
