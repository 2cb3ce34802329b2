/*
 * Brings a new character forward: experience for level 20, stages won with all stars, money, and
 * then whatever other files of rules have registered.
 */
#include "server/ComeFar.h"

#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Player.h"
#include "tables/HuntTable.h"

using namespace Database::game;

// Registration runs while global objects are constructed, in no fixed order between files; a
// static inside a function is ready at its first use.
static std::vector<void (*)(Player&)>& LateStates() {
  static std::vector<void (*)(Player&)> all;
  return all;
}

AddLateState::AddLateState(void (*add)(Player&)) { LateStates().push_back(add); }

void WinStages(Player& player, int last) {
  constexpr int kLevel = 20, kAllStars = 3;
  GameTables& tables = player.tables;
  for (const auto& level : player.data.All<TBL::LevelTable::Character>()) {
    const bool isIt = level.character_id == tables.m_t_character->character_id && level.Level == kLevel;
    if (isIt) player.GiveExperience(level.MinExp);
  }
  for (const auto& stage : player.data.All<TBL::HuntTable::MonsterHunt>()) {
    // Relies on the stages being in ascending order of HuntGroup.
    if (stage.HuntGroup > last) break;
    Add(tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, stage.HuntGroup).clear_point = kAllStars;
  }
  // After the experience, so that the limit is the one in force now.
  tables.m_t_stamina->point = tables.m_t_limit->stamina_max;
}

void ComeFar(Player& player) {
  constexpr int kFirstBoss = 10105, kTutorialBattle = 1;
  WinStages(player, kFirstBoss);
  FindOrAdd(player.tables.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, kTutorialBattle).tutorial_clear =
      true;
  player.Give(kGoldItem, 1'000'000);
  player.Give(kCashItem, 10'000);
  for (const auto add : LateStates()) add(player);
}
