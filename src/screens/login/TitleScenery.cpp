#include "screens/login/TitleScenery.h"

#include "engine/Time.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr Member layerMembers[] = MEMBERS(TitleLayer, box, sway);
constinit const Type TitleLayer::type = StructType<TitleLayer>(layerMembers);

ComponentParts TitleScenery::Parts() {
  static constexpr Member fields[] = MEMBERS(TitleScenery, layers, glints, beam);
  return {fields, {}};
}

void TitleScenery::OnCreated() {
  if (!beam) return;
  length_ = beam->look.width.units;
  lamp_ = beam->look.at.x + length_;
}

// Where a movement that takes so many seconds is now, from -1 to 1.
static float Swing(double seconds) {
  return static_cast<float>(std::cos(Time().sinceStart / seconds * 2 * std::numbers::pi));
}

void TitleScenery::Update() {
  const glm::vec2 size = Host()->Get<Box>()->Size();
  const float free = std::clamp(size.x / size.y * 1.125f - 1, 0.f, 1.f);  // a narrow screen would cut off the heroes
  const glm::vec2 way{Swing(23) * free, Swing(17) * free};
  for (const TitleLayer& layer : layers) {
    if (layer.box) layer.box->offset = way * glm::vec2(layer.sway.x, layer.sway.y);
  }
  if (glints) glints->look.alpha = Swing(4) / 2 + 0.5f;
  if (!beam) return;
  const float turned = Swing(8);
  beam->look.width.units = length_ * std::abs(turned);
  beam->look.at.x = turned > 0 ? lamp_ - beam->look.width.units : lamp_;
  beam->Host()->SetLocalRotation(FromEuler({0, 0, turned > 0 ? 0.f : 180.f}));  // it is the same above and below
  beam->Changed();
}
