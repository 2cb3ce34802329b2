/*
 * Sets up a fight between the player's character and one monster in a scene of the given name.
 * VisitScene loads the scene, waits for its IngameManager, fetches both characters, and has Enter
 * put each at its team's spawn point. Control, camera and the flags of the running battle come
 * last, when both sides stand in place.
 */
#include "app/VisitScene.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/SpawnPoint.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"

namespace {

constexpr int kReefCrab = 1001, kItsStats = 101;

void Enter(const Ref<Character>& character, CharacterTeam team, const Ref<SpawnPoint>& place) {
  character->characterTeam = team;
  SetActive(character, true);
  character->Host()->SetPosition(place->GetSpawnPosition());
  character->InitializeForIngame();
  character->Battle->InitializeBattleState();
  character->IsCheckingGroundBound = true;
}

}  // namespace

Task VisitScene(std::string name) {
  co_await std::make_shared<SceneLoad>(name);
  while (!Level::IngameManager()) co_await NextFrame();
  // This reference is used across the waits below, so the scene must stay loaded until the task
  // has ended.
  IngameManager& battle = *Level::IngameManager();
  battle.CharacterSpawnPointManager->SetSpawnPoints();

  CharacterRequest request;
  request.id = Global::DataManager()->GameDataTable()->m_t_character->character_id;
  request.isPlayerOwnedCharacter = true;
  const Ref<Character> hero = co_await GetCharacter(request, Global::CharacterManager());
  const Ref<Character> crab = co_await GetMonster(kReefCrab, kItsStats, Global::CharacterManager());
  // Checked before either is handed to the battle, so a missing character leaves no side half set
  // up.
  if (!hero || !crab) throw std::runtime_error("The content lacks a character.");

  battle.PlayerCharacter = hero;
  battle.EnemySummons = {crab};
  Enter(hero, CharacterTeam::BlueTeam, battle.BlueTeamSpawnPoint);
  Enter(crab, CharacterTeam::RedTeam, battle.RedTeamSpawnPoint);
  battle.PlayerController = GivePlayerController(*hero);
  battle.PlayerCamera->Init_GameStartView();
  Global::IsGameStart = true;
  battle.SetIsInBattle(true);
}
