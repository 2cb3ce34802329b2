/*
 * Pins down how the values of operations travel and how they are told in logs. An operation
 * carries one description for its parameters and one for its results, and the tests drive both
 * without knowing the types: they create values, fill them, and hand a plain pointer to the code
 * that writes, reads or describes them. A round trip covers every operation, while chosen ones are
 * held against bytes written out by hand, because a round trip can't notice an order that is wrong
 * on both sides. The remaining tests cover log texts, lookup by interface and name, and the
 * removal of absent records from a reply.
 */
#include "protocol/Operation.h"

#include "protocol/BattleRoom.h"
#include "protocol/Chat.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/PlayerState.h"
#include "protocol/Profiles.h"
#include "rpc/encoding/BasicStream.h"
#include "tests/protocol/Filler.h"

#include <gtest/gtest.h>

using GameSlice::eErrorCode;
using RpcInternal::BasicStream;
namespace GameServer = GameSlice::GameServer;
namespace GameChannelRoom = ChannelSlice::GameChannelRoom;

static const Rpc::EncodingVersion kEncodings[] = {Rpc::Util::Encoding_1_1, Rpc::Util::Encoding_1_0};

TEST(Operation, ParametersAndResultsComeBackAsTheyWereWritten) {
  for (const Operation* operation : AllOperations()) {
    for (const OperationValues* description : {&operation->in, &operation->out}) {
      const auto values = description->create();
      Filler().Fill(description->type, values.get(), 1);
      for (const Rpc::EncodingVersion encoding : kEncodings) {
        std::vector<std::uint8_t> bytes = Written(*description, values.get(), encoding);
        BasicStream stream(Context(), encoding, bytes);
        const auto read = description->create();
        // Written wraps the values in an encapsulation, so the reading has to stand between its
        // start and its end.
        stream.startReadEncaps();
        description->Read(stream, read.get());
        stream.endReadEncaps();
        // The values are compared through their bytes, so no structure needs an equality of its
        // own. A member that the reader skips or misplaces changes what is written the second
        // time.
        EXPECT_EQ(Written(*description, read.get(), encoding), bytes) << operation->interfaceId << operation->name;
      }
    }
  }
}

// Gives two digits for each byte and leaves out the first six, which Written puts before the
// values. A two-byte 90 thus reads 5a00.
static std::string Hex(const OperationValues& description, const void* values, Rpc::EncodingVersion encoding) {
  const std::vector<std::uint8_t> bytes = Written(description, values, encoding);
  return fmt::format("{:02x}", fmt::join(bytes.begin() + 6, bytes.end(), ""));
}

// The members hold different numbers, so that two of them changing places would change the
// expected bytes.
static const GameServer::Session kSession{.access_token = 5, .lui = 1, .mb_lui = 2, .e_lui = -1, .uid = 7};

// Numbers are little-endian, so one second, which is 10,000,000 ticks, reads 8096980000000000. An
// eErrorCode is one byte in 1.1 while it is small, as SUCCESS is with 01, but 47102 becomes ff and
// then feb70000; in 1.0 both take four bytes. An absent record is a single 00 in 1.1 and four zero
// bytes in 1.0.
TEST(Operation, ValuesTravelInTheOrderOfTheSchema) {
  const std::string session =
      "0500000000000000"
      "01000000"
      "02000000"
      "ffffffff"
      "0700000000000000";

  const GameServer::MailBoxOpen::In open{kSession, 9};
  // This session has one more member than kSession: the 3 stands between e_lui and uid. The shared
  // session text therefore doesn't fit, and the row below spells out its bytes.
  const GameServer::GuildKick::In kick{{5, 1, 2, -1, 3, 7}, 9};
  const auto sold = std::make_shared<GameSlice::ItemSellInfo>();
  sold->item_uid = 7;
  sold->sell_count = 3;
  const GameServer::ItemSellAll::In sell{kSession, {sold}};
  const GameServer::MailBoxOpen::Out opened{nullptr, eErrorCode::SUCCESS};
  const GameServer::SurveyCheck::Out code{nullptr, eErrorCode::GAME_EVENT_SYSTEM_LEVEL_UP_REWARD_ALREADY};
  const GameServer::SingleGameRankInfo::Out rank{1, 2, 3, 0.5, {}, eErrorCode::SUCCESS};
  const GameChannelRoom::TF2::In move{1, 1.0f, -2.0f, 90};
  const GameChannelRoom::GameEnd::In end{TimeSpan::Seconds(1), GameSlice::eGameResult::GameResult_Win};

  const struct {
    const OperationValues& description;
    const void* values;
    std::string in11;
    // Copies in11 when a row gives no text of its own, which suits values that look alike in both
    // encodings. It relies on in11 being declared first. A text given as empty means that 1.0
    // isn't checked for that row.
    std::string in10 = in11;
  } cases[] = {
      {GameServer::MailBoxOpen::info.in, &open, session + "0900000000000000"},
      {GameServer::GuildKick::info.in, &kick,
       "0500000000000000"
       "01000000"
       "02000000"
       "ffffffff"
       "0300000000000000"
       "0700000000000000"
       "0900000000000000"},
      // A new instance in place: its compact id 5006 in the last slice, then the members.
      {GameServer::ItemSellAll::info.in, &sell,
       session + "01"
                 "01"
                 "23"
                 "ff8e130000"
                 "0700000000000000"
                 "0300",
       ""},
      // The older encoding ends with the number of instances that follow.
      {GameServer::MailBoxOpen::info.out, &opened,
       "00"
       "01",
       "00000000"
       "01000000"
       "00"},
      {GameServer::SurveyCheck::info.out, &code,
       "00"
       "fffeb70000",
       "00000000"
       "feb70000"
       "00"},
      {GameServer::SingleGameRankInfo::info.out, &rank,
       "01000000"
       "02000000"
       "03000000"
       "000000000000e03f"
       "00"
       "01",
       "01000000"
       "02000000"
       "03000000"
       "000000000000e03f"
       "00"
       "01000000"
       "00"},
      {GameChannelRoom::TF2::info.in, &move,
       "01000000"
       "0000803f"
       "000000c0"
       "5a00"},
      {GameChannelRoom::GameEnd::info.in, &end,
       "0102"
       "8096980000000000"
       "01"},
  };
  for (const auto& [description, values, in11, in10] : cases) {
    EXPECT_EQ(Hex(description, values, Rpc::Util::Encoding_1_1), in11);
    if (!in10.empty()) EXPECT_EQ(Hex(description, values, Rpc::Util::Encoding_1_0), in10);
  }
}

// A secret keeps its name in the text but loses its value, as the access token 5 does. A list is
// told by its length and a record by whether it exists, so {7, 12, 15} becomes '3'. An empty list
// reads 'null', just like an absent record.
TEST(Operation, LogTextsTellTheValuesButNoSecrets) {
  const std::string session = " access_token:'' lui:'1' mb_lui:'2' e_lui:'-1' uid:'7'";
  const auto begin = []<class T>(const Operation& operation, const T& in) { return operation.BeginText(&in); };
  const auto end = []<class T>(const Operation& operation, const T& out) { return operation.EndText(&out); };

  using GameServer::CompanionBattleGroup, GameServer::PkvalLogin2, GameServer::MailBoxOpen;
  EXPECT_EQ(begin(MailBoxOpen::info, MailBoxOpen::In{kSession, 9}), session + " mail_box_uid:'9'");
  EXPECT_EQ(begin(CompanionBattleGroup::info, CompanionBattleGroup::In{kSession, 7, {7, 12, 15}}),
            session + " reader_id:'7' character_ids:'3'");
  EXPECT_EQ(begin(CompanionBattleGroup::info, CompanionBattleGroup::In{kSession, 7, {}}),
            session + " reader_id:'7' character_ids:'null'");
  EXPECT_EQ(begin(PkvalLogin2::info, PkvalLogin2::In{"{\"key\": 1}", true}), " authJson:'' dev_login:'True'");
  // The returned value is the last member of the results, yet it opens the text.
  EXPECT_EQ(end(PkvalLogin2::info, PkvalLogin2::Out{5, "key", true}), "ret:'True' aid:'5' session:''");
  EXPECT_EQ(end(MailBoxOpen::info, MailBoxOpen::Out{nullptr, eErrorCode::SUCCESS}), "ret:'SUCCESS' game_tables:'null'");
  EXPECT_EQ(end(MailBoxOpen::info,
                MailBoxOpen::Out{std::make_shared<Database::game::GameTables>(), static_cast<eErrorCode>(47103)}),
            "ret:'47103' game_tables:'exist'");

  using GameChannelRoom::GameEnd, GameChannelRoom::RegistNotify, GameChannelRoom::RequestRoomState;
  // The number counts ticks of 100 nanoseconds: -936,155,000,000 of them are -93,615.5 seconds,
  // which is one day, two hours and 15.5 seconds below zero.
  EXPECT_EQ(begin(GameEnd::info, GameEnd::In{TimeSpan(-936'155'000'000), GameSlice::eGameResult::GameResult_Win}),
            " elapsed:'-1.02:00:15.5000000' game_result:'GameResult_Win'");
  EXPECT_EQ(begin(RegistNotify::info, RegistNotify::In{{"name", ""}}), " ident:'Rpc::Identity'");
  EXPECT_EQ(end(RegistNotify::info, Nothing()), "");
  EXPECT_EQ(begin(RequestRoomState::info, Nothing()), "");
}

TEST(Operation, IsFoundByInterfaceAndName) {
  for (const Operation* operation : AllOperations()) {
    // Comparing addresses also shows that no two operations share both interface and name, since
    // the lookup could return only one of them.
    EXPECT_EQ(FindOperation(operation->interfaceId, operation->name), operation) << operation->name;
  }
  EXPECT_EQ(FindOperation("::ChannelSlice::GameCallback", "OnJoin"), &ChannelSlice::GameCallback::OnJoin::info);
  // An operation of this name exists in GameChannelRoom, but the lookup needs interface and name
  // to belong together. The next line shows that upper and lower case count too.
  EXPECT_EQ(FindOperation("::ChannelSlice::GameCallback", "RegistNotify"), nullptr);
  EXPECT_EQ(FindOperation("::ChannelSlice::GameCallback", "onJoin"), nullptr);
  EXPECT_EQ(FindOperation("::ChannelSlice::Unknown", "P"), nullptr);
}

TEST(Operation, WhoReadsAnotherPlayersProfileFindsNothingAbsentInItsLists) {
  const auto worn = std::make_shared<GameSlice::RedisInventory>();
  const auto gem = std::make_shared<GameSlice::RedisInventoryGem>();
  worn->gem_list = {nullptr, gem};
  const auto party = std::make_shared<GameSlice::RedisCompanion>();
  party->info = {nullptr, std::make_shared<GameSlice::RedisCompanionBase>()};
  GameServer::CharacterInfo::Out out;
  out.redis_character = std::make_shared<GameSlice::RedisCharacter>();
  out.redis_character->equip_item = {worn, nullptr};
  out.redis_character->companion.Items() = {{0, party}, {1, nullptr}};
  // Works on the reply in place and goes down through lists, dictionaries and records: party is
  // reached only through the companion dictionary, and its own list shrinks from two to one. The
  // gems are the exception, because their position has a meaning, so an absent one is replaced
  // instead of removed.
  LeaveOutAbsent(GameServer::CharacterInfo::info.out.type, &out);
  EXPECT_EQ(out.redis_character->equip_item.size(), 1);
  EXPECT_EQ(party->info.size(), 1);
  ASSERT_TRUE(worn->gem_list[0]);  // an empty socket, so that the others stay where they are
  EXPECT_EQ(worn->gem_list[1], gem);
}
