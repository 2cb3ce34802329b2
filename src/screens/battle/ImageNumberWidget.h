#pragma once
#include "screens/battle/FloatingWidget.h"

#include <string>
#include <vector>

// Whose number it is, and of what: the tens say who sees it, the units what it is.
enum class ImageNumberType : std::int32_t {
  None = 0,
  Damage = 1,
  CriticalDamage = 2,
  Heal = 3,
  ImmuneDamage = 4,
  PlayerGiveDamage = 11,
  PlayerCriticalGiveDamage = 12,
  PlayerGiveHeal = 13,
  PlayerGiveImmuneDamage = 14,
  PlayerTakeDamage = 21,
  PlayerCriticalTakeDamage = 22,
  PlayerTakeHeal = 23,
  PlayerTakeImmuneDamage = 24
};

// A number made of pictures. It rises from the place where it began, whatever the camera does.
class ImageNumberWidget : public FloatingWidget {
 public:
  // From its layout.
  ImageNumberType type{};
  Vector2 randomPositionSnap{10, 10};
  std::vector<std::string> numberImageResources;  // for the digits from 0 on
  std::vector<Ref<Image>> numberImages;           // from the units up; those that aren't needed are hidden
  std::vector<Ref<Image>> prefixImageInfos;       // in a row with the digits, which closes up over the hidden ones

  int Number() const { return number_; }
  void SetNumber(int number);
  void SetOrigin(Vector2 pixels) { origin_ = pixels; }
  static ComponentParts Parts();

 protected:
  std::optional<Vector2> Origin() override { return origin_; }

 private:
  void UpdateNumberSprite();
  int number_ = -1;
  Vector2 origin_;
};
