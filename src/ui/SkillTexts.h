#pragma once
#include "engine/widgets/Box.h"
#include "player/SkillMangementUtility.h"

#include <string>

// What panels tell of skills.
namespace SkillMangementUtility {

// What a buff of a skill does at the skill's level.
struct SkillListBuffInfo {
  float _lifetime, _deltaValue, _buffPow;
};

// The character is known by his id: the player's own one or a companion, also one that the player doesn't have.
struct Function {
  // The skill's text with its values at that level, and a line break. Empty where nothing describes the skill.
  static std::string GetSkillInfoString(const SkillInfo& tbl_SkillInfo, int characterid, int skilllevel);
  // Of each attack that the tables know.
  static std::vector<float> GetSkillPower(const SkillInfo& tbl_SkillInfo, int characterid, int level);
  // First those of the skill, then those of its attacks.
  static std::vector<SkillListBuffInfo> GetBuffinfos(const SkillInfo& tbl_SkillInfo, int characterid, int skilllevel);
  static int GetAttackPoint(int characterid);  // 0 for nobody
};

// A line of a panel that can be hidden as a whole.
struct SkillStat {
  Ref<SceneObject> _obj;
  Ref<Text> _skillStatText;

  void Show(const SkillInfo* skill, int characterid, int level) const;  // without a skill it is hidden
  static const Type type;
};

}  // namespace SkillMangementUtility
