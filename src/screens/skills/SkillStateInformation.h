#pragma once
#include "ui/SkillTexts.h"
#include "ui/icons/SkillIcon.h"

// One of the skills of a group. It can be used from a level of the character on.
class SubSkillButton : public Component {
 public:
  Ref<SkillIcon> _skillIcon;
  Ref<SceneObject> _lockMark;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _skillNameObject;
  Ref<Text> _skillNameText;
  Ref<SceneObject> _equippedFx;  // of the one that the player uses

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  void Set(const SkillInfo::Handle& tbl_skillinfo, Callback<const SkillInfo::Handle&> action);  // none hides it
  const SkillInfo::Handle& GetSkillInfo() const { return tbl_skillinfo_; }
  static bool IsRelease(const SkillInfo& tbl_skillinfo);
  static ComponentParts Parts();

 private:
  SkillInfo::Handle tbl_skillinfo_;
};

// What the touched skill does, now and at its next level, and the others of its group that could take its place.
class SkillStateInformation : public Component {
 public:
  Ref<Text> _skillLevelText;
  std::vector<Ref<SubSkillButton>> _subSkillButtonArray;
  Ref<Text> _skillDescText;
  SkillMangementUtility::SkillStat _skillcurrSkillStat, _skillnextSkillStat;
  Ref<ButtonUIModule> _skillChangeButtonUIModule;

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  void Set(const SkillInfo::Handle& tbl_SkillInfo);
  static ComponentParts Parts();

 private:
  void OnSelectSubSkillInfo(const SkillInfo::Handle& tbl_SkillInfo);
  void SetSkillChangeButtonUIModule();
  void RequestCharacterSkillChange();

  SkillInfo::Handle selected_;
};
