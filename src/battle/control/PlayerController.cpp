#include "battle/control/PlayerController.h"

#include "battle/character/Character.h"

Ref<PlayerController> GivePlayerController(Character& character) {
  const Ref<SceneObject> host = character.Host();
  bool isAutoBattleMode = false;
  if (const Ref<PlayerController> old = host->Get<PlayerController>()) {
    isAutoBattleMode = old->IsAutoBattleMode;
    Destroy(Ref<Component>(old));
  }
  const bool aims =
      character.characterClass == CharacterClass::Range || character.characterClass == CharacterClass::Supporter;
  Ref<PlayerController> controller;
  if (aims) {
    controller = host->Add<AtpsPlayerController>();
  } else {
    controller = host->Add<AtpPlayerController>();
  }
  controller->IsAutoBattleMode = isAutoBattleMode;
  return controller;
}
