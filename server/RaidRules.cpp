/*
 * Runs raid parties and their battles on two kinds of state: the rooms under Others().Battles(),
 * which players share, and the player's own t_monster_den record. Players create, join or leave a
 * room; once it no longer waits, Start spends an entry and writes the battle's name and den into
 * the record, from which Revive and End then work. BeReadyForRaids stands apart and raises a
 * character's gear and companions to a set level.
 */
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Items.h"
#include "protocol/Matches.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "server/BattleRooms.h"
#include "server/Battles.h"
#include "server/ComeFar.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/ItemTable.h"
#include "tables/MonsterAssaultTable.h"

#include <limits>

using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::MonsterAssaultTable::MonsterDen;

// ---- The party

static const MonsterDen& DenFor(const Player& player, int id) {
  const auto* const den = player.data.Find<MonsterDen>(id);
  if (!den) throw Refusal{Code::GAME_TABLE_NO_MONSTER_DEN};
  if (den->StageOpen_Level > player.tables.m_t_character->level) throw Refusal{Code::GAME_MONSTER_DEN_NO_LEVEL};
  // Only looks whether an entry is left. Start spends it with UseEntry, so forming a party costs
  // none.
  if (!player.HasEntry(GameSlice::eContentType::CONTENT_MONSTER_ASSAULT_DEN, "MonsterDen_EntryCount"))
    throw Refusal{Code::GAME_MONSTER_DEN_NO_ENTRY_LIMIT};
  return *den;
}

static std::string WayTo(const BattleRoom* room, const Player& player) {
  return room ? player.Others().AddressOf(player.tables.uid, "battle") : "";
}

static void Ban(const Player& player, std::int64_t uid) {
  BattleRoom* const room = player.Others().Battles().RoomOf(player.tables.uid);
  if (!room || room->owner != player.tables.uid) throw Refusal{Code::GAME_ROOM_NO_ONWER};
  if (uid == room->owner) throw Refusal{Code::GAME_ROOM_BAN_NO_SELF};
  if (!room->Has(uid)) throw Refusal{Code::GAME_ROOM_NO_EXIST_BAN_PLAYER};
  room->Leave(uid, true);
}

static void Search(const Player& player, const std::string& name,
                   List<std::shared_ptr<GameSlice::DisplayRaidInfo>>& found) {
  constexpr std::size_t kMost = 20;
  for (const std::int64_t uid : player.Others().Present()) {
    const auto other = player.Others().StateOf(uid);
    // find matches any part of the name, with case counting, and an empty search matches everyone
    // but the player himself.
    if (uid == player.tables.uid || other->nick_name.find(name) == std::string::npos) continue;
    // Tested before a match is added, so the 21st match ends the search.
    if (found.size() == kMost) return;
    auto& info = Add(found, &GameSlice::DisplayRaidInfo::uid, uid);
    info.nick_name = other->nick_name;
    info.character_id = other->m_t_character->character_id;
    info.level = other->m_t_character->level;
    info.battle_power = PowerOf(*other);
  }
}

// ---- The battle

static void Start(Player& player, int id) {
  const BattleRoom* const room = player.Others().Battles().RoomOf(player.tables.uid);
  Database::game::t_monster_den& game = *player.tables.m_t_monster_den;
  // Has to come before DenFor and UseEntry: the first call may have spent the last entry, and
  // asking again would then be refused, or else cost another.
  if (room && game.game_aoid == room->BattleName()) return;  // he asks again
  // The den is compared with the room's by address below, so both have to point to the same table
  // row.
  const MonsterDen& den = DenFor(player, id);
  // The rewards are those of its den. Whoever hears of the battle only after its end takes part in none.
  if (!room || room->den != &den || room->IsWaiting()) throw Refusal{Code::NO_ENTER_GAME_ROOM};
  player.UseEntry(GameSlice::eContentType::CONTENT_MONSTER_ASSAULT_DEN, "MonsterDen_EntryCount",
                  Code::GAME_MONSTER_DEN_NO_ENTRY_LIMIT);
  game.game_aoid = room->BattleName();
  game.monster_den_id = den.MonsterDenRaid_ID;
  game.revival_count = 0;
}

static void Revive(Player& player, bool useCash) {
  constexpr int kTicket = 200;
  int& count = player.tables.m_t_monster_den->revival_count;
  // With a Resurrection_Count of 2, counts 0 and 1 pass and the third try is refused. Weight gives
  // 0 for a missing tag, which allows none.
  if (count >= player.Weight("Resurrection_Count")) throw Refusal{Code::GAME_MONSTER_ASSAULT_DEN_NOT_REVIVAL};
  if (useCash) {
    // The first revival costs Resurrection_CostCash1, later ones Resurrection_CostCash2; the
    // ticket price doesn't depend on the count.
    player.Pay(2, player.Weight(count == 0 ? "Resurrection_CostCash1" : "Resurrection_CostCash2"));
  } else {
    player.Take(kTicket, player.Weight("Resurrection_CostTicket"));
  }
  ++count;
  BattleRoom* const room = player.Others().Battles().RoomOf(player.tables.uid);
  if (!room) throw Refusal{Code::GAME_ROOM_REVIVAL_FAIL};
  // Comes last because the room isn't part of the player's state: a refusal above drops payment
  // and count with the caller's copy, but couldn't undo this.
  room->Revive(player.tables.uid);
}

static void End(Player& player, const MonsterAssaultDenEnd::In& in, MonsterAssaultDenEnd::Out& out) {
  Database::game::t_monster_den& game = *player.tables.m_t_monster_den;
  const BattleResult ended = EndBattle(player, game.game_aoid, in.game_aoid, Code::GAME_MONSTER_ASSAULT_DEN_NO_AUTH);
  out.out_game_result = ended.result;
  out.out_battle_result_list = ended.tallies;
  out.out_reward_item = nullptr;
  const auto& den = player.data.Get<MonsterDen>(game.monster_den_id);
  const bool isWon = ended.result == GameSlice::eGameResult::GameResult_Win;
  // Friendship points come either way. A loss ends after them, with result and tallies already
  // filled in.
  player.Give(kFriendshipItem, isWon ? den.SuccessReward_FriendShipPoint : den.LoseReward_FriendShipPoint);
  if (!isWon) return;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_CLEAR_MONSTER_DEN);
  player.Give(kGoldItem, den.MonsterDen_reward_gold);
  player.Give(kCashItem, den.MonsterDen_reward_cash);
  for (std::size_t i = 0; i < den.MonsterDen_reward_Item.size(); ++i)
    player.Give(den.MonsterDen_reward_Item[i], den.MonsterDen_reward_Quantity[i]);
  const auto* const own = Find(ended.tallies, &GameSlice::RaidBattleResultInfo::uid, player.tables.uid);
  // The extra reward needs the player's own tally, its MVP mark and an item above 0.
  // out_reward_item tells of this reward alone and otherwise stays null.
  if (!own || !own->is_mvp || den.Contribution_reward_Item <= 0) return;
  player.Give(den.Contribution_reward_Item, den.Contribution_reward_Quantity);
  out.out_reward_item = std::make_shared<GameSlice::RewardItem>();
  out.out_reward_item->item_id = den.Contribution_reward_Item;
  out.out_reward_item->item_count = den.Contribution_reward_Quantity;
}

void BeReadyForRaids(Player& player) {
  constexpr int kEnchanted = 5, kPromotions = 3, kEvolution = 4;
  ComeFar(player);
  for (const auto& item : Copy(player.tables.m_t_inventory_List)) {
    const auto& row = player.data.Get<TBL::ItemTable::Item>(item->item_id);
    // Integer division leaves the class from ItemType: 2103 / 1000 is 2, so only class 2 goes on
    // with such a piece.
    if (row.ItemType / 1000 != player.Class() || row.Require_lv > player.tables.m_t_character->level) continue;
    item->enchant_grade = kEnchanted;
    for (const auto& preset : player.tables.m_t_equip_preset_List)
      player.Wear(preset->equip_preset_uid, item->item_uid);
  }
  for (const auto& companion : player.tables.m_t_companion_List) {
    // Train stops at what the character's level allows, so the largest int means as far as
    // possible.
    player.Train(*companion, std::numeric_limits<int>::max());
    companion->promotion_level = kPromotions;
    // Only raises the grade, whereas promotion_level above is overwritten. std::max needs its type
    // named because kEvolution is an int.
    companion->evolution_grade = std::max<std::int16_t>(companion->evolution_grade, kEvolution);
  }
}

// No screen leads to these.
static constexpr auto Refuse = [](Player&, const auto&, auto&) { throw Refusal{Code::FAILURE}; };

const AddRules rules{
    On<MonsterAssaultDenCreateParty>([](Player& player, const auto& in, auto& out) {
      // DenFor runs before Create, so its refusal leaves no room behind.
      const BattleRoom& room = player.Others().Battles().Create(player.tables.uid, DenFor(player, in.monster_den_id));
      out.out_room_index = room.index;
      out.out_room_proxy = WayTo(&room, player);
    }),
    On<MonsterAssaultDenQuickJoinParty>([](Player& player, const auto& in, auto& out) {
      const BattleRoom* const room =
          player.Others().Battles().JoinAny(player.tables.uid, DenFor(player, in.monster_den_id));
      // Finding no room is an answer here, index 0 and an empty address, while joining a room by
      // its index refuses.
      out.out_room_index = room ? room->index : 0;
      out.out_room_proxy = WayTo(room, player);
    }),
    On<MonsterAssaultDenInviteJoinParty>([](Player& player, const auto& in, auto& out) {
      const BattleRoom* const room =
          player.Others().Battles().Join(player.tables.uid, DenFor(player, in.monster_den_id), in.room_index);
      if (!room) throw Refusal{Code::FAILURE};
      out.out_room_proxy = WayTo(room, player);
    }),
    On<MonsterAssaultDenPartyLeave>(
        [](Player& player, const auto&, auto&) { player.Others().Battles().Leave(player.tables.uid); }),
    On<MonsterAssaultDenPartyBan>([](Player& player, const auto& in, auto&) { Ban(player, in.to_uid); }),
    On<MonsterAssaultDenSearch>(
        [](Player& player, const auto& in, auto& out) { Search(player, in.nick_name, out.out_display_raid_info); }),
    On<MonsterAssaultDenStartLoding>([](Player& player, const auto& in, auto& out) {
      Start(player, in.monster_den_id);
      // Also sent when Start returned early, so a client that repeats the request gets it again.
      out.out_waveMonsterAi = MonsterAi(player.data);
    }),
    On<MonsterAssaultDenRevival>([](Player& player, const auto& in, auto&) { Revive(player, in.use_cash); }),
    On<MonsterAssaultDenEnd>(End),
    On<MonsterDenQuickStart>(Refuse),
    On<MonsterDenCreateChannel>(Refuse),
    On<MonsterDenChannelList>(Refuse),
    On<MonsterDenJoinChannel>(Refuse),
    On<GuildRaidJoinChannel>(Refuse)};
