#pragma once
#include "battle/character/CharacterManager.h"
#include "ui/icons/CharacterUISlot.h"

// The NPC of a page, in a slot of it. Showing the same one again keeps the model; of several loads the newest counts.
//
//   npc_.Show(1, _npcSlot, {this, [this](const Ref<SceneObject>& model) { _detailViewerButton->Init(model); }});
class NpcStand {
 public:
  // The character manager has one model of each NPC. A widget needs its own: the page below may show the same one.
  enum Model { Shared, Own };

  explicit NpcStand(Component* owner, Model model = Shared) : owner_(owner), isOwn_(model == Own) {}
  NpcStand(const NpcStand&) = delete;
  ~NpcStand() { Release(); }

  // The action gets none where there is no such NPC.
  Task Show(int npcIndex, Ref<CharacterUISlot> slot, Callback<const Ref<SceneObject>&> then = {});
  void Release();
  const Ref<SceneObject>& Model() const { return model_; }
  Ref<Component> TaskOwner() const { return owner_; }

  // By the number that the tables have: 60000 is the sixth. Whoever has no model looks like the fourth.
  static int IndexOf(int npcId);
  // Of whoever speaks these lines.
  static int IndexOfSpeaker(int scriptGroup);

 private:
  Task Copy(int npcIndex, Callback<const Ref<SceneObject>&> take);

  Component* owner_;
  const bool isOwn_;
  int index_ = 0;  // of its own model
  Ref<SceneObject> model_;
  Task loading_;
};
