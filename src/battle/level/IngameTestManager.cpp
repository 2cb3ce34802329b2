/*
 * Starts a chosen stage straight from local data and lets a developer drop monsters into it. The
 * first `Update` runs `StartIngameTest`, which picks a local player, applies the configured level
 * and companions, merges the result into the game's data and hands the stage to `StartBattle`.
 * After that `Update` only watches for the summon key, which starts `SummonTestMonster` as a
 * coroutine.
 */
#include "battle/level/IngameTestManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "battle/movement/CharacterMovement.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Physics.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "tables/HuntTable.h"
#include "tables/MonsterTable.h"

#include <algorithm>
#include <fmt/format.h>

void IngameTestManager::Update() {
  constexpr int kSummonKey = 't';
  // The flag is set even if the test is switched off or fails, so later frames don't try again.
  if (!std::exchange(once_, true)) StartIngameTest();
  const bool mayCheat = kThisBuild == BuildConfig::DEBUG && !CurrentIngameSetting().IsMultiPlayerGame();
  if (mayCheat && Global::IsGameStart && Inputs().keysDown.contains(kSummonKey))
    Global::StartCoroutine(SummonTestMonster());
}

void IngameTestManager::StartIngameTest() {
  const IngameTestManagerSetting& setting = *Setting();
  if (!setting.IngameTest) return;
  Global::GameManager()->Setting()->isNetworkServerVersion = false;
  DataManager& data = *Global::DataManager();
  // Tables that are already there are kept; the search for the stage below needs them.
  if (TBL::HuntTable::MonsterHunt::Count() == 0) data.ReadTables(false);

  const auto& players = data.Setting()->LocalGameDataTables;
  // Class 0 takes the first player that has a character at all.
  const auto player = std::ranges::find_if(players, [&](const auto& tables) {
    return tables && tables->m_t_character &&
           (setting.ChrClass == 0 || tables->m_t_character->character_id == setting.ChrClass);
  });
  if (player == players.end()) {
    return LogError(fmt::format("Failed Ingame Test Character Setting : {}", setting.ChrClass));
  }
  Database::game::GameTables& tables = **player;
  tables.m_t_character->level = static_cast<std::int16_t>(setting.ChrLevel);
  // Entry i of the settings goes to place i of the party. With the ids {0, 5}, place 0 keeps its
  // companion and place 1 gets 5, provided the player owns 5 and the party has a second place. A
  // level of 0 leaves the companion's own.
  for (std::size_t i = 0; setting.Custom_Companion && i < setting.Companions.size(); ++i) {
    const CustomCompanion& wanted = setting.Companions[i];
    const auto companion = std::ranges::find_if(tables.m_t_companion_List, [&](const auto& owned) {
      return owned && wanted.id > 0 && owned->character_id == wanted.id;
    });
    auto& party = tables.m_t_companion_hunt_group->selected_character_ids.Items();
    if (companion == tables.m_t_companion_List.end() || i >= party.size()) continue;
    party[i] = wanted.id;
    if (wanted.level > 0) (*companion)->level = static_cast<std::int16_t>(wanted.level);
  }
  // The edits above were made in the player's local tables themselves, so they have to be finished
  // before the merge takes them over.
  data.MergeGameDataTable(*player);

  const auto stage = TBL::HuntTable::MonsterHunt::Find(setting.HundGroup);
  if (!stage) return LogError(fmt::format("None monster table data id : {}", setting.HundGroup));
  BattleDescription battle;
  battle.IngameBattleType = BattleTypeOf(*stage);
  battle.MonsterHuntItem = stage;
  StartBattle(battle, stage->Area_ID);
}

Task IngameTestManager::SummonTestMonster() {
  const auto row = TBL::MonsterTable::Monster::Find(Setting()->SummonMonsterID);
  if (!row || !Level::IngameManager()) co_return;
  const Ref<Character> monster = co_await GetMonster(row->Monster_ID, row->Summon_Stat_ID, this);
  // Asked for again, because the battle may have ended while the monster was loading.
  IngameManager* const battle = Level::IngameManager();
  if (!monster || !battle) co_return;
  // The choices in rising order: the world's origin, the red team's spawn point, the ground under
  // the pointer. The level's spawn height then replaces y in all three cases.
  Vector3 place = battle->RedTeamSpawnPoint ? battle->RedTeamSpawnPoint->GetSpawnPosition() : Vector3();
  if (const auto eye = Engine::Camera::Main()) {
    constexpr float kFar = 1000;
    const Ray ray = eye->ScreenPointToRay(Inputs().mouse);
    // Only the "Ground" layer counts, which is where `LevelSetting` puts its block; characters
    // under the pointer don't stop the ray.
    if (const auto ground = RayCast(ray.origin, ray.direction, kFar, LayerMask({"Ground"}))) place = ground->point;
  }
  if (battle->LevelSetting) place.y = battle->LevelSetting->CharacterSpawnHeight();
  monster->characterTeam = CharacterTeam::RedTeam;
  monster->Host()->SetPosition(place);
  monster->Host()->SetLocalScale(monster->Movement->BaseLocalScale);
  battle->EnemySummons.push_back(monster);
  co_await battle->InitWaveMonster(monster, row->Summon_Stat_ID, false);
}
