#pragma once
#include "screens/companions/CompanionSkillElement.h"
#include "ui/SkillTexts.h"
#include "ui/Widget.h"

// What a companion's skill does, now and at its next level.
class CompanionSkillStatusInfo : public Component {
 public:
  Ref<Text> _skillDescText;
  SkillMangementUtility::SkillStat _skillcurrSkillStat, _skillnextSkillStat;

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  void Set(int characterid, const SkillInfo::Handle& tbl_skillinfo, int level);
  static ComponentParts Parts();
};

// The skills of a companion. What was touched stays open when the player's state changes.
class CompanionSkillManagementWidget : public Widget {
 public:
  Ref<Box> _gridtransform;
  Ref<CompanionSkillElement> _companionSkillElement;
  Ref<CompanionSkillStatusInfo> _companionSkillStatusInfo;
  Ref<ButtonUIModule> _close_companionSkillStatusInfo_ButtonUIModule;
  Ref<Text> _hint;  // while the panel is closed

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  using Widget::InitializeWidget;
  void InitializeWidget(const Value& characterId) override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  static ComponentParts Parts();

 private:
  void OnCompanionSkillStatusInfo(int characterid, const SkillInfo::Handle& tbl_skillinfo, int level);
  void OnCloseCompanionSkillStatusInfo();

  int characterId_ = 0;
  std::vector<Ref<CompanionSkillElement>> elements_;
  SkillInfo::Handle open_;  // none while the panel is closed
};
