#pragma once
#include "engine/ComponentType.h"
#include "engine/widgets/Box.h"

struct TitleLayer {
  Ref<Box> box;
  Vector2 sway;  // to each side, in units
  static const Type type;
};

// The harbour behind the title. Its layers sway, the near ones most; the sea glitters, and the lighthouse turns.
class TitleScenery : public Component {
 public:
  std::vector<TitleLayer> layers;
  Ref<Box> glints;
  Ref<Box> beam;  // as long as it looks when it comes from the right

  void OnCreated() override;
  void Update() override;
  static ComponentParts Parts();

 private:
  float length_ = 0, lamp_ = 0;  // of the beam, and where it begins
};
