/*
 * Carries out what players do with their items: selling, enchanting, setting gems, raising skills,
 * opening boxes, changing equipment and using things in battle. The handlers look a piece up by
 * its uid, or an item by its id, and refuse by throwing. Costs go through Take and Pay. What is
 * used in battle must have been chosen with ChooseForBattle, since UseInBattle accepts nothing
 * else.
 */
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/ItemRequests.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "server/BattleRooms.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/ItemTable.h"
#include "tables/SkillLevelTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

static void Sell(Player& player, std::int64_t uid, int count) {
  auto& items = player.tables.m_t_inventory_List;
  t_inventory& item = Get(items, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  // A negative count would pass the next test, and then take gold away and enlarge the stack.
  if (count < 1) throw Refusal{Code::FAILURE};
  if (count > item.count) throw Refusal{Code::GAME_ITEM_SELL_COUNT_SHORTAGE};
  const auto& row = player.data.Get<TBL::ItemTable::Item>(item.item_id);
  // Widened before the product: 50,000 pieces at 50,000 make 2.5 billion, more than a 32-bit int
  // can hold.
  player.tables.m_t_player->gold += std::int64_t{row.Sell_reward} * count;
  item.count -= count;
  // The reference to the item ends with this removal, so nothing may use it afterwards.
  if (item.count == 0) Remove(items, &t_inventory::item_uid, uid);
}

static void Enchant(Player& player, std::int64_t uid) {
  t_inventory& item = Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  // Raised first, because the rows are listed by the grade they lead to: from grade 3 the loop
  // looks for Enchant_lv 4.
  ++item.enchant_grade;
  for (const auto& step : player.data.All<TBL::ItemTable::ItemEnchant>()) {
    if (step.Item_ID != item.item_id || step.Enchant_lv != item.enchant_grade) continue;
    for (std::size_t i = 0; i < step.Material_IDS.size(); ++i) {
      player.Take(step.Material_IDS[i], step.Material_quantitys[i]);
    }
    // One currency or the other: where a cash price is set, the gold price isn't asked.
    step.Require_cash > 0 ? player.Pay(2, step.Require_cash) : player.Pay(1, step.Require_gold);
    return player.CountDuty(GameSlice::eDutiesType::DUTIES_ITEM_GET_ENCHANT);
  }
  // Reached when no row leads to the next grade.
  throw Refusal{Code::GAME_ITEM_ENCHANT_MAX_GRADE};
}

// What the character takes into battles.
static void ChooseForBattle(Player& player, const List<int>& items) {
  auto& chosen = player.tables.m_t_character->item_use;
  // The request replaces the whole choice, so the old one is emptied first.
  chosen = {};
  for (const int id : items) {
    if (id == 0) continue;  // a place left empty
    // One piece is enough to choose an item. Nothing is set aside; UseInBattle takes the pieces
    // when they are used.
    if (player.Count(id) < 1) throw Refusal{Code::GAME_ITEM_NONEXISTENT};
    Add(chosen, &t_item_use::item_id, id);
  }
}

static void UseInBattle(Player& player, int id, int count) {
  const auto& chosen = player.tables.m_t_character->item_use;
  if (count < 1 || !Find(chosen, &t_item_use::item_id, id)) throw Refusal{Code::GAME_ITEM_NO_USE};
  player.Take(id, count);
}

// The first socket takes gems with an attribute, the others ordinary ones.
static void SetGem(Player& player, std::int64_t uid, int place, int gem) {
  using GameSlice::eItemGemType;
  const t_inventory& item =
      Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  // Tested while the number is still signed: as std::size_t a place of -1 would become a huge
  // index.
  if (place < 0 || place >= std::ssize(item.gem_sockets)) throw Refusal{Code::GAME_ITEM_NO_SOCKET_INDEX};
  const auto type = static_cast<eItemGemType>(player.data.Get<TBL::ItemTable::Item>(gem).ItemType);
  // Relies on the gems with an attribute standing together in the enum, from ruby to amber. An
  // item that is no gem fails both tests and is refused too.
  const bool hasAttribute = type >= eItemGemType::ITEM_GEM_RUBY && type <= eItemGemType::ITEM_GEM_AMBER;
  const bool isFitting = place == 0 ? hasAttribute : type == eItemGemType::ITEM_GEM_GENERAL;
  if (!isFitting) throw Refusal{Code::GAME_ITEM_NO_SOCKET_INDEX_TYPE};
  t_gem& socket = *item.gem_sockets[static_cast<std::size_t>(place)];
  // A gem isn't replaced: RemoveGem has to empty the socket first.
  if (socket.equip_item_id != 0) throw Refusal{Code::GAME_ITEM_SOCKET_INDEX_ALREADY};
  player.Take(gem, 1);
  socket.equip_item_id = gem;
}

static void RemoveGem(Player& player, std::int64_t uid, int place) {
  const t_inventory& item =
      Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  if (place < 0 || place >= std::ssize(item.gem_sockets)) throw Refusal{Code::GAME_ITEM_NO_SOCKET_INDEX};
  player.TakeOutGem(*item.gem_sockets[static_cast<std::size_t>(place)]);
}

// Any materials of the type will do.
static void TakeOfType(Player& player, int itemType, int count) {
  // Goes over a copy, since Take changes the inventory during the loop.
  for (const auto& item : Copy(player.tables.m_t_inventory_List)) {
    if (player.data.Get<TBL::ItemTable::Item>(item->item_id).ItemType != itemType) continue;
    // If 5 are needed and the stacks hold 3 and 4, the first gives 3 and the second 2. For later
    // stacks the minimum is 0, and they stay untouched.
    const int taken = std::min(count, item->count);
    if (taken > 0) player.Take(item->item_id, taken);
    count -= taken;
  }
  if (count > 0) throw Refusal{Code::GAME_ITEM_NEED_COUNT_SHORTAGE};
}

static void RaiseSkill(Player& player, std::int64_t uid, int skillId) {
  const t_inventory& item =
      Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  t_skill& skill = Get(item.skill_list, &t_skill::skill_id, skillId, Code::GAME_ITEM_SKILL_NONEXISTENT);
  const auto& cost = player.data.Get<TBL::SkillLevelTable::ItemSkill_Level>(skillId);
  // A row covers the levels from SkillLevel up to, but not including, MaxSkillLevel: with 1 and
  // 10, a skill can be raised from levels 1 to 9.
  const bool isInRange = skill.level >= cost.SkillLevel && skill.level < cost.MaxSkillLevel;
  const int grade = player.data.Get<TBL::ItemTable::Item>(item.item_id).Item_grade;
  if (!isInRange || grade < cost.Possible_Item_Grade) throw Refusal{Code::GAME_ITEM_NO_UPGRADE};
  player.Pay(1, cost.Cost_Gold);
  // Material_ID serves only to name the type; other items of that type are taken just as well.
  TakeOfType(player, player.data.Get<TBL::ItemTable::Item>(cost.Material_ID).ItemType, cost.Material_quantity);
  ++skill.level;
}

// One of each of the box's groups; tells the entries.
static List<int> OpenBox(Player& player, std::int64_t uid, int count) {
  using TBL::ItemTable::RandomBoxGroup;
  const t_inventory& box =
      Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT);
  const auto& row = player.data.Get<TBL::ItemTable::Item>(box.item_id);
  if (row.ItemType != static_cast<int>(GameSlice::eItemType::ITEM_TYPE_RANDOM_BOX) || count < 1) {
    throw Refusal{Code::GAME_ITEM_NO_RANDOM_BOX};
  }
  // The boxes are taken by item id. After this the box's record may be gone, so the rest works
  // from the table row.
  player.Take(box.item_id, count);
  List<int> drawn;
  for (int i = 0; i < count; ++i) {
    for (const int group : row.RandomBoxGroup_NO) {
      std::vector<const RandomBoxGroup*> entries;
      for (const auto& entry : player.data.All<RandomBoxGroup>()) {
        // Group 0 stands for an unused place and gathers no entries.
        if (entry.RandomItemGroup_NO == group && group != 0) entries.push_back(&entry);
      }
      const RandomBoxGroup* const entry = Draw(player.random, entries, &RandomBoxGroup::RatioAmount);
      // A group without a result is passed over, so the list can be shorter than boxes times
      // groups.
      if (!entry) continue;
      player.Give(entry->Item_ID, entry->Item_Quantity);
      drawn.Items().push_back(entry->ID);
    }
  }
  return drawn;
}

static void ChoosePreset(Player& player, int preset) {
  // Called for its refusal, so that the character never points to a preset that doesn't exist.
  Get(player.tables.m_t_equip_preset_List, &t_equip_preset::equip_preset_uid, preset,
      Code::GAME_CHARACTER_NO_EQUIP_GROUP_INDEX);
  player.tables.m_t_character->equip_group_uid = static_cast<std::int16_t>(preset);
}

const AddRules rules{
    On<ItemEquipGroupChange>([](Player& player, const auto& in, auto&) { ChoosePreset(player, in.group_id); }),
    On<ItemGemEquip>(
        [](Player& player, const auto& in, auto&) { SetGem(player, in.item_uid, in.socket_index, in.gem_item_id); }),
    On<ItemGemRemove>(
        [](Player& player, const auto& in, auto&) { RemoveGem(player, in.item_uid, in.socket_color_index); }),
    On<ItemSkillUpgrade>([](Player& player, const auto& in, auto&) { RaiseSkill(player, in.item_uid, in.skill_id); }),
    On<ItemRandomBoxOpen>([](Player& player, const auto& in, auto& out) {
      out.random_group_index_list = OpenBox(player, in.item_uid, in.item_count);
    }),
    On<ItmeUseSelect>([](Player& player, const auto& in, auto&) { ChooseForBattle(player, in.use_item_ids); }),
    On<ItemUse>([](Player& player, const auto& in, auto&) {
      UseInBattle(player, in.item_id, in.item_count);
      if (in.type == ChannelSlice::eMultiPlayType::MultiPlayType_NONE) return;
      const std::int64_t uid = player.tables.uid;
      BattleRoom* const room = player.Others().Battles().RoomOf(uid);
      // The item has been taken by now, so the room is shown the number that is left.
      if (room) room->ShowItemUse(uid, in.item_id, static_cast<int>(player.Count(in.item_id)));
    }),
    On<ItemSell>([](Player& player, const auto& in, auto&) { Sell(player, in.item_uid, in.sell_count); }),
    On<ItemSellAll>([](Player& player, const auto& in, auto&) {
      for (const auto& sale : in.item_sell_list) {
        // The sales run one after another, each against what the earlier ones left; empty entries
        // are skipped.
        if (sale) Sell(player, sale->item_uid, sale->sell_count);
      }
    }),
    On<ItemEnchant>([](Player& player, const auto& in, auto&) { Enchant(player, in.item_uid); }),
    On<ItemChange>([](Player& player, const auto& in, auto&) {
      auto& presets = player.tables.m_t_equip_preset_List;
      Remove(Get(presets, &t_equip_preset::equip_preset_uid, in.group_id, Code::GAME_CHARACTER_NO_EQUIP_GROUP_INDEX)
                 .item_list,
             &t_inventory::item_uid, in.item_uid);
      // A new uid of 0 means that the old piece is just taken off.
      if (in.to_item_uid != 0) player.Wear(in.group_id, in.to_item_uid);
    })};

// The better pieces for the character's class, and what improves them.
static void HaveGoodEquipment(Player& player) {
  // Item ids begin with the class: for class 3 these are 30102, 30202 and 30502.
  for (const int piece : {102, 202, 502}) player.Give(player.Class() * 10'000 + piece, 1);
  for (const auto& item : player.data.All<TBL::ItemTable::Item>()) {
    if (item.ItemType >= 101 && item.ItemType <= 306) player.Give(item.Item_ID, 40);
  }
}
const AddLateState late(HaveGoodEquipment);
