#pragma once
#include "battle/level/BattleWidgets.h"
#include "screens/battle/marks/FloatingWidget.h"

// Whose text it is: what the player does stands out, and what he suffers too.
enum class TextEffectView : std::int32_t { Others = 0, Player = 1, PlayerSelf = 2 };

// A text that rises from a place of the scene: what a blow takes, what a healer gives.
class TextEffectWidget : public FloatingWidget {
 public:
  // From its layout.
  TextEffectType type{};
  TextEffectView view{};
  Ref<Text> text;

  bool IsCutsceneEffect = false;  // it lasts twice as long
  void SetText(std::string value) { Engine::SetText(text, std::move(value)); }
  void SetTextPosition(const Vector3& place, float raisedBy) { startPosition_ = place, raisedBy_ = raisedBy; }
  const Vector3& TextPosition() const { return startPosition_; }
  static ComponentParts Parts();

 protected:
  std::optional<Vector2> Origin() override;
  float LifeTime() const override { return IsCutsceneEffect ? 2 * lifeTime : lifeTime; }

 private:
  Vector3 startPosition_;
  float raisedBy_ = 0;  // units, so that it stands clear of those before it
};
