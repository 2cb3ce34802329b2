/*
 * Makes up a ranking of rivals and the state that each of them shows. AllRivals derives names,
 * characters, levels and scores from the place in the list and the name table. StateOf lets such a
 * rival begin as a new player would, then lifts experience, equipment and duel record to match
 * him. The PowerOf pair estimates strength from a state or a companion alone.
 */
#include "server/Rivals.h"

#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Skills.h"
#include "tables/ItemTable.h"
#include "tables/LevelTable.h"
#include "tables/RandomNickName.h"

#include <array>

using TBL::ItemTable::Item;

static constexpr int kCount = 40, kBestScore = 96'000, kBestDuelScore = 2600, kDuelStep = 55;

std::vector<Rival> AllRivals(const GameData& data) {
  std::vector<std::string> first, last;
  for (const auto& row : data.All<TBL::RandomNickName::RandomNickName>()) {
    for (const std::string& name : {row.men, row.women}) {
      if (!name.empty()) first.push_back(name);
    }
    if (!row.last_name.empty()) last.push_back(row.last_name);
  }
  std::vector<Rival> rivals;
  if (first.empty() || last.empty()) return rivals;
  float score = kBestScore;
  // The campaign score falls by 13 percent a place: 96000, 83520, 72662 and so on.
  for (std::size_t i = 0; i < kCount; ++i, score *= 0.87f) {
    // Each first name once before they begin again, with another last name.
    const std::string name = first[i % first.size()] + last[(i * 5 + i / first.size()) % last.size()];
    // Place 3, counted from 0, gets character 21 % 4 + 1 = 2, level 20 - 1 = 19 and duel score
    // 2600 - 165 = 2435. Beyond 48 places the duel score would turn negative.
    rivals.push_back({kFirstRival + static_cast<int>(i), name, static_cast<int>(i * 7 % 4) + 1,
                      std::max(1, 20 - static_cast<int>(i) / 2), static_cast<int>(score),
                      kBestDuelScore - static_cast<int>(i) * kDuelStep});
  }
  return rivals;
}

std::shared_ptr<Database::game::GameTables> StateOf(const Rival& rival, const GameData& data) {
  const auto tables = CreateContainer<Database::game::GameTables>();
  tables->uid = rival.uid;
  tables->nick_name = rival.name;
  // Seeded by the uid, so that the draws for a rival start from the same point each time.
  Random random(static_cast<std::uint64_t>(rival.uid));
  Player player(data, random, *tables);
  player.Begin(rival.characterId, {});
  tables->m_t_arena_dual_match->score = rival.duelScore;
  tables->m_t_arena_dual_match->rank = static_cast<int>(rival.uid - kFirstRival) + 1;
  for (const auto& level : data.All<TBL::LevelTable::Character>()) {
    if (level.Level != rival.level) continue;
    if (level.character_id == rival.characterId) player.GiveExperience(level.MinExp);
    // The first companion decides which row trains the party, so Begin must have given at least
    // one.
    if (level.character_id == tables->m_t_companion_List[0]->character_id) player.TrainParty(level.MinExp);
  }
  for (const auto& preset : tables->m_t_equip_preset_List) {
    for (const auto& item : preset->item_list) {
      const int better = data.Get<Item>(item->item_id).Next_itemID;
      if (better > 0 && data.Get<Item>(better).Require_lv <= rival.level) item->item_id = better;
      item->enchant_grade = rival.level / 4;
    }
  }
  return tables;
}

int PowerOf(const Database::game::GameTables& tables) {
  constexpr int kStrongest = 1;
  const Database::game::t_character& character = *tables.m_t_character;
  int power = 190 + 14 * character.level;
  for (const auto& item :
       tables.m_t_equip_preset_List[static_cast<std::size_t>(character.equip_group_uid)]->item_list) {
    power += item->enchant_grade;
  }
  return character.character_id == kStrongest ? power * 29 / 20 : power;
}

int PowerOf(const Database::game::t_companion& companion) {
  constexpr std::array kGear{0, 21, 45, 98, 165, 257, 386};  // what he wears since each promotion
  // Levels beyond the table count as its last entry, and so would a negative one, which turns into
  // a huge unsigned number.
  const int gear = kGear[std::clamp<std::size_t>(companion.promotion_level, 0, kGear.size() - 1)];
  // Each grade above the first adds a tenth: level 10, gear 21 and grade 2 give 405 * 11 / 10 =
  // 445. Grade 0 counts as 1.
  int power = (224 + 16 * companion.level + gear) * (9 + std::max<int>(companion.evolution_grade, 1)) / 10;
  for (const auto& skill : companion.skill_list) power += skill->level;
  return power;
}
