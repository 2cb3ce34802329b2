/*
 * Loads a fighter's model into a slot of the screen with its weapon hidden, and makes the weapon
 * visible again before the model is released.
 */
#include "screens/arena/Fighter.h"

#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"

void Fighter::Show(const Ref<CharacterUISlot>& slot, const Database::game::t_character& character,
                   std::shared_ptr<GameSlice::DisplayGameTables> other) {
  if (!slot) return;
  CharacterRequest request;
  request.id = character.character_id;
  request.level = character.level;
  // Must be read before the next line, which moves `other` away and leaves it null.
  request.isPlayerOwnedCharacter = !other;
  request.characterInfoForMulti = std::move(other);
  SetActive(slot, true);
  const auto show = [slot, id = request.id](const Ref<Character>& fighter) {
    fighter->Part->SetWeaponVisible(false);
    slot->Init(fighter->Host(), id);
  };
  model_.Load(std::move(request), {slot, show});
}

void Fighter::Release() {
  // There may be no character, as when Show returned early for want of a slot.
  if (model_.Character()) model_.Character()->Part->SetWeaponVisible(true);
  model_.Release();
}
