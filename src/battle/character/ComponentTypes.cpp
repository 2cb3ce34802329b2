/*
 * Registers the character components, each with the types it derives from directly. The calls go
 * from the general to the special: a base that is registered here comes before the types that name
 * it, as Character does before PlayerCharacter and that before PlayerMeleeCharacter. A new
 * component belongs below its base.
 */
#include "battle/BattleTypes.h"
#include "battle/character/CharacterKinds.h"
#include "battle/character/CharacterManager.h"

void RegisterCharacterTypes() {
  RegisterComponent<CharacterBase>();
  RegisterComponent<Character, CharacterBase, ContactHandler>();
  RegisterComponent<PlayerCharacter, Character>();
  RegisterComponent<PlayerMeleeCharacter, PlayerCharacter>();
  RegisterComponent<PlayerRangeCharacter, PlayerCharacter>();
  RegisterComponent<PlayerSupporterCharacter, PlayerCharacter>();
  RegisterComponent<PlayerTankerCharacter, PlayerCharacter>();
  RegisterComponent<PlayerTankerRageCharacter, PlayerCharacter>();
  RegisterComponent<CompanionCharacter, Character>();
  RegisterComponent<CompanionMeleeCharacter, CompanionCharacter>();
  RegisterComponent<CompanionRangeCharacter, CompanionCharacter>();
  RegisterComponent<CompanionSupporterCharacter, CompanionCharacter>();
  RegisterComponent<CompanionTankerCharacter, CompanionCharacter>();
  RegisterComponent<MonsterCharacter, Character>();
  RegisterComponent<BossMonsterCharacter, MonsterCharacter>();
  RegisterComponent<NpcOutGamePosition>();
}
