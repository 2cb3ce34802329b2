#pragma once
#include "ui/StatInfoWidget.h"
#include "ui/icons/SkillIcon.h"

// The stats and skills of the player's character.
class CharacterStatInfoWidget : public StatInfoWidget {
 public:
  Ref<SkillIcon> _skillIcon;

  void Set() override;
  static ComponentParts Parts();
};
