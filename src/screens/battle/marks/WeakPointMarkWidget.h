#pragma once
#include "battle/Forward.h"
#include "battle/appearance/Pulses.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"
#include "engine/widgets/WidgetTween.h"

// Marks a part of a monster's body that takes more from a blow at the moment.
class WeakPointMarkWidget : public Component {
 public:
  // From its layout.
  Ref<Image> weakPointImage, groggyWeakPointImage, targetAimImage;
  Ref<ScaleVibrationEffect> targetAimScaleEffect;
  Ref<Engine::WidgetTween> lockonEffect;  // plays at every appearance
  Ref<Text> damageRatioText;
  float _baseDistance = 20;  // metres; from there the mark has its own size

  Ref<BodyCollider> TargetBodyCollider;

  void SetStates(bool isWeak, bool isGroggyWeak);
  void Refresh();
  void OnEnabled() override;
  static ComponentParts Parts();

 private:
  bool isWanted_ = false;
};
