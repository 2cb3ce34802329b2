#include "ui/icons/DisplayModel.h"

#include "battle/character/Character.h"
#include "core/Global.h"

Task DisplayModel::Load(CharacterRequest request, Callback<const Ref<::Character>&> then) {
  Release();
  const auto take = [this, then = std::move(then)](const Ref<::Character>& character) {
    character_ = character;
    if (character) then(character);
  };
  loading_ = StartTask(owner_, Global::CharacterManager()->GetCharacterObject(std::move(request), {owner_, take}));
  return loading_;
}

void DisplayModel::Release() {
  loading_.Stop();
  if (character_ && Global::CharacterManager()) Global::CharacterManager()->ReleaseCharacter(character_);
  character_ = nullptr;
}
