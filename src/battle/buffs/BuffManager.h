#pragma once
#include "battle/Forward.h"
#include "engine/Object.h"

namespace Tolvane::NewBuff {

// The buffs of a character. A character with another body lends it to that body.
class BuffManager {
 public:
  Ref<Character> Owner;
  bool IsMetamorphosis = false;

  void Init(const Ref<Character>& owner) { Owner = owner; }
  void SetOwner(const Ref<Character>& owner) { Owner = owner; }
  void Update(float /*delta*/) {}
  void Reset() {}
  void Destory() {}
  void ActiveAnimationEventBuffEffect() {}
  void StartMetamorphosisEvent() { IsMetamorphosis = true; }
  void EndMetamorphosisEvent() { IsMetamorphosis = false; }
  void DieEvent() {}

  bool IsBind() const { return false; }
};

}  // namespace Tolvane::NewBuff
