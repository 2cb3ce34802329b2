#pragma once
#include "battle/Forward.h"
#include "core/RecycleObject.h"
#include "engine/physics/Collider.h"

#include <memory>
#include <vector>

namespace Tolvane::NewBuff {

// A zone that gives a skill's buffs to whoever is in it, allies and enemies theirs. Who leaves, or is left when the
// zone goes, loses them. A character counts as inside from its first body's entry to the first exit of any of them.
class BuffCollider : public Component, public ContactHandler {
 public:
  bool useDebugLog = false;
  Ref<Character> OwnerCharacter;
  std::weak_ptr<Skill> CurrentSkill;

  void AddBuff(const Ref<Character>& targetCharacter);
  void RemoveBuff(const Ref<Character>& targetCharacter);
  void RemoveAllBuffs();
  void Destroy();

  void OnTriggerEnter(const Ref<Collider>& other) override;
  void OnTriggerExit(const Ref<Collider>& other) override;

  static ComponentParts Parts();
  void OnStarted() override;

 private:
  void Log(const char* hook, const Collider& other) const;
  bool IsOurs() const;  // this client gives and takes the buffs
  void TakeBuffs(const std::vector<Ref<Character>>& targets);

  std::vector<Ref<Character>> buffingCharacters_;
};

}  // namespace Tolvane::NewBuff
