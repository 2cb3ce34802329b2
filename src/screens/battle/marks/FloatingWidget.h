#pragma once
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

#include <optional>

// What rises from a place on the screen for a moment: texts and numbers. It pops up, drifts and fades, and goes back to
// its pool. It goes on in the time of the game.
class FloatingWidget : public Component {
 public:
  // From its layout. Lengths in units, up and to the right.
  float lifeTime = 0.5f;  // seconds
  Vector2 randomPositionSize, positionOffset;
  Vector2 velocity{0, 100}, acceleration{0, 200};
  bool isRandomDirection = true;                                      // else straight as they say
  float randomDirectionMinAngle = -40, randomDirectionMaxAngle = 40;  // degrees from straight up
  float randomStartDistance = 30;

  float Age() const { return age_; }
  void Initialize();  // begins anew
  void LateUpdate() override;
  static ComponentParts Parts();

 protected:
  // Where it is, in pixels; none hides it.
  virtual std::optional<Vector2> Origin() = 0;
  virtual float LifeTime() const { return lifeTime; }

 private:
  void Show(Box& box) const;

  float age_ = 0;
  Vector2 drift_, velocity_, acceleration_;
};
