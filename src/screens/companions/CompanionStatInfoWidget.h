#pragma once
#include "ui/StatInfoWidget.h"
#include "ui/controls/ButtonUIModule.h"

// What a companion is worth: power, stats, and how far his stones go. Also of one whom the player doesn't have yet.
class CompanionStatInfoWidget : public StatInfoWidget {
 public:
  Ref<Image> _evolutionbackgroudImages, _evolutionImages;
  Ref<Text> _combatPowerText;
  Ref<Image> _summonStoneImage, _summonStoneSlider;
  Ref<Text> _summonStoneSliderText;
  Ref<ButtonUIModule> _summonLinkButtonUIModule;
  Ref<Text> _companionPromotionGradeText, _companionLevelText;

  void Set() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override {}  // the panel opens it anew
  static ComponentParts Parts();
};
