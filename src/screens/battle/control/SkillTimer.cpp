/*
 * Picks the one timer of a skill that its button should show, and draws it as a dial and a number.
 */
#include "screens/battle/control/SkillTimer.h"

#include <algorithm>

SkillTimer::SkillTimer(const Skill& skill, bool countsAction) {
  const SkillInfo& info = *skill.Info;
  const struct {
    float left, of;
    bool counts;
  } timers[] = {{skill.RemainCastingTime, info.castingTime, true},
                {skill.RemainSkillTime, info.skillTime, countsAction},
                {skill.RemainCoolTime, info.coolTime, true}};
  for (const auto& [left, of, counts] : timers) {
    // A timer without a whole length is passed over, which keeps Show from dividing by zero.
    if (!counts || left <= 0 || of <= 0) continue;
    remaining = left;
    whole = of;
    return;
  }
}

void SkillTimer::Show(const Ref<Image>& dial, const Ref<Text>& seconds) const {
  if (dial) {
    // With 3 of 12 seconds left, the dial stands at 0.25 and the text reads "3.0".
    dial->fillAmount = Runs() ? std::min(remaining / whole, 1.0f) : 1;
    SetActive(dial, Runs());
  }
  if (seconds) SetText(seconds, Runs() ? fmt::format("{:.1f}", remaining) : "");
}
