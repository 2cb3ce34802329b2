#pragma once
#include "core/EventHanlder.h"
#include "tables/SkillInfoTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/controls/PriceTag.h"
#include "ui/icons/SkillIcon.h"

namespace Database::game {
struct t_companion;
}

// A skill of a companion. Those that he hasn't learned yet are dimmed.
class CompanionSkillIcon : public SkillIcon {
 public:
  void Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo);
};

// A skill of a companion with what its next level costs, alone or with all that he can reach by now; or why it can't
// rise.
class CompanionSkillElement : public EventHanlder {
 public:
  Ref<CompanionSkillIcon> _companionSkillIcon;
  Ref<SceneObject> _skillUpGradeObject;  // price and buttons
  Ref<Text> _skillUpgradeStateText;
  Ref<PriceTag> _skillUpgradeCostText;
  Ref<ButtonUIModule> _buttonUIModule, _skillUpgrade_buttonUIModule, _skillUpgrade_Max_buttonUIModule;
  Ref<Animator> _Levelupfx;
  std::vector<Ref<SceneObject>> _notifyObject;  // of the two buttons

  using SkillInfo = TBL::SkillInfoTable::SkillInfo;
  using Action = Callback<int, const SkillInfo::Handle&, int>;  // companion, skill, level
  void Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo, Action action);
  const SkillInfo::Handle& GetSkillInfo() const { return skill_; }
  void SetChosen(bool isChosen) const;
  void OnLevelupShown();  // the effect fades again
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static int LevelOf(int characterid, int skillid);  // 1 before it is learned
  static ComponentParts Parts();

 private:
  using Companion = Database::game::t_companion;
  std::optional<std::string> WhyNot(const Companion* companion) const;  // none for a skill that can rise
  void SetUpgradeButtons(const Companion& companion, int level);
  void Refresh();

  int characterId_ = 0;
  SkillInfo::Handle skill_;
  Action action_;
};
