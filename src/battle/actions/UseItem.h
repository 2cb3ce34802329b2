#pragma once
#include "battle/actions/Skill.h"

// An item that a player takes into a battle: what using it performs, and how often.
class UseItem {
 public:
  Ref<Character> Owner;
  int itemId = -1;
  std::string itemSkillIcon;
  int maxUseCount = 1;  // in one battle
  std::shared_ptr<::Skill> Skill;
  int RemainUseCount = 1;

  void ApplyActionTask(const Ref<Character>& owner);  // for a battle: all uses are left
  void Inherit(const Ref<Character>& owner);          // goes on as it is, with another body
  bool IsEnable() const { return Owner && Skill && Skill->IsEnable(); }
};
