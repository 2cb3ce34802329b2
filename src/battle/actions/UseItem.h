#pragma once
#include "battle/actions/Skill.h"

// An item that a player takes into a battle: what using it performs, and how often.
class UseItem {
 public:
  int itemId = -1;
  std::string itemSkillIcon;
  std::shared_ptr<::Skill> Skill;
  int RemainUseCount = 1;
};
