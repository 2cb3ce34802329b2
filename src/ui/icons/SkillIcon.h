#pragma once
#include "tables/SkillInfoTable.h"
#include "ui/controls/ButtonUIModule.h"

// One skill of the player's character: its picture, level, name and kind. Those that aren't learned yet are dimmed.
class SkillIcon : public Component {
 public:
  Ref<Image> _skillImage;
  Ref<Text> _skillLevelText, _skillNameText, _skillTypeText;
  Ref<SceneObject> _disableObject;

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  void Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo);
  void SetSkillImage(std::string_view image_path) { SetIcon(_skillImage, image_path); }
  void SetDisableImage(bool ison) { SetActive(_disableObject, !ison); }
  void SetSkillLevelText(int level);
  void SetSkillNameText(std::string name) { SetText(_skillNameText, std::move(name)); }
  void SetSkillType(int type);
  static ComponentParts Parts();
};

// One that can be pressed.
class ExtendSkillIcon : public SkillIcon {
 public:
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo, Callback<const SkillInfo::Handle&> action);
  static ComponentParts Parts();
};
