#pragma once
#include "screens/skills/SkillListElement.h"
#include "screens/skills/SkillStateInformation.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// The skills of the player's character: one for each group, what the touched one does, and the sets of choices that he
// can change between.
class SkillManagementWidget : public Widget {
 public:
  Ref<SkillListElement> _skillListElement;
  Ref<SkillStateInformation> _skillStateInformation;

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  using Widget::InitializeWidget;
  void InitializeWidget(const Value& data) override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void SetPreSetToggle();
  void SetList();
  void OnChangePreSetGroup(int idx);
  void OnSkillInfo(const SkillInfo::Handle& tbl_SkillInfo);

  TabButtons presets_;
  std::vector<Ref<SkillListElement>> elements_;
  int selectedGroup_ = 0;  // stays chosen when another skill of it is used
};
