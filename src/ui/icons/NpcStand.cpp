#include "ui/icons/NpcStand.h"

#include "core/Global.h"

Task NpcStand::Show(int npcIndex, Ref<CharacterUISlot> slot, Callback<const Ref<SceneObject>&> then) {
  loading_.Stop();
  if (!slot) return {};
  const auto take = [this, slot, then = std::move(then)](const Ref<SceneObject>& model) {
    if (model_ != model) Release();
    model_ = model;
    if (slot && model) slot->Init(model);
    then(model);
  };
  loading_ = StartTask(owner_, Global::CharacterManager()->GetNpcObject(npcIndex, slot->Host(), {owner_, take}));
  return loading_;
}

void NpcStand::Release() {
  if (model_ && Global::CharacterManager()) Global::CharacterManager()->ReleaseCharacter(model_);
  model_ = nullptr;
}
