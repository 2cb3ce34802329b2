/*
 * Checks how a delta from the server is merged into the tables that the client holds, and how
 * records look as bytes. AffectedTables merges rows by key: a later row replaces its namesake,
 * deleted ones go, and the list ends up sorted with its flags reset. Single records are changed in
 * place. The helpers build rows and turn lists into short texts for comparison; one test sets the
 * merge against a plain version written by hand, others cover missing elements, bad messages and
 * the exact layout.
 */
#include "protocol/Containers.h"

#include "base/Random.h"
#include "protocol/Companions.h"
#include "protocol/Guild.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Skills.h"
#include "protocol/Social.h"
#include "protocol/Surveys.h"
#include "tests/protocol/Messages.h"

#include <gtest/gtest.h>

using namespace Database::game;
using Database::guild::Guilds;
using Database::guild::t_raid_general;
using Database::guild::t_raid_reward;
using InternalBase::eDirtyFlag;
using enum InternalBase::eDirtyFlag;

namespace {

std::shared_ptr<t_companion> Companion(int id, eDirtyFlag flag, int level = 1) {
  auto companion = std::make_shared<t_companion>();
  companion->character_id = id;
  companion->eflag = flag;
  companion->level = static_cast<std::int16_t>(level);
  return companion;
}

std::shared_ptr<t_skill> Skill(int id) {
  auto skill = std::make_shared<t_skill>();
  skill->skill_id = id;
  return skill;
}

// The row and its skill list have separate flags, because a row can change while its skills are
// kept.
std::shared_ptr<t_inventory> Item(std::int64_t uid, eDirtyFlag flag, eDirtyFlag skillFlag, std::vector<int> skills) {
  auto item = std::make_shared<t_inventory>();
  item->item_uid = uid;
  item->eflag = flag;
  item->skill_list_eflag = skillFlag;
  for (const int skill : skills) item->skill_list.Items().push_back(Skill(skill));
  return item;
}

// As a server's answer brings it.
template <class Container>
void Receive(Container& held, const Container& delta) {
  // The trip through bytes gives the merge instances of its own, so held can't end up sharing a
  // row with the caller's delta.
  AffectedTables(held, *Read<Container>(Written(delta)));
}

std::string Levels(const GameTables& tables) {
  std::string text;
  for (const auto& row : tables.m_t_companion_List) {
    // An exclamation mark betrays a row whose flag the merge didn't reset.
    text += fmt::format("{}:{}{} ", row->character_id, row->level, row->eflag == NONE ? "" : "!");
  }
  return text;
}

std::string Describe(const List<std::shared_ptr<t_inventory>>& items) {
  std::string text;
  for (const auto& item : items) {
    text += fmt::format("{}/{}/{}", item->item_uid, static_cast<int>(item->eflag),
                        static_cast<int>(item->skill_list_eflag));
    for (const auto& skill : item->skill_list) text += fmt::format(" {}", skill->skill_id);
    text += "; ";
  }
  return text;
}

}  // namespace

TEST(Containers, AReceivedDeltaEndsUpInOrderUnderTheRightNames) {
  const auto held = CreateContainer<GameTables>();
  EXPECT_EQ(held->last_update_increment, 1);
  EXPECT_EQ(held->m_t_companion_hunt_group->selected_character_ids.size(), 3u);

  GameTables delta;
  delta.nick_name = "Haru";
  delta.last_update_increment = 7;
  // Number 30 comes twice and the later row, level 2, wins. Number 20 is taken in although its
  // flag is NONE: list rows are merged whatever their flag, while a single record with NONE is
  // passed over.
  delta.m_t_companion_List = {Companion(30, CHANGE), Companion(-5, CHANGE), Companion(20, NONE),
                              Companion(30, CHANGE, 2)};
  delta.m_t_player = std::make_shared<t_player>();
  delta.m_t_player->gold = 100;
  delta.m_t_player->eflag = CHANGE;
  // Kept across both merges to show that the record is changed in place and not replaced.
  const t_player* const player = held->m_t_player.get();
  Receive(*held, delta);
  EXPECT_EQ(Levels(*held), "-5:1 20:1 30:2 ");
  EXPECT_EQ(held->nick_name, "Haru");
  EXPECT_EQ(held->m_t_player.get(), player) << "who holds a single record sees it change";
  EXPECT_EQ(player->gold, 100);
  EXPECT_EQ(player->eflag, NONE);
  // Plain members such as nick_name changed too, but only flagged records and lists are named.
  EXPECT_EQ(ChangedMembers(delta), (std::vector<std::string_view>{"m_t_player", "m_t_companion_List"}));

  // Has to be a deep copy: the next merge changes -5 and drops 20, and the copy must still show
  // the old rows.
  const auto before = CopyTables(*held);
  GameTables second;
  // Covers a new key between two others, a deletion, the deletion of a key that isn't held, a
  // replacement and a new last key. Number 99 must leave no trace.
  second.m_t_companion_List = {Companion(25, CHANGE, 3), Companion(20, DELETE), Companion(99, DELETE),
                               Companion(-5, CHANGE, 4), Companion(40, CHANGE)};
  second.m_t_player = std::make_shared<t_player>();
  second.m_t_player->gold = 5;  // not flagged: nothing changed
  Receive(*held, second);
  EXPECT_EQ(Levels(*held), "-5:4 25:3 30:2 40:1 ");
  // Plain members are taken over from each delta as they are, so one that leaves nick_name empty
  // also empties it in held.
  EXPECT_EQ(held->nick_name, "");
  EXPECT_EQ(player->gold, 100);
  EXPECT_EQ(Levels(*before), "-5:1 20:1 30:2 ");
}

// What a merge comes to, row by row: the first namesake goes, a copy comes last, and then the list is tidied.
static void MergeByHand(List<std::shared_ptr<t_inventory>>& held, const List<std::shared_ptr<t_inventory>>& delta) {
  auto& rows = held.Items();
  for (const auto& change : delta) {
    auto copy = Rpc::DeepCopy(*change);
    const auto old = std::ranges::find(rows, change->item_uid, &t_inventory::item_uid);
    if (old != rows.end()) {
      // DELETE on the skill list means that the skills weren't sent, so the held ones stay.
      // Without an old row the flag remains DELETE; Describe prints it, so the real merge has to
      // leave it as well.
      if (copy->skill_list_eflag == DELETE) {
        copy->skill_list = (*old)->skill_list;
        copy->skill_list_eflag = NONE;
      }
      rows.erase(old);
    }
    rows.push_back(copy);
  }
  // Deleted rows go only after the whole delta was applied, since a later row may still build on
  // them. If a delta deletes 5 with skill 4 and then changes 5 with its skill flag on DELETE, the
  // row comes back with skill 4.
  std::erase_if(rows, [](const auto& row) { return row->eflag == DELETE; });
  std::ranges::sort(rows, {}, &t_inventory::item_uid);
  for (const auto& row : rows) row->eflag = NONE;
}

TEST(Containers, MergingByKeyGivesWhatMergingRowByRowDoes) {
  // A fixed seed makes a failing round come again on the next run.
  Random random(5);
  const auto held = CreateContainer<GameTables>();
  List<std::shared_ptr<t_inventory>> expected;
  for (int round = 0; round < 2000; ++round) {
    GameTables delta;
    for (int count = random.Between(0, 6); count > 0; --count) {
      // With only 17 possible keys and up to six rows, namesakes turn up often, both within one
      // delta and between delta and held list.
      delta.m_t_inventory_List.Items().push_back(Item(random.Between(-8, 8), eDirtyFlag{random.Between(0, 3)},
                                                      eDirtyFlag{random.Between(0, 3)}, {random.Between(1, 1000)}));
    }
    // Taken before the merge, as it serves twice: it names the failing input, and it proves below
    // that the merge left the delta unchanged.
    const std::string sent = Describe(delta.m_t_inventory_List);
    MergeByHand(expected, delta.m_t_inventory_List);
    AffectedTables(*held, delta);
    ASSERT_EQ(Describe(held->m_t_inventory_List), Describe(expected)) << sent;
    ASSERT_EQ(Describe(delta.m_t_inventory_List), sent);
    // Each row was built with one skill, so the first exists. Had held kept that very instance,
    // its 0 would show up in a later round, because expected holds deep copies.
    for (const auto& row : delta.m_t_inventory_List) row->skill_list.Items()[0]->skill_id = 0;  // nothing is shared
  }
}

TEST(Containers, RowsWithoutAKeyTakeThePlaceOfTheOldest) {
  // Each case gives the rows held, the rows sent and the rows left. Without a key all rows count
  // as equal, so each one sent pushes out the first and goes to the end. Two rows sent to an empty
  // list leave one, since the second replaces the first; five sent to three leave three.
  const std::array<std::size_t, 3> cases[] = {{0, 2, 1}, {1, 2, 1}, {3, 1, 3}, {3, 5, 3}};
  for (const auto& [held, sent, left] : cases) {
    const auto tables = CreateContainer<GameTables>();
    for (std::size_t i = 0; i < held; ++i) tables->m_t_temp1_List.Items().push_back(std::make_shared<t_temp1>());
    const List<std::shared_ptr<t_temp1>> before =
        std::vector(tables->m_t_temp1_List.begin(), tables->m_t_temp1_List.end());
    GameTables delta;
    for (std::size_t i = 0; i < sent; ++i) delta.m_t_temp1_List.Items().push_back(std::make_shared<t_temp1>());
    AffectedTables(*tables, delta);
    ASSERT_EQ(tables->m_t_temp1_List.size(), left);
    // Those that survive move forward by the number sent: with 3 held and 1 sent, the old rows 1
    // and 2 are now 0 and 1. With as many sent as held, none survives and the loop doesn't run.
    for (std::size_t i = sent; i < held; ++i) EXPECT_EQ(tables->m_t_temp1_List[i - sent], before[i]);
    // The last one sent first takes the place of an old row and is then dropped itself, so the
    // list shrinks by one.
    delta.m_t_temp1_List[sent - 1]->eflag = DELETE;
    AffectedTables(*tables, delta);
    EXPECT_EQ(tables->m_t_temp1_List.size(), left - 1);
  }
}

TEST(Containers, KeysOfSeveralPartsAndTextsDecideInTurn) {
  const auto apply = [](std::int64_t uid, std::string name, std::string master) {
    auto row = std::make_shared<t_guild_apply>();
    row->guild_uid = uid;
    row->guild_name = std::move(name);
    row->guild_master_name = std::move(master);
    return row;
  };
  const auto held = CreateContainer<GameTables>();
  GameTables delta;
  // The uid decides first, then the guild name, then the master name. The row 1, a, b comes twice,
  // and one remains.
  delta.m_t_guild_apply_List = {apply(2, "a", "a"), apply(1, "b", "a"), apply(1, "a", "b"), apply(1, "a", "a"),
                                apply(1, "a", "b")};
  AffectedTables(*held, delta);
  std::string order;
  for (const auto& row : held->m_t_guild_apply_List) {
    order += fmt::format("{}{}{} ", row->guild_uid, row->guild_name, row->guild_master_name);
  }
  EXPECT_EQ(order, "1aa 1ab 1ba 2aa ");

  const auto reward = [](int raid, std::int64_t uid, int key) {
    auto row = std::make_shared<t_raid_reward>();
    row->guild_raid_id = static_cast<std::int16_t>(raid);
    row->uid = uid;
    row->key = key;
    return row;
  };
  EXPECT_TRUE(IsEqualKey(*reward(1, 1LL << 40, 3), *reward(1, 1LL << 40, 3)));
  // The low 32 bits of 1 << 40 are all zero, so a comparison that cut the uid to an int would take
  // these two for equal.
  EXPECT_FALSE(IsEqualKey(*reward(1, 1LL << 40, 3), *reward(1, 0, 3)));
  EXPECT_FALSE(IsEqualKey(*reward(1, 0, 3), *reward(1, 0, 4)));
  EXPECT_TRUE(IsEqualKey(*Skill(1), *Skill(2))) << "no key";
}

TEST(Containers, ADeletedSingleRecordKeepsItsKeyAlone) {
  const auto held = CreateContainer<GameTables>();
  GameTables delta;
  delta.m_t_companion_battle = std::make_shared<t_companion_battle>();
  delta.m_t_companion_battle->game_aoid = "key";
  delta.m_t_companion_battle->honor = 9;
  delta.m_t_companion_battle->daily_reward = {1, 2};
  delta.m_t_companion_battle->selected_character_ids = {1, 2, 3};
  delta.m_t_companion_battle->eflag = CHANGE;
  AffectedTables(*held, delta);
  EXPECT_EQ(held->m_t_companion_battle->honor, 9);
  // The delta still carries honor 9 and its lists. DELETE must ignore them and reset the record,
  // which itself stays in place.
  delta.m_t_companion_battle->eflag = DELETE;
  AffectedTables(*held, delta);
  EXPECT_EQ(held->m_t_companion_battle->game_aoid, "key");
  EXPECT_EQ(held->m_t_companion_battle->honor, 0);
  EXPECT_TRUE(held->m_t_companion_battle->daily_reward.empty());
  // A list of fixed length keeps its three places and gets zeros, while daily_reward becomes
  // empty.
  EXPECT_EQ(held->m_t_companion_battle->selected_character_ids[2], 0);
  EXPECT_EQ(held->m_t_companion_battle->eflag, NONE);
  EXPECT_TRUE(ChangedMembers(delta).empty()) << "one of the two that nobody is told of";
}

TEST(Containers, OneKeptAsDecodedIsArrangedFirst) {
  const auto survey = [](int id, eDirtyFlag flag) {
    auto row = std::make_shared<t_survey_info>();
    row->survey_id = id;
    row->eflag = flag;
    row->reward_item_list = {nullptr};
    return row;
  };
  SurveyTables sent;
  // ArrangeContainer has to bring a list that never went through a merge into the same state: the
  // missing and the deleted row go, 1 comes before 3, and the flags are reset.
  sent.m_t_survey_info_List = {survey(3, CHANGE), nullptr, survey(1, NONE), survey(2, DELETE)};
  const auto held = Read<SurveyTables>(Written(sent));
  ArrangeContainer(*held);
  ASSERT_EQ(held->m_t_survey_info_List.size(), 2u);
  EXPECT_EQ(held->m_t_survey_info_List[0]->survey_id, 1);
  EXPECT_EQ(held->m_t_survey_info_List[1]->survey_id, 3);
  EXPECT_EQ(held->m_t_survey_info_List[1]->eflag, NONE);
  EXPECT_NE(held->m_t_survey_info_List[1]->reward_item_list[0], nullptr);
}

TEST(Containers, MissingElementsDoNoHarm) {
  GameTables held;  // even single records are missing
  GameTables delta;
  delta.m_t_companion_List = {nullptr, Companion(2, CHANGE), nullptr};
  // The gap inside a row is filled with an empty gem, as sockets are told apart by their place;
  // the missing rows of the list above are dropped.
  delta.m_t_companion_List[1]->gem_sockets = {nullptr, std::make_shared<t_gem>()};
  delta.m_t_player = std::make_shared<t_player>();
  delta.m_t_player->eflag = CHANGE;
  Receive(held, delta);
  ASSERT_EQ(held.m_t_companion_List.size(), 1u);
  EXPECT_EQ(held.m_t_companion_List[0]->gem_sockets[0]->equip_item_id, 0);
  EXPECT_NE(held.m_t_player, nullptr);
  EXPECT_NE(CopyTables(held)->m_t_stamina, nullptr);
  // A delta must be of the same class as the container that it is merged into.
  EXPECT_THROW(AffectedTables(held, SurveyTables()), std::invalid_argument);
}

namespace {

std::vector<std::uint8_t> Encapsulated(std::vector<std::uint8_t> body) {
  // The size counts its own four bytes and the two of the encoding, hence 6 more than the body.
  // Only its lowest byte is filled in, so a body may have at most 249 bytes.
  std::vector<std::uint8_t> bytes{static_cast<std::uint8_t>(body.size() + 6), 0, 0, 0, 1, 1};
  bytes.insert(bytes.end(), body.begin(), body.end());
  return bytes;
}

}  // namespace

TEST(Containers, ABadMessageIsRefusedAsAWhole) {
  const auto surveys = [](std::vector<std::uint8_t> list) {
    // Holds the start of a SurveyTables instance up to its survey list, so that a case needs to
    // give only the bytes of that list.
    std::vector<std::uint8_t> body{1, 0x23, 0xFF, 0x20, 0x99, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    body.insert(body.end(), list.begin(), list.end());
    return Encapsulated(body);
  };
  // Shows that the bytes around the list are valid, so the failures below come from the list
  // alone. Reading keeps the missing row; dropping it is left to ArrangeContainer.
  EXPECT_EQ(Read<SurveyTables>(surveys({1, 0}))->m_t_survey_info_List.size(), 1u);  // one missing element
  const std::vector<std::uint8_t> bad[] = {
      {0xFF, 0xFF, 0xFF, 0xFF, 0x7F, 0},                // more rows than the message could hold
      {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0},                // less than none
      {1, 1, 0x23, 0xFF, 7, 0, 0, 0},                   // an unknown class
      {1, 1, 0x23, 0xFF, 0x53, 0x46, 0, 0, 5, 0, 0, 0}  // a gem is no survey
  };
  for (const auto& list : bad) EXPECT_THROW(Read<SurveyTables>(surveys(list)), Rpc::LocalException);
}

// The layout that servers speak.
TEST(Records, TravelAsTheseBytes) {
  // Neighbouring fields get different numbers, so two that change places show up in the bytes.
  auto gem = std::make_shared<t_gem>();
  gem->equip_item_id = 5;
  t_inventory item;
  item.gem_sockets = {gem};
  item.eflag = CHANGE;
  item.item_uid = 0x0102030405060708;
  item.item_id = 10;
  item.item_state = 11;
  item.count = 12;
  item.enchant_grade = 13;
  item.skill_list_eflag = DELETE;
  t_companion_hunt_group party;
  party.selected_character_ids = {1, 2, -1};
  t_raid_general raid;
  raid.guild_raid_id = 3;
  raid.is_unlocked = true;
  raid.key = 4;
  raid.hp = 5;
  t_companion companion;
  companion.promotion_equip = {1, 0, 0, 0, 0, 1};
  companion.character_id = 6;
  companion.exp = 7;
  companion.level = 8;
  companion.promotion_level = 9;
  companion.evolution_grade = 10;
  companion.combat_point = 11;

  // The pairs refer to the records above and don't copy them.
  const std::pair<const Rpc::Object&, std::vector<std::uint8_t>> cases[] = {
      {*gem, {1, 0x23, 0xFF, 0x53, 0x46, 0, 0, 5, 0, 0, 0}},
      {item, {1,  0x23, 0xFF, 0x19, 0x2E, 0,    0,                                       // class 11801
              1,  1,    0x23, 0xFF, 0x53, 0x46, 0,    0,    5,    0, 0, 0,               // one gem
              0,  2,    8,    7,    6,    5,    4,    3,    2,    1,                     // no skills, flag, uid
              10, 0,    0,    0,    11,   0,    0,    0,    12,   0, 0, 0, 13, 0, 0, 0,  //
              1,  1,    0,    0x80, 0xB5, 0xF7, 0xF5, 0x7F, 0x9F, 8,                     // 1970-01-01
              1}},
      {party, {1, 0x23, 0xFF, 0x53, 0x2D, 0, 0, 3, 1, 0, 0, 0, 2, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF, 0}},
      {raid, {1, 0x23, 0xFF, 0x0D, 0x52, 0, 0, 0, 3, 0, 1, 4, 0, 0, 0, 5, 0, 0, 0}},
      {companion, {1, 0x23, 0xFF, 0x52, 0x2D, 0, 0, 0, 6, 1, 0, 0, 0, 0, 1, 0, 0,  // lists, flag
                   6, 0,    0,    0,    7,    0, 0, 0, 0, 0, 0, 0, 8, 0, 9, 0, 10, 0, 11, 0, 0, 0}},
  };
  for (const auto& [record, bytes] : cases) {
    EXPECT_EQ(Written(record), Encapsulated(bytes)) << record.rpc_id();
    // Reading the expected bytes and writing them again shows that decoding loses nothing either.
    EXPECT_EQ(Written(*Read(Encapsulated(bytes))), Encapsulated(bytes)) << record.rpc_id();
  }
  // This date starts at 0 ticks, unlike the unset one of the inventory row above, which starts in
  // 1970.
  EXPECT_EQ(Database::ad::ChatLockManagerTables().chat_expire_date.Ticks(), 0);
}
