/*
 * Puts an NPC's model into a slot, either the character manager's or, for an owner that wants its
 * own, a copy made here. Show stops the running load and starts the next; take then replaces the
 * old model and calls the action, with null if nothing was loaded.
 */
#include "ui/icons/NpcStand.h"

#include "core/Global.h"
#include "core/ResourceManager.h"
#include "tables/MessageTable.h"

Task NpcStand::Show(int npcIndex, Ref<CharacterUISlot> slot, Callback<const Ref<SceneObject>&> then) {
  loading_.Stop();
  if (!slot) return {};
  const auto take = [this, slot, then = std::move(then)](const Ref<SceneObject>& model) {
    // Copy hands back model_ itself when the same NPC is asked for again, and releasing it here
    // would take away the model about to be shown.
    if (model_ != model) Release();
    model_ = model;
    if (slot && model) slot->Init(model);
    then(model);
  };
  loading_ =
      StartTask(owner_, isOwn_ ? Copy(npcIndex, {owner_, take})
                               : Global::CharacterManager()->GetNpcObject(npcIndex, slot->Host(), {owner_, take}));
  return loading_;
}

Task NpcStand::Copy(int npcIndex, Callback<const Ref<SceneObject>&> take) {
  if (model_ && index_ == npcIndex) co_return take(model_);
  const Ref<SceneObject> model =
      co_await Load<SceneObject>(fmt::format("Character/NPC/npc_0{0}/npc_0{0}", npcIndex), Ref<Component>(owner_));
  index_ = npcIndex;  // whoever is asked for while another one loads must not pass for him
  take(model ? Instantiate(model) : nullptr);
}

int NpcStand::IndexOf(int npcId) {
  constexpr int kApart = 10'000, kLast = 6, kOther = 4;
  const int index = npcId / kApart;
  // 30000 gives 3, while 70000, 60001 and 0 give 4.
  return npcId % kApart == 0 && index >= 1 && index <= kLast ? index : kOther;
}

int NpcStand::IndexOfSpeaker(int scriptGroup) {
  using TBL::MessageTable::NPCScript;
  const auto line = NPCScript::FindIf([=](const auto& row) { return row.NPCDefaultScriptGroupID == scriptGroup; });
  return IndexOf(line ? line->NPC_ID : 0);
}

void NpcStand::Release() {
  if (model_ && Global::CharacterManager()) Global::CharacterManager()->ReleaseCharacter(model_);
  model_ = nullptr;
}
