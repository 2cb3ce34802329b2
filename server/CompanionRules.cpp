/*
 * Handles what a player does with his companions: summoning, evolving, equipping and promoting
 * them, gems, skills, experience and the choice of the party. Requests are checked against the
 * player's records and the tables, and a Refusal with its code ends those that don't fit.
 * Promotion has a fixed course: PutOn fills the slots that the present level asks for, then
 * Promote wants them filled, raises the level and empties them. The raid group is the hunting
 * party itself, so choosing it also updates the battle room in which the player has a place.
 */
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/ItemTypes.h"
#include "protocol/Items.h"
#include "protocol/Skills.h"
#include "server/BattleRooms.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/ItemTable.h"
#include "tables/SkillLevelTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using enum GameSlice::eDutiesType;
using TBL::CharacterTable::Character;
using TBL::CompanionGrowthTable::CompanionGrowth;
using TBL::CompanionGrowthTable::StoneQuantity;
using TBL::ItemTable::Item;

static t_companion& CompanionOf(Player& player, int id) {
  return Get(player.tables.m_t_companion_List, &t_companion::character_id, id, Code::GAME_COMPANION_NONEXISTENT);
}

static void Summon(Player& player, int characterId) {
  const auto* const row = player.data.Find<Character>(characterId);
  if (!row || row->StoneID <= 0 || !row->useCharacter) throw Refusal{Code::GAME_TABLE_NO_COMPANION_CHARACTER};
  if (Find(player.tables.m_t_companion_List, &t_companion::character_id, characterId)) {
    throw Refusal{Code::GAME_COMPANION_CHARACTER_ALREADY};
  }
  // Summoning costs the stones of all grades up to the one he starts at: needs of 10 and 20 make
  // 30 for a start at grade 2. The sum relies on ascending grades; gold is due for the row with
  // Index 1 alone.
  int stones = 0;
  for (const auto& grade : player.data.All<StoneQuantity>()) {
    if (grade.Companion_EvolutionGrade > row->StartEvolutionGrade) break;
    stones += grade.Need_StoneQuantity;
    if (grade.Index == 1) player.Pay(1, grade.Evolution_Gold);
  }
  player.Take(row->StoneID, stones);
  player.AddCompanion(characterId);
  player.CountDuty(DUTIES_COMPANION_GET);
}

static void Evolve(Player& player, int id) {
  t_companion& companion = CompanionOf(player, id);
  const Character& row = player.data.Get<Character>(id);
  if (companion.evolution_grade >= row.EndEvolutionGrade) throw Refusal{Code::GAME_COMPANION_EVOLUTION_MAX_GRADE};
  const auto* const next = player.data.Find<StoneQuantity>(companion.evolution_grade + 1);
  if (!next) throw Refusal{Code::GAME_COMPANION_NO_NEXT_GRADE};
  // Gold and stones come from the row of the grade to be reached, not of the present one.
  player.Pay(1, next->Evolution_Gold);
  player.Take(row.StoneID, next->Need_StoneQuantity);
  ++companion.evolution_grade;
  player.CountDuty(DUTIES_COMPANION_EVOLUTION);
}

// ---- Promotion

static const CompanionGrowth* GrowthAt(const Player& player, int id, int promotion) {
  for (const CompanionGrowth& step : player.data.All<CompanionGrowth>()) {
    if (step.Character_ID == id && step.PromotionLV == promotion) return &step;
  }
  return nullptr;
}

// What the companion's next promotion asks for, by slot; 0 is none.
static std::span<const int> PromotionItems(const Player& player, const t_companion& companion) {
  // The row of the present level lists the items for leaving it, while Promote takes the gold from
  // the next level's row.
  const auto* const step = GrowthAt(player, companion.character_id, companion.promotion_level);
  if (!step) throw Refusal{Code::GAME_TABLE_NO_COMPANION_CHARACTER_GROWTH};
  return step->PromotionItem_ID;
}

// Puts one of the items on: one that the player has, or a new one.
static void PutOn(Player& player, int id, int slot) {
  t_companion& companion = CompanionOf(player, id);
  const auto items = PromotionItems(player, companion);
  // The slot comes from the client and is checked before the cast. An index outside becomes item 0
  // and is refused like a slot that asks for nothing.
  const int item = slot >= 0 && slot < std::ssize(items) ? items[static_cast<std::size_t>(slot)] : 0;
  if (item <= 0) throw Refusal{Code::GAME_COMPANION_WEARING_ITEM_INDEX_NONEXISTENT};
  auto& worn = companion.promotion_equip.Items();
  // The list may be shorter than the slots; new places are false. Without this the next line could
  // read past the end.
  worn.resize(items.size());
  if (worn[static_cast<std::size_t>(slot)]) throw Refusal{Code::GAME_COMPANION_WEARING_ITEM_ALREADY};
  // One that he has goes first. Else it is made on the spot, from its recipe and for its cash
  // price.
  if (player.Count(item) > 0) {
    player.Take(item, 1);
  } else {
    player.UseRecipe(item);
    player.Pay(2, player.data.Get<Item>(item).Manufacture_cash);
  }
  // Marked after the payment, so a Refusal on the way leaves the slot empty.
  worn[static_cast<std::size_t>(slot)] = true;
  player.CountDuty(DUTIES_COMPANION_ITEM_EQUIP);
}

static void Promote(Player& player, int id) {
  t_companion& companion = CompanionOf(player, id);
  const auto items = PromotionItems(player, companion);
  auto& worn = companion.promotion_equip.Items();
  worn.resize(items.size());
  for (std::size_t slot = 0; slot < items.size(); ++slot) {
    if (items[slot] > 0 && !worn[slot]) throw Refusal{Code::GAME_COMPANION_NO_ALL_WEARING_ITEM};
  }
  const auto* const next = GrowthAt(player, id, companion.promotion_level + 1);
  // Promotion_max is the highest level that can be reached: with 3, a companion at 2 still goes to
  // 3, and one at 3 is refused.
  if (!next || companion.promotion_level >= next->Promotion_max) throw Refusal{Code::GAME_COMPANION_MAX_GRADE};
  player.Pay(1, next->Promotion_Gold);
  ++companion.promotion_level;
  worn.assign(items.size(), false);
  // After the level has risen, so that the companion is passed on with the new one.
  player.LearnPromotionSkills(companion);
  player.CountDuty(DUTIES_COMPANION_PROMOTION);
}

// ---- Gems, skills, experience

static t_gem& SocketOf(Player& player, int id, int socket) {
  auto& sockets = CompanionOf(player, id).gem_sockets;
  // There is one socket to use, index 0. The reference leads into the player's record, so callers
  // change the gem in place.
  if (socket != 0 || sockets.empty()) throw Refusal{Code::GAME_COMPANION_NO_GEM_SOCKET};
  return *sockets.Items()[0];
}

static void SetGem(Player& player, int id, int socket, std::int64_t uid) {
  t_gem& place = SocketOf(player, id, socket);
  if (place.equip_item_id != 0) throw Refusal{Code::GAME_COMPANION_GEM_EQUIPMENT_ALREADY};
  // The item_id is copied here, so the later lines don't depend on the inventory entry from which
  // Take removes the gem.
  const int gem =
      Get(player.tables.m_t_inventory_List, &t_inventory::item_uid, uid, Code::GAME_ITEM_NONEXISTENT).item_id;
  if (player.data.Get<Item>(gem).ItemType != static_cast<int>(GameSlice::eItemGemType::ITEM_GEM_GENERAL)) {
    throw Refusal{Code::GAME_COMPANION_NO_GEM_SOCKET};
  }
  player.Take(gem, 1, uid);
  place.equip_item_id = gem;
}

// No skill exceeds its companion's level.
static void RaiseSkill(Player& player, int id, int skillId, int levels) {
  t_companion& companion = CompanionOf(player, id);
  t_skill& skill = Get(companion.skill_list, &t_skill::skill_id, skillId, Code::GAME_COMPANION_NO_SKILL);
  // A skill at 5 of a companion at 12 gets to 6 with one level asked for, and to 12 with 32767.
  // The sum is an int, so such an amount doesn't overflow the level's smaller type.
  const int target = std::min(skill.level + levels, static_cast<int>(companion.level));
  if (target <= skill.level) throw Refusal{Code::GAME_COMPANION_SKILL_LEVEL_SHORTAGE};
  while (skill.level < target) {
    // The price of a level stands in the row of that level; levels are paid and counted one by
    // one.
    const auto* const next = player.data.Find<TBL::SkillLevelTable::Skill_Level>(skill.level + 1);
    if (!next) throw Refusal{Code::GAME_COMPANION_SKILL_MAX_LEVEL};
    player.Take(next->Character_NormalSkill_ItemID, next->Character_NormalSkill_Cost);
    ++skill.level;
    player.CountDuty(DUTIES_COMPANION_SKILL_UPGRADE);
  }
}

static void Feed(Player& player, int id, int itemId, int count) {
  t_companion& companion = CompanionOf(player, id);
  // The call's item_uid arrives as itemId and is looked up as a kind of item, not as an entry of
  // the inventory.
  const Item* const food = player.data.Find<Item>(itemId);
  const bool isFood = food && food->ItemType == static_cast<int>(GameSlice::eItemType::ITEM_TYPE_EXP_POTION);
  if (!isFood || food->EXP <= 0 || count <= 0) throw Refusal{Code::GAME_ITEM_NO_USE};
  const std::int64_t before = companion.exp;
  player.Take(itemId, count);
  // Multiplied in 64 bits, since 100'000 times 30'000 would exceed an int.
  player.Train(companion, std::int64_t{food->EXP} * count);
  // Unchanged experience is the sign that Train could add nothing to this companion.
  if (companion.exp == before) throw Refusal{Code::GAME_COMPANION_NO_LEVEL};
}

void Player::ChooseParty(List<int>& party, const List<int>& companions) const {
  // The hunting group sets the size for any party, also where another list is filled.
  if (companions.size() != tables.m_t_companion_hunt_group->selected_character_ids.size())
    throw Refusal{Code::GAME_COMPANION_HUNT_GROUP_SELECTED_COUNT_SHORTAGE};
  for (const int id : companions) {
    Get(tables.m_t_companion_List, &t_companion::character_id, id, Code::GAME_COMPANION_NONEXISTENT);
    if (std::ranges::count(companions, id) > 1) throw Refusal{Code::GAME_COMPANION_CHARACTER_ALREADY};
  }
  // Reached once every id has passed, so a refused choice leaves the party as it was.
  party = std::vector<int>(companions.begin(), companions.end());
}

// The three who go hunting with the character.
static void ChooseHunters(Player& player, const List<int>& companions) {
  player.ChooseParty(player.tables.m_t_companion_hunt_group->selected_character_ids, companions);
}

// All but Torrel, who waits to be summoned. Each has come as far as his experience and care allowed.
static void KnowMostCompanions(Player& player) {
  struct Friend {
    int id, exp;
    std::int16_t promotion, grade;
  };
  for (const auto& [id, exp, promotion, grade] :
       {Friend{101, 60'000, 2, 2}, {102, 300'000, 3, 4}, {103, 20'000, 1, 1}, {104, 130'000, 2, 3}}) {
    if (!Find(player.tables.m_t_companion_List, &t_companion::character_id, id)) player.AddCompanion(id);
    t_companion& companion = CompanionOf(player, id);
    player.Train(companion, exp);
    companion.promotion_level = promotion;
    companion.promotion_equip = std::vector<unsigned char>{true, true, false, true, false, false};
    // A companion who already has a higher grade keeps it.
    companion.evolution_grade = std::max(companion.evolution_grade, grade);
    player.LearnPromotionSkills(companion);
    player.Give(player.data.Get<Character>(id).StoneID, exp / 1000);
  }
  for (const auto& [food, count] : {std::pair(71001, 24), {71002, 9}, {71003, 2}}) player.Give(food, count);
}
const AddLateState late(KnowMostCompanions);

const AddRules rules{
    On<CompanionSummon>([](Player& player, const auto& in, auto&) { Summon(player, in.character_id); }),
    On<CompanionEvolutionGrade>([](Player& player, const auto& in, auto&) { Evolve(player, in.character_id); }),
    On<CompanionEquipItem>(
        [](Player& player, const auto& in, auto&) { PutOn(player, in.character_id, in.EquipIndex); }),
    On<CompanionUpGrade>([](Player& player, const auto& in, auto&) { Promote(player, in.character_id); }),
    On<CompanionEquipGem>(
        [](Player& player, const auto& in, auto&) { SetGem(player, in.character_id, in.socket_index, in.item_uid); }),
    On<CompanionRemoveGem>([](Player& player, const auto& in, auto&) {
      player.TakeOutGem(SocketOf(player, in.character_id, in.socket_index));
    }),
    On<CompanionSkillUpGrade>(
        [](Player& player, const auto& in, auto&) { RaiseSkill(player, in.character_id, in.skill_id, 1); }),
    On<CompanionSkillMaxUpGrade>([](Player& player, const auto& in, auto&) {
      // Stands for as many as possible: RaiseSkill cuts it down to the companion's level.
      RaiseSkill(player, in.character_id, in.skill_id, std::numeric_limits<std::int16_t>::max());
    }),
    On<ItemExpPotionCompanion>(
        [](Player& player, const auto& in, auto&) { Feed(player, in.character_id, in.item_uid, in.item_count); }),
    On<CompanionHuntGroup>([](Player& player, const auto& in, auto&) { ChooseHunters(player, in.character_ids); }),
    On<CompanionRaidGroup>([](Player& player, const auto& in, auto&) {
      ChooseHunters(player, in.character_ids);
      // After the choice, so that the room is shown the new party. Null means that he has no place
      // in a room.
      BattleRoom* const room = player.Others().Battles().RoomOf(player.tables.uid);
      if (room) room->ShowPlayer(player.tables);
    })};
