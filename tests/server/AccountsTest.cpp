/*
 * Runs the account server in this process and talks to it over a local connection as a client
 * would. Each request carries the token and update counters of the client's state, and the tables
 * in the answer are merged back into that state. Tests compare views of the state before and
 * after, so they check both the answer's code and what the player would see. A test has to start
 * the server, log in, create a character and enter with it, in this order, because each step uses
 * what the one before it returned. Accounts are kept in a temporary folder, so a second start
 * shows what was saved.
 */
#include "server/Accounts.h"

#include "base/Bzip2.h"
#include "protocol/Accounts.h"
#include "protocol/Battles.h"
#include "protocol/Characters.h"
#include "protocol/Classes.h"
#include "protocol/Collection.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/Items.h"
#include "protocol/Mail.h"
#include "protocol/Player.h"
#include "protocol/Profiles.h"
#include "protocol/Quests.h"
#include "protocol/Rewards.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Shops.h"
#include "protocol/Stages.h"
#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Invocation.h"
#include "server/Delta.h"
#include "server/Player.h"
#include "server/Rules.h"
#include "server/StandInServer.h"
#include "tables/AiMonsterInfoTable.h"
#include "tables/DropgroupTable.h"
#include "tables/HuntMissionTable.h"
#include "tables/HuntTable.h"
#include "tables/TableFile.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <future>
#include <unistd.h>

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using Database::game::GameTables;

namespace {

// What a player sees of his state, by name.
using View = std::map<std::string, std::int64_t>;

// Flattens the tables into named numbers so that two states can be compared by key. The first
// equipment preset must exist, as its size is read without a check.
View ViewOf(const GameTables& state) {
  View view{{"gold", state.m_t_player->gold},
            {"cash", state.m_t_player->cash + state.m_t_player->bonus_cash},
            {"stamina", state.m_t_stamina->point},
            {"exp", state.m_t_character->exp},
            {"offers", state.m_t_random_shop->item_list.size()},
            {"worn", state.m_t_equip_preset_List[0]->item_list.size()}};
  for (const auto& item : state.m_t_inventory_List) {
    // Several stacks of one item add up under one name, so a view tells how much is held and not
    // in how many stacks.
    view[fmt::format("item {}", item->item_id)] += item->count;
    view[fmt::format("grade of {}", item->item_id)] += item->enchant_grade;
  }
  for (const auto& mail : state.m_t_mail_box_List) {
    // A mail counts 1 for being there, 1 for being opened and 1 for its items being taken.
    // Removing a mail that was opened and emptied therefore shows as -3.
    view[fmt::format("mail {}", mail->uid)] = 1 + mail->is_open + mail->item_get;
  }
  for (const auto& row : state.m_t_companion_List) view[fmt::format("companion {}", row->character_id)] = row->level;
  for (const auto& quest : state.m_t_quest_List) {
    // The weights keep the states apart: 1 is a quest just begun, 2 has is_next set, and is_reward
    // adds another 2.
    view[fmt::format("quest {}", quest->id)] = 1 + quest->is_next + 2 * quest->is_reward;
    view[fmt::format("kills of {}", quest->id)] = quest->next_quantity[0];
  }
  for (const auto& row : state.m_t_dictionary_hunt_List)
    view[fmt::format("stars {}", row->hunt_group)] = row->clear_point;
  return view;
}

// "gold +200, item 70203 -2"
std::string Difference(View before, View after) {
  std::string text;
  // Names found only in the later view start from 0, so new things are reported too. Both views
  // are taken by value because they are filled up here.
  for (const auto& [name, value] : after) before.try_emplace(name, 0);
  for (const auto& [name, value] : before) {
    // Indexing gives 0 for a name that has gone, so its whole value is reported as lost. The map
    // is sorted, hence expected texts list their changes in alphabetical order.
    const std::int64_t change = after[name] - value;
    if (change != 0) text += fmt::format("{}{} {:+}", text.empty() ? "" : ", ", name, change);
  }
  return text;
}

class AccountTest : public testing::Test {
 protected:
  // Clears what an earlier process with the same id may have left, so that no test begins with old
  // accounts.
  AccountTest() { std::filesystem::remove_all(folder); }
  ~AccountTest() override { std::filesystem::remove_all(folder); }

  // The server starts, and again with what it has kept.
  void Start(bool developmentLogin = true) {
    // The old pair goes before a new one is made, because a second Accounts on a folder still in
    // use gives a warning. The server goes first, since the account is what answers its calls.
    server.reset();
    account.reset();
    // The clock reads today on each call, so a test can change the date while the server runs.
    // What prepare does has to be set before this point.
    account = std::make_unique<Accounts>(AccountSettings{.tables = CONTENT_FOLDER "/tables",
                                                         .folder = folder,
                                                         .developmentLogin = developmentLogin,
                                                         .prepare = prepare,
                                                         .clock = [this] { return today; }});
    server = std::make_unique<StandInServer>();
    account->Serve(*server);
  }

  // As the client asks: token and counters come from its state, and the changed state is merged into it.
  template <class Op>
  typename Op::Out Ask(typename Op::In in) {
    // Only requests derived from Session get these fields, and whatever the caller put there is
    // replaced, so tests pass {} for them. Other requests must bring their session or token
    // themselves.
    if constexpr (std::derived_from<typename Op::In, Session>) {
      static_cast<Session&>(in) = {token, state->last_update_increment, state->mail_box_last_update_increment,
                                   state->etc_last_update_increment, state->uid};
    }
    // The call is asynchronous, and the future makes this method wait for it. An exception raised
    // by the answer is carried over and thrown again at get(). Waiting here also keeps the promise
    // alive for the callback that refers to it.
    std::promise<typename Op::Out> promise;
    // Asked for on every call, because each Start makes a new server, whose port may differ.
    const auto proxy = communicator.stringToProxy(fmt::format("G:tcp -h 127.0.0.1 -p {}", server->port()));
    RpcInternal::BeginCall<Op>(proxy, std::move(in), [&](RpcInternal::CallResult result) {
      try {
        promise.set_value(RpcInternal::EndCall<Op>(result));
      } catch (...) {
        promise.set_exception(std::current_exception());
      }
    });
    const auto out = promise.get_future().get();
    // Answers without a game_tables member are returned as they are, and a null one changes
    // nothing. The merge alters the state in place, so everyone who shares the pointer sees it.
    if constexpr (requires { out.game_tables; }) {
      if (out.game_tables) AffectedTables(*state, *out.game_tables);
    }
    return out;
  }

  std::string LogIn(const std::string& name = "mina") {
    const auto login = Ask<PkvalLogin2>({fmt::format(R"({{"username": "{}"}})", name), true});
    // Kept even if the login is refused. The next login replaces it, so later requests speak for
    // the account that logged in last.
    session = login.session;
    return login.ret ? "in" : "refused";
  }
  void Enter(std::int64_t uid = 1) {
    // An empty container forces the whole state to come from the server. The old one is left
    // untouched for anyone who still holds it, which several tests rely on.
    state = CreateContainer<GameTables>();
    const auto out = Ask<LoginCharacter>({session, 1, 1, "", "", uid, {}});
    ASSERT_EQ(out.ret, Code::SUCCESS);
    token = out.out_access_token;
  }
  void Begin() {
    Start();
    LogIn();
    // The first character made in a fresh folder gets uid 1, which is the default of Enter.
    Ask<CreateCharacter>({session, 1, 1, "", "", 1, "Mina", {}, {}});
    Enter();
  }
  // Asks the server instead of reading the merged state. The account must have at least one
  // character, as the first entry is read unchecked.
  bool HasPlayedTutorial() { return Ask<ServerInfo>({session, 1, 1, "", ""}).server_info_list[0]->tutorial_play; }
  // Returns the first stack of the item, or 0 if there is none.
  std::int64_t ItemUid(int itemId) const {
    for (const auto& item : state->m_t_inventory_List) {
      if (item->item_id == itemId) return item->item_uid;
    }
    return 0;
  }

  // The process id keeps test processes that run at the same time out of each other's folders. It
  // is declared before file, which is built from it.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("account-test-" + std::to_string(getpid()));
  const std::string file = folder / "mina";
  DateTime today{2026, 12, 23, 12};  // a Wednesday
  std::function<void(Player&)> prepare;
  std::unique_ptr<Accounts> account;
  // Declared after account and so destroyed before it, the same order that Start keeps.
  std::unique_ptr<StandInServer> server;
  Rpc::Communicator communicator{{.properties = {}, .logger = {}, .classes = ProtocolClasses()}};
  std::shared_ptr<GameTables> state = CreateContainer<GameTables>();
  std::string session;
  std::int64_t token = 0;
};

TEST_F(AccountTest, OperationsChangeTheClientsStateOrRefuse) {
  Begin();
  // An empty change is checked as well: a refused request must leave every number in the view as
  // it was.
  struct Case {
    std::function<Code()> ask;
    Code code;
    std::string change = {};
  };
  // In this order: each begins where the one before it ended.
  const auto ask = [this]<class Op>(Op, typename Op::In in) { return [this, in] { return Ask<Op>(in).ret; }; };
  // Looked up once, before anything is sold. The potions' uid is used on purpose after the last
  // one has gone, to provoke a refusal.
  const std::int64_t potions = ItemUid(72001), hammer = ItemUid(10101), timber = ItemUid(70203);
  const auto sales = [](std::vector<std::pair<std::int64_t, short>> all) {
    List<std::shared_ptr<GameSlice::ItemSellInfo>> list;
    for (const auto& [uid, count] : all) {
      const auto& sale = list.Items().emplace_back(std::make_shared<GameSlice::ItemSellInfo>());
      sale->item_uid = uid;
      sale->sell_count = count;
    }
    return list;
  };
  // Ten potions show how the rows depend on each other: one is used and two are sold, so selling 8
  // fails while selling 7 works. That sale brings 7 * 20 for potions and 2 * 10 for timber, 160 in
  // all. The next sale names a potion that no longer exists, and the timber listed before it must
  // stay too. Adding or moving a row shifts the gold, cash and items that later refusals rely on.
  const Case cases[] = {
      {ask(MailBoxOpen(), {{}, 1}), Code::SUCCESS, "mail 1 +1"},
      {ask(MailBoxGet(), {{}, 1}), Code::SUCCESS, "gold +3000, item 71001 +5, mail 1 +1"},
      {ask(MailBoxGet(), {{}, 1}), Code::GAME_MAIL_BOX_ITEM_GET_ALREADY},
      {ask(MailBoxOpen(), {{}, 9}), Code::GAME_MAIL_BOX_EMPTY},
      {ask(MailBoxRemove(), {{}, 1}), Code::SUCCESS, "mail 1 -3"},
      {ask(MailBoxRemoveAll(), {}), Code::SUCCESS},  // the other one still holds something
      {ask(MailBoxGetAll(), {}), Code::SUCCESS, "cash +50, item 73001 +1, mail 2 +2"},
      {ask(MailBoxRemoveAll(), {}), Code::SUCCESS, "mail 2 -3"},
      {ask(ItmeUseSelect(), {{}, {72001, 0}}), Code::SUCCESS},
      {ask(ItmeUseSelect(), {{}, {72002}}), Code::GAME_ITEM_NONEXISTENT},
      {ask(ItemUse(), {{}, {}, 72001, 1}), Code::SUCCESS, "item 72001 -1"},
      {ask(ItemUse(), {{}, {}, 70203, 1}), Code::GAME_ITEM_NO_USE},
      {ask(ItemSell(), {{}, potions, 2}), Code::SUCCESS, "gold +40, item 72001 -2"},
      {ask(ItemSell(), {{}, potions, 8}), Code::GAME_ITEM_SELL_COUNT_SHORTAGE},
      {ask(ItemSell(), {{}, potions, -8}), Code::FAILURE},
      {ask(ItemSell(), {{}, 999, 1}), Code::GAME_ITEM_NONEXISTENT},
      {ask(ItemSell(), {{}, hammer, 1}), Code::GAME_ITEM_WEARING_EQUIPMENT},
      {ask(ItemSellAll(), {{}, sales({{potions, 7}, {timber, 2}})}), Code::SUCCESS,
       "gold +160, item 70203 -2, item 72001 -7"},
      {ask(ItemSellAll(), {{}, sales({{timber, 1}, {potions, 1}})}), Code::GAME_ITEM_NONEXISTENT},  // neither is sold
      {ask(ItemEnchant(), {{}, hammer}), Code::SUCCESS, "gold -300, grade of 10101 +1, item 70203 -2"},
      {ask(ItemEnchant(), {{}, hammer}), Code::SUCCESS, "gold -600, grade of 10101 +1, item 70203 -4"},
      {ask(ItemEnchant(), {{}, hammer}), Code::GAME_ITEM_NEED_COUNT_SHORTAGE},
      {ask(ItemChange(), {{}, 0, hammer, 0}), Code::SUCCESS, "worn -1"},
      {ask(ItemChange(), {{}, 0, 0, hammer}), Code::SUCCESS, "worn +1"},
      {ask(ItemChange(), {{}, 0, hammer, timber}), Code::GAME_ITEM_NO_WEARING_EQUIPMENT},
      {ask(CompanionSummon(), {{}, 105}), Code::SUCCESS, "companion 105 +1, gold -1000, item 50105 -10"},
      {ask(CompanionSummon(), {{}, 105}), Code::GAME_COMPANION_CHARACTER_ALREADY},
      {ask(CompanionSummon(), {{}, 101}), Code::GAME_ITEM_NEED_COUNT_SHORTAGE},
      {ask(QuestStart(), {{}, 101}), Code::SUCCESS, "quest 101 +1"},
      {ask(QuestReward(), {{}, 101}), Code::GAME_QUEST_NEXT_QUANTITY_SHORTAGE},
      {ask(QuestStart(), {{}, 102}), Code::GAME_QUEST_EMPTY},
      {ask(EventSystemDaysLoginReward(), {{}, 1}), Code::SUCCESS, "gold +2000"},
      {ask(EventSystemDaysLoginReward(), {{}, 1}), Code::GAME_EVENT_SYSTEM_LOGIN_REWARD_ALREADY},
      {ask(EventSystemLevelUpReward(), {{}, 1}), Code::FAILURE},  // from level 3 on
      {ask(SingleGameStart(), {{}, 10102, {}}), Code::GAME_HUNT_NOT_CLEAR_HUNT},
      {ask(SingleGameStart(), {{}, 10101, {}}), Code::SUCCESS, "stamina -5"},
      {ask(SingleGameEnd(), {{}, "another", GameSlice::eGameResult::GameResult_Win, 3, {}}),
       Code::GAME_SINGLE_GAME_END_NO_AUTH},
      {ask(RandomShopCheck(), {}), Code::SUCCESS, "offers +6"},
      {ask(RandomShopReset(), {}), Code::SUCCESS, "gold -2000"},
      {ask(RandomShopReset(), {}), Code::SUCCESS, "gold -2000"},
      {ask(RandomShopBuy(), {{}, 4}), Code::GAME_GOLD_SHORTAGE},
      {ask(RandomShopBuy(), {{}, 7}), Code::GAME_RANDOM_SHOP_ITEM_EMPTY},
      {ask(CashShopBuy(), {{}, 0, 0, 1}), Code::GAME_SHOP_INIT},
      {ask(CashShopBuy(), {{}, 1, 1, 1}), Code::SUCCESS, "cash -50, gold +10000"},
      {ask(CashShopBuy(), {{}, 1, 1, 3}), Code::GAME_SHOP_ITEM_NONEXISTENT},  // no longer sold
      {ask(CashShopBuy(), {{}, 1, 1, 2}), Code::GAME_CASH_SHORTAGE},
      {ask(FriendShipSendAll(), {}), Code::SUCCESS},  // like all others
  };
  for (const Case& row : cases) {
    // Gives the index of the row, as the rows have no names.
    SCOPED_TRACE(&row - cases);
    // Has to be taken before asking, since Ask changes the same state object.
    const View before = ViewOf(*state);
    EXPECT_EQ(row.ask(), row.code);
    EXPECT_EQ(Difference(before, ViewOf(*state)), row.change);
  }
  EXPECT_EQ(TBL::HuntTable::MonsterHunt::Count(), 0);  // the client's tables are its own
  // What the client has merged is what the server holds, also after a restart.
  const auto merged = state;
  // The first round compares with the running server, the second with one that has read the saved
  // file. Enter puts a new object into state, so merged keeps what the client had gathered from
  // single answers.
  for (const bool isNew : {false, true}) {
    if (isNew) Start();
    LogIn();
    Enter();
    EXPECT_EQ(ChangedMembers(*ChangesBetween(*merged, *state)), std::vector<std::string_view>());
  }
}

// On a Saturday, when it gives more, to a player who knows of hunt missions.
TEST_F(AccountTest, AWonStageGivesWhatTheAnswerTells) {
  // Must precede Begin, because Start hands it to the account.
  prepare = [](Player& player) { player.GiveExperience(1000); };
  today = DateTime(2026, 12, 26);
  Begin();
  // Started before the first stage, so that its monsters count for the quest.
  Ask<QuestStart>({{}, 101});
  // The id of the game is known only once the answer to the start has been merged, so the end
  // request is built after it.
  const auto play = [this](int stars) {
    Ask<SingleGameStart>({{}, 10101, {}});
    return Ask<SingleGameEnd>(
        {{}, state->m_t_single_game->game_aoid, GameSlice::eGameResult::GameResult_Win, stars, {}});
  };
  // The expected state is built from the answer's lists and the tables, then compared with what
  // was merged. A reward that is told but not given, or given but not told, shows up as a
  // difference.
  View expected = ViewOf(*state);
  const auto end = play(2);
  expected["stamina"] -= 5;
  expected["gold"] += end.reward_gold;
  expected["exp"] += end.reward_exp;
  expected["stars 10101"] = 2;
  expected["kills of 101"] = 4;
  const GameData data(CONTENT_FOLDER "/tables");
  for (const int id : end.drop_list) {
    const auto& drop = *data.Find<TBL::DropgroupTable::Dropgroup>(id);
    // On Saturday drops grow by a quarter, so 4 become 5. Class and mission rewards below are
    // added without the increase.
    expected[fmt::format("item {}", drop.Item_ID)] += drop.Item_quantity * 5 / 4;
  }
  for (const int id : end.class_reward_list) {
    const auto& reward = *data.Find<TBL::HuntTable::ClassRewards>(id);
    expected[fmt::format("item {}", reward.Item_ID)] += reward.Item_Quantity;
  }
  for (const int id : end.hunt_complete_list) {
    const auto& mission = *data.Find<TBL::HuntMissionTable::HuntMission>(id);
    expected["gold"] += mission.Reward_gold;
    expected[fmt::format("item {}", mission.Reward_item)] += mission.Reward_quantity;
  }
  // Makes sure that the mission loop above really had something to add.
  EXPECT_EQ(end.hunt_complete_list.size(), 1u);
  EXPECT_EQ(Difference(expected, ViewOf(*state)), "");
  // Gold is 250 here and 200 on the Monday below, the same quarter as for the drops.
  EXPECT_EQ(std::pair(end.reward_gold, end.reward_exp), std::pair(250, 60));
  today = DateTime(2026, 12, 28);
  EXPECT_EQ(play(1).reward_gold, 200);
  for (int times = 0; times < 2; ++times) play(1);
  // Three more wins leave the quest's count at 4, and their single star does not replace the two
  // from the first win.
  EXPECT_EQ(ViewOf(*state)["kills of 101"], 4);
  EXPECT_EQ(ViewOf(*state)["stars 10101"], 2);
  EXPECT_EQ(Ask<QuestReward>({{}, 101}).ret, Code::SUCCESS);
  // Taking the reward brings the next quest, and 1 means that it is there but not yet fulfilled.
  EXPECT_EQ(ViewOf(*state)["quest 102"], 1);
}

TEST_F(AccountTest, AHeroHasPlayedTheTutorialOnceHeHasEndedIt) {
  Begin();
  EXPECT_FALSE(HasPlayedTutorial());
  Ask<Tutorial>({{}, 1, false});
  EXPECT_TRUE(HasPlayedTutorial());
}

TEST_F(AccountTest, WhoeverLeavesTheTutorialAndWinsAStageIsNotSentBack) {
  Begin();
  Ask<SingleGameStart>({{}, 10101, {}});
  Ask<SingleGameEnd>({{}, state->m_t_single_game->game_aoid, GameSlice::eGameResult::GameResult_Win, 3, {}});
  EXPECT_TRUE(HasPlayedTutorial());
  // Lessons 1 and 2 count as cleared by the win, while later ones must stay open.
  for (const auto& lesson : state->m_t_tutorial->tutorial_list) {
    EXPECT_EQ(lesson->tutorial_clear, lesson->tutorial_id <= 2);  // the second one is about the first stage
  }
}

TEST_F(AccountTest, AnOfferCostsItsPriceOnce) {
  Begin();
  Ask<RandomShopCheck>({});
  // Price and count are read before buying, because the answer is merged into the state this
  // reference points into.
  const auto& offer = *state->m_t_random_shop->item_list[0];
  View expected = ViewOf(*state);
  // A bargain price of 0 means that there is no bargain, so the ordinary price applies.
  expected["gold"] -= offer.bargain_price ? offer.bargain_price : offer.price;
  expected[fmt::format("item {}", offer.item_id)] += offer.count;
  EXPECT_EQ(Ask<RandomShopBuy>({{}, 1}).ret, Code::SUCCESS);
  EXPECT_EQ(Ask<RandomShopBuy>({{}, 1}).ret, Code::GAME_RANDOM_SHOP_ITEM_ALREADY);
  // Compared after both attempts, so it also proves that the refused one took no gold and gave no
  // item.
  EXPECT_EQ(Difference(expected, ViewOf(*state)), "");
}

// A new character can do little yet, and is told why.
TEST_F(AccountTest, WhatHasToBeEarnedIsRefused) {
  Begin();
  // Asks at once and returns the code, so the order of the lines is the order of the requests.
  const auto ask = [this]<class Op>(Op, typename Op::In in) { return Ask<Op>(in).ret; };
  EXPECT_EQ(ask(SingleGameMoppingUpTicket(), {{}, 10101, 1}), Code::FAILURE);
  EXPECT_EQ(ask(SingleGameStageReward(), {{}, 1011}), Code::GAME_HUNT_STAGE_REWARD_CLEAR_POINT_SHORTAGE);
  EXPECT_EQ(ask(CompanionLocalMissionStart(), {{}, 1, {101}}), Code::GAME_HUNT_NOT_CLEAR_HUNT);
  EXPECT_EQ(ask(CompanionLocalMissionDone(), {{}, 1, true}), Code::GAME_COMPANION_LOCAL_MISSION_EMPTY);
  EXPECT_EQ(ask(MonsterAssaultMineAttackStart(), {{}, false, 2, {}}), Code::GAME_INFINITE_DUNGEON_NO_PREV_LEVEL_CLEAR);
  EXPECT_EQ(ask(MonsterAssaultMineAttackStart(), {{}, true, 1, {}}), Code::GAME_INFINITE_DUNGEON_NO_INVATION);
  EXPECT_EQ(ask(MonsterAssaultMineAttackReward(), {}), Code::GAME_INFINITE_DUNGEON_NO_REWARD);
  EXPECT_EQ(ask(MonsterAssaultMineAttackEnd(), {{}, "", false, 1, true, {}}), Code::GAME_INFINITE_DUNGEON_NO_AUTH);
  for (int refresh = 0; refresh < 3; ++refresh) EXPECT_EQ(ask(HuntMissionRefresh(), {}), Code::SUCCESS);
  // Taken after three refreshes, which only have to succeed. The fourth is the one that must cost
  // 20 cash.
  const View before = ViewOf(*state);
  EXPECT_EQ(ask(HuntMissionRefresh(), {}), Code::SUCCESS);
  EXPECT_EQ(Difference(before, ViewOf(*state)), "cash -20");
}

TEST_F(AccountTest, TicketsWinWhatWasWonWithAllStars) {
  Begin();
  Ask<SingleGameStart>({{}, 10101, {}});
  // All three stars are needed first: a character without this win is refused the tickets in the
  // test above.
  Ask<SingleGameEnd>({{}, state->m_t_single_game->game_aoid, GameSlice::eGameResult::GameResult_Win, 3, {}});
  const View before = ViewOf(*state);
  const auto out = Ask<SingleGameMoppingUpTicket>({{}, 10101, 2});
  EXPECT_EQ(out.ret, Code::SUCCESS);
  // One entry for each ticket used.
  EXPECT_EQ(out.drop_list.size(), 2u);
  std::int64_t dropped = 0;  // a stage may drop tickets too
  for (const auto& turn : out.drop_list) {
    for (const auto& item : turn->reward_items) dropped += item->item_id == 75001 ? item->item_count : 0;
  }
  // Two tickets are spent, but a drop may return some: with one dropped, the count falls by only
  // 1.
  EXPECT_EQ(ViewOf(*state)["item 75001"], before.at("item 75001") - 2 + dropped);
  EXPECT_EQ(ViewOf(*state)["stamina"], before.at("stamina") - 10);
  EXPECT_EQ(ViewOf(*state)["exp"], before.at("exp") + out.reward_exp);
  // More than the player has left, so the request must fail for want of tickets.
  EXPECT_EQ(Ask<SingleGameMoppingUpTicket>({{}, 10101, 9}).ret, Code::GAME_ITEM_NEED_COUNT_SHORTAGE);
}

TEST_F(AccountTest, ABattleBeginsWithWhatItsMonstersThink) {
  Begin();
  const auto ai = Ask<SingleGameStart>({{}, 10101, {}}).out_waveMonsterAi;
  ASSERT_TRUE(ai);
  const auto bytes = Bzip2::Decompress(std::vector<std::uint8_t>(ai->data.begin(), ai->data.end()), 1 << 20);
  ByteReader reader(bytes);
  // The order must match that of rowClasses, because the rows of the three kinds follow each other
  // in one stream and each has to be read with its own layout.
  const int counts[] = {ai->ai_count, ai->battle_count, ai->pattern_count};
  for (std::size_t i = 0; i < std::size(counts); ++i) {
    const RowClass& rowClass = TBL::AiMonsterInfoTable::file.rowClasses[i];
    void* row = nullptr;
    const auto memory = rowClass.make(1, row);
    EXPECT_GT(counts[i], 0);
    // Every read overwrites the same row, as only the reader's progress matters here.
    for (int count = 0; count < counts[i]; ++count) ReadRow(rowClass, reader, row);
  }
  // Bytes left over would mean that the counts or the layouts do not fit the data.
  EXPECT_EQ(reader.Remaining(), 0);
}

TEST_F(AccountTest, WhoClosesTheGameAmidATrialHasUsedHisEntry) {
  prepare = [](Player& player) { player.GiveExperience(1'000'000); };
  Begin();
  const auto start = std::make_shared<GameSlice::ArenaChallengeStartInfo>();
  start->challenge_id = 108;
  ASSERT_EQ(Ask<ArenaGameChallengeStart>({{}, start, {}}).ret, Code::SUCCESS);
  // Entering again without ending the trial is how a closed game looks to the server. It also
  // drops the client's state, so the count read below comes from the server.
  Enter();
  Ask<ArenaGameChallengeInfo>({});
  EXPECT_EQ(state->m_t_count_check_List[0]->count, 1);
}

TEST_F(AccountTest, OnlyWhoHasSignedInIsServed) {
  Start(false);
  // Without the development login a mere name is not enough. Begin then starts the server again
  // with it allowed.
  EXPECT_EQ(LogIn(), "refused");
  Begin();
  EXPECT_EQ(Ask<GameSlice::GameServer::ServerInfo>({"guessed", 1, 1, "", ""}).ret, Code::SESSION_EMPTY);
  // Another character is asked for here, but the nickname is already taken.
  EXPECT_EQ(Ask<CreateCharacter>({session, 1, 1, "", "", 2, "Mina", {}, {}}).ret, Code::GAME_NICK_NAME_ALREADY);
  EXPECT_EQ(Ask<CharacterInfo>({token, 1}).redis_character->nick_name, "Mina");
  const std::int64_t old = token;
  Enter();
  // Puts the token from before the second entry back and keeps the new one. Each entry makes the
  // earlier token invalid, so the old one must be told to reload.
  const std::int64_t current = std::exchange(token, old);
  EXPECT_EQ(Ask<QuestStart>({{}, 101}).ret, Code::GAME_LOGIN_RELOAD);
  // The refusal must not have harmed the client's state, which is used again with the current
  // token.
  EXPECT_EQ(state->uid, 1);
  token = current;
  EXPECT_EQ(Ask<QuestStart>({{}, 101}).ret, Code::SUCCESS);
  EXPECT_EQ(Ask<LogoutCharacter>({token, 1, {}}).ret, Code::SUCCESS);
  // The token was valid until the logout, which must end it at once.
  EXPECT_EQ(Ask<FriendShipSendAll>({}).ret, Code::GAME_LOGIN_RELOAD);
}

TEST_F(AccountTest, AChangeWhoseAnswerWasLostComesWithTheNextOne) {
  Begin();
  const auto held = state;
  // A copy is needed because Ask merges in place. Sharing the object would let the held state
  // learn of the summon.
  state = CopyTables(*held);
  Ask<CompanionSummon>({{}, 105});
  const View all = ViewOf(*state);
  // Going back to the held state brings back its old update counters, as if the answer had never
  // arrived. From these the server must see that the summon is still to be sent.
  state = held;
  Ask<FriendShipSendAll>({});
  EXPECT_EQ(Difference(all, ViewOf(*state)), "");
}

TEST_F(AccountTest, ADamagedFileIsPutAside) {
  Begin();
  const auto size = std::filesystem::file_size(file);
  // Overwrites two bytes in the middle without changing the size. The temporary stream is closed
  // at the end of the statement, so the damage is on disk before the server starts again.
  std::fstream(file, std::ios::in | std::ios::out).seekp(static_cast<long>(size / 2)).put('x').put('y');
  Start();
  EXPECT_NE(account->Warning().find(file + ".damaged"), std::string::npos) << account->Warning();
  // The same size shows that the file was moved aside whole.
  EXPECT_EQ(std::filesystem::file_size(file + ".damaged"), size);
  LogIn();
  EXPECT_TRUE(Ask<GameSlice::GameServer::ServerInfo>({session, 1, 1, "", ""}).server_info_list.empty());
  Start();
  // A file already put aside must not be reported at the next start.
  EXPECT_EQ(account->Warning(), "");
}

TEST_F(AccountTest, OnlyAFileOfItsOwnIsTouched) {
  const AccountSettings same{.tables = CONTENT_FOLDER "/tables", .folder = folder};
  Begin();
  // The temporary object is destroyed at the end of the statement, before the first server is
  // stopped below.
  EXPECT_NE(Accounts(same).Warning(), "");  // while the first server runs
  server.reset();
  account.reset();
  std::filesystem::create_directory(folder / "other");
  std::ofstream(folder / "notes.txt") << "mine";
  // With the first server gone the folder is free again, and a foreign folder and text file in it
  // are no reason for a warning.
  EXPECT_EQ(Accounts(same).Warning(), "");
  EXPECT_TRUE(std::filesystem::exists(folder / "notes.txt"));
}

TEST_F(AccountTest, EachNameHasAnAccountOfItsOwn) {
  Begin();
  const auto create = [this](int character, const char* nickName) {
    return Ask<CreateCharacter>({session, 1, 1, "", "", character, nickName, {}, {}});
  };
  // A name with path characters and a letter outside ASCII must work like any other, also after
  // the restart below.
  LogIn("../Jo/é");
  // Nicknames are unique across accounts, while the list in the next line holds only the
  // characters of the one logged in.
  EXPECT_EQ(create(1, "Mina").ret, Code::GAME_NICK_NAME_ALREADY);
  EXPECT_EQ(create(1, "Jo").server_info_list.size(), 1U);
  // Logs in as a side effect, so the session afterwards belongs to the name asked for last. That
  // is why the request for character 1 below is made as the second account.
  const auto list = [this](const std::string& name) {
    LogIn(name);
    std::string all;
    for (const auto& each : Ask<GameSlice::GameServer::ServerInfo>({session, 1, 1, "", ""}).server_info_list) {
      all += fmt::format("{} {}, ", each->uid, each->nick_name);
    }
    return all;
  };
  Start();
  EXPECT_EQ(list("mina"), "1 Mina, ");
  EXPECT_EQ(list("../Jo/é"), "2 Jo, ");
  EXPECT_EQ(Ask<LoginCharacter>({session, 1, 1, "", "", 1, {}}).ret, Code::FAILURE);  // it is somebody else's

  // An account from before there were names belongs to the first who comes.
  server.reset();
  account.reset();
  const std::string aside = folder.string() + "-aside";
  // Recreates the older layout, in which the account was a single file at the path that is now the
  // folder. It has to leave the folder first, since the folder is removed to make room for it.
  std::filesystem::rename(file, aside);
  std::filesystem::remove_all(folder);
  std::filesystem::rename(aside, folder);
  Start();
  EXPECT_EQ(list("new"), "1 Mina, ");
  // The first name has taken the old account over, so the second finds nothing.
  EXPECT_EQ(list("newer"), "");
}

// A survey pays the player whom it names.
const AddRules paying{On<SurveyCallBack>([](Player& player, const auto& in, auto&) {
  // ChangeOther reports false when the id belongs to the asking player or to nobody, and the rule
  // turns this into a refusal.
  if (!player.ChangeOther(in.survey_id, [](Player& other) { other.Give(kGoldItem, 500); }))
    throw Refusal{Code::FAILURE};
})};

TEST_F(AccountTest, ARuleReachesOtherPlayersWhoHearOfItWithTheirNextAnswer) {
  Begin();
  // Holds the first player's token and state, so that both can be put back after the second has
  // entered.
  const auto mina = std::pair(token, state);
  LogIn("jo");
  Ask<CreateCharacter>({session, 1, 1, "", "", 1, "Jo", {}, {}});
  Enter(2);
  EXPECT_EQ(Ask<SurveyCallBack>({{}, 1}).ret, Code::SUCCESS);
  EXPECT_EQ(Ask<SurveyCallBack>({{}, 2}).ret, Code::FAILURE);  // himself
  EXPECT_EQ(Ask<SurveyCallBack>({{}, 3}).ret, Code::FAILURE);
  std::tie(token, state) = mina;
  const View before = ViewOf(*state);
  // Any request would do: it changes nothing itself, and its answer brings the gold paid
  // meanwhile.
  Ask<FriendShipSendAll>({});
  EXPECT_EQ(Difference(before, ViewOf(*state)), "gold +500");
}

TEST(Player, KeepsItsStaminaWhenTheClockIsSetBack) {
  const GameData data(CONTENT_FOLDER "/tables");
  Random random(1);
  const auto tables = CreateContainer<GameTables>();
  tables->m_t_limit->stamina_max = 50;
  tables->m_t_stamina->point = 7;
  // The last change lies 1,000,000 seconds in the future, which makes the time gone by negative.
  // It is set before the player is built on these tables.
  tables->m_t_stamina->change_tick = (DateTime::Now() + TimeSpan::Seconds(1e6)).Ticks();
  Player player(data, random, *tables);
  player.RestoreStamina();
  // Below the maximum of 50 a wrong step in either direction would show: stamina must neither be
  // taken for the negative time nor given.
  EXPECT_EQ(tables->m_t_stamina->point, 7);
  // The time of the last change is moved back to now, so that recovery does not wait for the clock
  // to catch up.
  EXPECT_EQ(tables->m_t_stamina->change_tick, player.now.Ticks());
}

}  // namespace
