#pragma once
#include "battle/actions/Skill.h"
#include "engine/widgets/Box.h"

// What keeps a skill from its next use, as its button shows it: a dial that empties, and the seconds that are left.
struct SkillTimer {
  float remaining = 0, whole = 0;

  // The first that runs: its casting, its action where that counts, its cooling down.
  SkillTimer(const Skill& skill, bool countsAction);
  bool Runs() const { return remaining > 0; }
  void Show(const Ref<Image>& dial, const Ref<Text>& seconds) const;
};
