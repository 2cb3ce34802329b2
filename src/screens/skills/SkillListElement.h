#pragma once
#include "player/SkillMangementUtility.h"
#include "ui/icons/SkillIcon.h"

// One skill of the player's character, with what its next level costs.
class SkillListElement : public Component {
 public:
  Ref<SkillIcon> _skilIcon;
  Ref<Text> _skillNameText, _skillSpCostText;
  Ref<Image> _skillUpgradeCostImage;
  Ref<Text> _skillUpgradeCostText, _skillbuttontext;
  Ref<ButtonUIModule> _skillUpButtonUIModule, _buttonUIModule;
  Ref<Animator> _Levelupfx;
  Ref<SceneObject> _notifyObject;  // on the button while it can be pressed

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  void Set(const SkillInfo::Handle& tbl_skillinfo, Callback<const SkillInfo::Handle&> action);
  const SkillInfo::Handle& GetSkillInfo() const { return tbl_skillinfo_; }
  void OnSkillUpgrade();
  void OnLevelupShown();  // the effect fades again
  static ComponentParts Parts();

 private:
  void SetSPCostText();
  void SetSkillCost(const SkillMangementUtility::NextLevel& next);
  void SetUpgradeButton(const SkillMangementUtility::NextLevel& next, int level);

  SkillInfo::Handle tbl_skillinfo_;
};
