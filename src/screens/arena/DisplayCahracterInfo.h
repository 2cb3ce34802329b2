#pragma once
#include "tables/SkillInfoTable.h"
#include "ui/controls/ButtonUIModule.h"

// What a skill does, beside its icon.
class DisplaySkillTooltip : public Component {
 public:
  Ref<Text> text_skillType, text_skillName, text_skillLevel, text_skillEp, text_skillEffect;

  void Set(const TBL::SkillInfoTable::SkillInfo& skill);
  static ComponentParts Parts();
};

// The player's character with the skills that it uses. One that it hasn't learned is dimmed; a touch of another tells
// of it.
class DisplayCahracterInfo : public Component {
 public:
  Ref<Image> chrImg;
  Ref<Text> chrLevelText, chrBattleNumText;
  std::vector<Ref<Image>> skillIcons;
  Ref<SceneObject> lockImg;
  Ref<DisplaySkillTooltip> tooltip;

  void Set();
  void onClickSkillButton(int index);
  static ComponentParts Parts();

 private:
  std::vector<TBL::SkillInfoTable::SkillInfo::Handle> skills_;  // none in the place of one that isn't learned
  int currentTooltipIndex_ = -1;
};

// A player in a matching room, or the place for one.
class NetworkMatchPlayerInfo : public Component {
 public:
  Ref<Image> ClassImage;
  Ref<Text> PlayerName;
  Ref<SceneObject> WaitingPanel;

  void Init();
  void SetPlayerInfo(int character_id, const std::string& playerName, int level);
  static ComponentParts Parts();
};
