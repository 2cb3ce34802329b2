#pragma once
#include "tables/SkillInfoTable.h"
#include "tables/SkillRuneTable.h"
#include "ui/controls/ButtonUIModule.h"

// A rune of a skill, to be picked; locked ones too. No screen lists runes yet.
class RuneElement : public Component {
 public:
  Ref<Image> _runeImage;
  Ref<Text> _runeNameText;
  Ref<SceneObject> _lockmark;
  Ref<Toggle> _toggle;
  Ref<Animator> _runeupgradeFx;

  using Skill = TBL::SkillInfoTable::SkillInfo::Handle;
  using Rune = TBL::SkillRuneTable::Skillrune::Handle;
  void Set(Skill tbl_SkillInfo, Rune tbl_Skillrune, Callback<const Skill&, const Rune&> action);
  int GetRuneId() const { return rune_ ? rune_->Skillrune_ID : -1; }
  void OnClick();
  void OnRuneupgradeFx();
  static ComponentParts Parts();

 private:
  Skill skill_;
  Rune rune_;
  Callback<const Skill&, const Rune&> action_;
};
