#pragma once
#include "battle/actions/Skill.h"
#include "battle/level/BattleWidgets.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"
#include "screens/battle/control/ChargeSkillGauge.h"

// A button for a skill of the player or of a companion. The player's controller binds the skill; the battle's controls
// call `Refresh` each frame, and press it.
class SkillButtonInfo : public Component, public SkillButton {
 public:
  // From its layout.
  int _skillType = 0, _skillTypeIndex = 0;
  Ref<SceneObject> _buttonObj;  // what is hidden while its owner has another body
  Ref<Image> skillIconImage, skillCoolTimeGaugeImage;
  Ref<Text> EpCostText, _skillCoolTimeGaugeText;
  Ref<SceneObject> skillActiveImage, _skillDisableGameObject;

  Ref<ChargeSkillGauge> _chargeSkillGauge;  // from the controls
  bool IsSkillEnableState = true, IsSkillComboState = false;

  int GetSkillType() const override { return _skillType; }
  int GetSkillTypeIndex() const override { return _skillTypeIndex; }
  void SetSkillInfos(const std::shared_ptr<Skill>& skill) override;
  std::shared_ptr<Skill> GetSkill() const override { return skill_; }

  void Initialize() {
    if (!skill_) SetText(EpCostText, "");
  }
  // Whether the player has reached that level.
  static bool IsValidCheck(int level);
  void SetSkillCoolTimeGaugeText(const std::string& msg) { SetText(_skillCoolTimeGaugeText, msg); }
  void Refresh();
  static ComponentParts Parts();

 private:
  void ShowState(const Skill& skill);

  std::shared_ptr<Skill> skill_;
  bool isAway_ = false;  // hidden because its owner is dead
};
