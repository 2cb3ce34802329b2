#pragma once
#include "battle/Forward.h"
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

// The name of a buff over the character who has got it. Newer ones lie below the older ones.
class BuffTextEffectWidget : public Component {
 public:
  Ref<Text> text;
  float lifeTime = 3;  // seconds

  void Initialize(const Ref<Character>& owner, const std::string& buff);
  const Ref<Character>& Owner() const { return owner_; }
  void Rise() { ++addPositionY_; }  // a newer one takes its place
  void LateUpdate() override;
  static ComponentParts Parts();

 private:
  Ref<Character> owner_;
  int addPositionY_ = 0;  // heights of its own
};
