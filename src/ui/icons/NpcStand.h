#pragma once
#include "battle/character/CharacterManager.h"
#include "ui/icons/CharacterUISlot.h"

// The NPC of a page, in a slot of it. Showing the same one again keeps the model; of several loads the newest counts.
//
//   npc_.Show(1, _npcSlot, {this, [this](const Ref<SceneObject>& model) { _detailViewerButton->Init(model); }});
class NpcStand {
 public:
  explicit NpcStand(Component* owner) : owner_(owner) {}
  NpcStand(const NpcStand&) = delete;
  ~NpcStand() { Release(); }

  // The action gets none where there is no such NPC.
  Task Show(int npcIndex, Ref<CharacterUISlot> slot, Callback<const Ref<SceneObject>&> then = {});
  void Release();
  const Ref<SceneObject>& Model() const { return model_; }

  // By the number that the tables have: 60000 is the sixth.
  static int IndexOf(int npcId) { return npcId / 10'000; }

 private:
  Component* owner_;
  Ref<SceneObject> model_;
  Task loading_;
};
