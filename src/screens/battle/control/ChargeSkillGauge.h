#pragma once
#include "battle/actions/Skill.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// Floats over a character while it charges a skill. Hidden otherwise.
class ChargeSkillGauge : public Component {
 public:
  Ref<Image> _skillChargingGaugeImage;  // from its layout

  void Set(const std::shared_ptr<Skill>& skill);
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  bool IsCharging() const;
  std::shared_ptr<Skill> skill_;
};
