/*
 * Loads the beach, asks for a hero and a crab and enters both into a battle that has begun when
 * the test body starts. The requests run side by side, and the constructor goes on when both have
 * answered. Tests work with `hero` and `crab` and can bring in more characters with `Enter`.
 */
#pragma once
#include "battle/actions/CharacterBattle.h"
#include "battle/level/SpawnPoint.h"
#include "core/GameManager.h"
#include "engine/Template.h"
#include "tests/battle/BattleTest.h"

// The smallest real battle: one hero and one crab on a beach, both made from the sample game's tables. They only do
// what the test says, and move and hold weapons only `withLooks`.
class BeachTest : public BattleTest {
 protected:
  explicit BeachTest(bool withLooks = false) {
    KeepAcrossScenes(Global::SceneObject());
    Global::GameManager()->Setting()->_forceUseLocalMonsterAITable = true;
    AddContent("Characters/Melee", withLooks);
    AddContent("Monsters/ReefCrab", withLooks);
    for (const char* folder : {"Motions", "Weapons/MeleeWeapon", "Weapons/MeleeSub"}) {
      if (withLooks) AddContent(folder, true);
    }
    Global::StartCoroutine([]() -> Task { co_await std::make_shared<SceneLoad>("Battle_FishMarket"); }());
    RunUntil([] { return Level::IngameManager() != nullptr; });
    IngameManager& battle = *Level::IngameManager();
    // Comes before `Enter`, which takes its places from the spawn points.
    battle.CharacterSpawnPointManager->SetSpawnPoints();

    CharacterRequest request;
    request.id = 2;
    request.level = 5;
    const auto yssa = Ask(request), reefCrab = AskMonster(1001, 101);
    RunUntil([&] { return yssa->count > 0 && reefCrab->count > 0; });
    hero = yssa->character;
    crab = reefCrab->character;
    battle.PlayerCharacter = hero;
    battle.EnemySummons = {crab};
    Enter(hero, CharacterTeam::BlueTeam, battle.BlueTeamSpawnPoint);
    Enter(crab, CharacterTeam::RedTeam, battle.RedTeamSpawnPoint);
    Global::IsGameStart = true;
    battle.SetIsInBattle(true);
  }

  // The team, the active state and the place are set before the character is initialized for the
  // game, and its battle state comes last. `place` must not be null.
  static void Enter(const Ref<Character>& character, CharacterTeam team, const Ref<SpawnPoint>& place) {
    character->characterTeam = team;
    SetActive(character, true);
    character->Host()->SetPosition(place->GetSpawnPosition());
    character->InitializeForIngame();
    character->Battle->InitializeBattleState();
  }

  Ref<Character> hero, crab;
};
