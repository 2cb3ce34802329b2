#include "tests/screens/PlayedScreenTest.h"

#include "protocol/Collection.h"
#include "protocol/Player.h"
#include "tables/HuntTable.h"
#include "tables/LevelTable.h"

void PlayedScreenTest::Prepare(Player& player) {
  constexpr int kLevel = 20, kAllStars = 3;
  for (const auto& level : player.data.All<TBL::LevelTable::Character>()) {
    const bool isIt = level.character_id == player.tables.m_t_character->character_id && level.Level == kLevel;
    if (isIt) player.GiveExperience(level.MinExp);
  }
  for (const auto& stage : player.data.All<TBL::HuntTable::MonsterHunt>()) {
    using Database::game::t_dictionary_hunt;
    Add(player.tables.m_t_dictionary_hunt_List, &t_dictionary_hunt::hunt_group, stage.HuntGroup).clear_point =
        kAllStars;
  }
  player.Give(kCashItem, 1000);
  player.tables.m_t_stamina->point = player.tables.m_t_limit->stamina_max;
}
