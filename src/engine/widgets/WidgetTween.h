#pragma once
#include "engine/ComponentType.h"
#include "engine/Event.h"
#include "engine/Math.h"

namespace Engine {

// Moves, grows or fades its widget between two states. Several may work on one object.
class WidgetTween : public Component {
 public:
  enum class What : std::uint8_t { Alpha, Offset, Scale };

  What what = What::Alpha;
  Vector2 from, to;  // the first number counts for alpha and scale; an offset is in units, y up
  float duration = 0.3f;
  float delay = 0;
  bool playOnAwake = false;
  Event<> onFinished;

  // From the end that fits; -1 is backwards. Playing again in the other direction turns round where it stands.
  void Play(int direction = 1);
  void PlayForward() { Play(1); }
  void PlayBackward() { Play(-1); }
  void Stop() { direction_ = 0; }
  void ResetToBeginning();
  bool IsPlaying() const { return direction_ != 0; }

  void OnEnabled() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  void Show() const;

  int direction_ = 0;
  float waited_ = 0, way_ = 0;  // 0 is `from`, 1 is `to`
};

}  // namespace Engine
