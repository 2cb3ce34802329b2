/*
 * Looks up the character on its own host when starting.
 */
#include "battle/control/PlayerControlInfo.h"

#include "battle/character/Character.h"

void PlayerControlInfo::OnStarted() { OwnerCharacter = Host()->Get<Character>(); }
