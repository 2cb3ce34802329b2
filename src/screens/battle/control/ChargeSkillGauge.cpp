/*
 * Fills a bar with the elapsed share of the longest charge time and keeps it above the charging
 * character's head. Set picks the skill and shows the bar; LateUpdate moves it and hides it once
 * the charging ends.
 */
#include "screens/battle/control/ChargeSkillGauge.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "screens/battle/scenes/OverScene.h"

#include <algorithm>

ComponentParts ChargeSkillGauge::Parts() {
  static constexpr Member fields[] = MEMBERS(ChargeSkillGauge, _skillChargingGaugeImage);
  return {fields, {}};
}

bool ChargeSkillGauge::IsCharging() const { return skill_ && skill_->Owner && skill_->Owner->Battle->IsCharging(); }

void ChargeSkillGauge::Set(const std::shared_ptr<Skill>& skill) {
  // While the bar is visible it keeps its skill, so another can't replace it midway.
  if (!skill || !skill->Info->isChargeSkill || Host()->IsActiveSelf()) return;
  skill_ = skill;
  SetActive(Host(), IsCharging());
}

void ChargeSkillGauge::LateUpdate() {
  if (!IsCharging()) return SetActive(Host(), false);
  const Character& owner = *skill_->Owner;
  const auto& levels = skill_->Info->ChargeSkillInfo;
  // Without levels this is 0, which skips the division below. With 2 seconds, a charge of 1.5
  // fills 0.75.
  const float longest = levels ? levels->GetMaxChargeTime() : 0;
  if (_skillChargingGaugeImage && longest > 0) {
    _skillChargingGaugeImage->fillAmount = std::min(owner.Battle->ChargingTime() / longest, 1.0f);
  }
  if (const auto point = OverScene::PointOf(OverScene::AboveHead(owner))) {
    OverScene::Place(*Host()->Get<Box>(), *point, OverScene::Anchor::Bottom);
  }
}
