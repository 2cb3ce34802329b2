#pragma once
#include "tables/CharacterTable.h"
#include "ui/icons/CompanionIcon.h"

// How much of the damage one of the player's side has dealt: a bar and a number, which count up.
class BattleStatisticsItem : public Component {
 public:
  Ref<SceneObject> _obj;
  Ref<CompanionIcon> _companionIcon;
  Ref<Text> _damageText, _rankText, _nameText;
  Ref<Image> _damageSliderImage;
  int _sliderStepratio = 100;  // frames of the count

  void Set(const TBL::CharacterTable::Character::Handle& tbl_Character, int damage, float damageratio, int rank);
  void Update() override;
  static ComponentParts Parts();

 private:
  void Set_nameText(const TBL::CharacterTable::Character::Handle& tbl_Character);
  void SetDamageSlider(float damageratio);
  void SetDamageText(int damage);

  int _damage = 0, _age = 0;
  float _damageratio = 0;
};

// One row for each of the player's side in the present battle, whoever has dealt most first. The list's template lies
// in the list.
void ShowBattleStatistics(const Ref<BattleStatisticsItem>& source);
