/*
 * Keeps at most one character for a component. Both loads release the present one, then start a
 * task whose result Take stores in character_ before passing it to the caller's action.
 */
#include "ui/icons/DisplayModel.h"

#include "battle/character/Character.h"
#include "core/Global.h"

CharacterManager::Give DisplayModel::Take(Callback<const Ref<::Character>&> then) {
  return {owner_, [this, then = std::move(then)](const Ref<::Character>& character) {
            character_ = character;
            if (character) then(character);
          }};
}

Task DisplayModel::Load(CharacterRequest request, Callback<const Ref<::Character>&> then) {
  Release();
  loading_ =
      StartTask(owner_, Global::CharacterManager()->GetCharacterObject(std::move(request), Take(std::move(then))));
  return loading_;
}

Task DisplayModel::LoadMonster(int id, int statID, Callback<const Ref<::Character>&> then) {
  Release();
  loading_ = StartTask(owner_, Global::CharacterManager()->GetMonsterObject(id, statID, Take(std::move(then))));
  return loading_;
}

void DisplayModel::Release() {
  // Stopping comes first, so that an overtaken load can't deliver a character after this one is
  // given back.
  loading_.Stop();
  if (character_ && Global::CharacterManager()) Global::CharacterManager()->ReleaseCharacter(character_);
  character_ = nullptr;
}
