/*
 * Lookups go through the owning character and give null while there is none, so a module may ask
 * for its host or its siblings before SetOwner and after Destroy has cleared the owner.
 */
#include "battle/character/CharacterModule.h"

#include "battle/character/Character.h"

Ref<SceneObject> CharacterModule::Host() const { return owner_ ? owner_->Host() : nullptr; }
Ref<Component> CharacterModule::TaskOwner() const { return owner_; }

CharacterMovement* CharacterModule::Movement() const { return owner_ ? owner_->Movement : nullptr; }
CharacterBattle* CharacterModule::Battle() const { return owner_ ? owner_->Battle : nullptr; }
CharacterAnimation* CharacterModule::Animation() const { return owner_ ? owner_->Animation : nullptr; }
CharacterRootPart* CharacterModule::Part() const { return owner_ ? owner_->Part : nullptr; }
