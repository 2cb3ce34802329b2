/*
 * Loads a battle scene and puts the signed-in player's character into it, ready to be controlled.
 * It is a coroutine that waits for the scene, for its IngameManager and for the character, in this
 * order, as each step uses what the one before has made.
 */
#include "app/EnterScene.h"

#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/CharacterManager.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/level/SpawnPoint.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"

// `scene` is taken by value because the coroutine can outlive the caller's string.
Task EnterScene(std::string scene) {
  co_await std::make_shared<SceneLoad>(scene);
  // The manager may not exist yet when the load is done, and the reference below needs it.
  co_await Until([] { return Level::IngameManager() != nullptr; });
  IngameManager& battle = *Level::IngameManager();
  battle.CharacterSpawnPointManager->SetSpawnPoints();

  const auto& record = *Global::DataManager()->GameDataTable()->m_t_character;
  CharacterRequest request;
  request.id = record.character_id;
  request.level = record.level;
  request.isPlayerOwnedCharacter = true;
  // Shared by the coroutine and the callback, so the callback has a valid place to write to
  // whichever of them ends first.
  const auto given = std::make_shared<Ref<Character>>();
  const auto take = [given](const Ref<Character>& character) { *given = character; };
  co_await Global::CharacterManager()->GetCharacterObject(request, {Global::SceneObject(), take});
  const Ref<Character> player = *given;
  // Null if the callback was never called or was given no character.
  if (!player) throw std::runtime_error("The character's template is missing.");
  SetActive(player, true);
  player->Host()->SetPosition(battle.BlueTeamSpawnPoint->GetSpawnPosition());
  player->InitializeForIngame();
  player->IsCheckingGroundBound = true;
  battle.PlayerCharacter = player;
  battle.UpdateAllCharacters();
  battle.PlayerController = GivePlayerController(*player);
  if (battle.PlayerCamera) battle.PlayerCamera->Init_GameStartView();
  // Set last, when character, controller and camera are in place, so that whatever looks at these
  // flags finds a complete battle.
  Global::IsGameStart = true;
  battle.SetIsInBattle(true);
}
