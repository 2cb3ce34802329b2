/*
 * Registers the control components, each derived controller together with the class it derives
 * from.
 */
#include "battle/BattleTypes.h"
#include "battle/control/PlayerControlInfo.h"
#include "battle/control/PlayerController.h"

void RegisterControlTypes() {
  RegisterComponent<PlayerControlInfo>();
  RegisterComponent<PlayerController>();
  RegisterComponent<AtpPlayerController, PlayerController>();
  RegisterComponent<AtpsPlayerController, AtpPlayerController>();
}
