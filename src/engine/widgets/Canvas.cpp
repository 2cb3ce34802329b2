/*
 * Measures canvases in units and decides their order, whether one covers the scenes and which box
 * takes a touch. Places and sizes go through PixelsInUnit, so pixels from the lower left and units
 * from the upper left turn into each other by a single scale. A canvas enters the current world's
 * list when it is enabled and leaves it when disabled, and CanvasesInOrder sorts a copy of that
 * list. What groups do to fading, touches and use comes from one shared walk up the parents,
 * ForEachGroup.
 */
#include "engine/widgets/Canvas.h"

#include "engine/World.h"
#include "engine/graphics/Camera.h"
#include "engine/widgets/Box.h"

#include <algorithm>
#include <tuple>

namespace Engine {

static constexpr float kWidth = 1280, kHeight = 720;

ComponentParts Canvas::Parts() {
  static constexpr Member fields[] = MEMBERS(Canvas, renderMode, sortingOrder, worldCamera, planeDistance);
  return {fields, {}};
}

ComponentParts CanvasGroup::Parts() {
  static constexpr Member fields[] = MEMBERS(CanvasGroup, alpha, interactable, blocksRaycasts, ignoreParentGroups);
  return {fields, {}};
}

// The smaller ratio wins, so that 1280 x 720 units fit both ways: 1920 x 1440 pixels give min(1.5,
// 2) = 1.5, hence 1280 x 960 units.
float PixelsInUnit() {
  const Device& device = ThisDevice();
  return std::min(static_cast<float>(device.screenWidth) / kWidth, static_cast<float>(device.screenHeight) / kHeight);
}

Vector2 ToUnits(Vector2 pixels) {
  const float scale = 1 / PixelsInUnit();
  return {pixels.x * scale, (static_cast<float>(ThisDevice().screenHeight) - pixels.y) * scale};
}

Vector2 ToPixels(Vector2 units) {
  const float scale = PixelsInUnit();
  return {units.x * scale, static_cast<float>(ThisDevice().screenHeight) - units.y * scale};
}

// The part of the screen that the canvas has.
static Rect PartOf(const Canvas& canvas) {
  const Camera* const camera = canvas.SeenThrough();
  return camera ? camera->viewport : Rect{0, 0, 1, 1};
}

Vector2 Canvas::Corner() const {
  const Device& device = ThisDevice();
  const Rect part = PartOf(*this);
  // The viewport counts from below, so its upper edge is y + height; ToUnits turns that into a
  // distance from the top. The whole screen gives (0, 0).
  return ToUnits({part.x * static_cast<float>(device.screenWidth),
                  (part.y + part.height) * static_cast<float>(device.screenHeight)});
}

Vector2 Canvas::Size() const {
  const Device& device = ThisDevice();
  const Rect part = PartOf(*this);
  const float scale = 1 / PixelsInUnit();
  return {part.width * static_cast<float>(device.screenWidth) * scale,
          part.height * static_cast<float>(device.screenHeight) * scale};
}

std::array<float, 4> Canvas::Unsafe() const {
  std::array<float, 4> unsafe = ThisDevice().notch;
  for (float& side : unsafe) side /= PixelsInUnit();
  return unsafe;
}

// Calls `visit` for each group from the object upwards, until it returns false or a group stands for itself.
template <class Visit>
static void ForEachGroup(Ref<SceneObject> object, const Visit& visit) {
  for (; object; object = object->Parent()) {
    const Ref<CanvasGroup> group = object->Get<CanvasGroup>();
    // A disabled group is passed over together with its ignoreParentGroups. One that ignores its
    // parents is still visited itself before the walk ends.
    if (group && group->IsEnabled() && (!visit(*group) || group->ignoreParentGroups)) return;
  }
}

float Canvas::Alpha() const {
  const Ref<CanvasGroup> own = Host()->Get<CanvasGroup>();
  float alpha = 1;
  if (own && own->ignoreParentGroups) return alpha;
  ForEachGroup(Host()->Parent(), [&alpha](const CanvasGroup& group) {
    alpha *= group.alpha;
    return true;
  });
  return alpha;
}

static bool IsOpaque(const Ui::Look& look) {
  const bool isSeen = look.alpha == 1 && look.radius == 0 && look.enter == Ui::Entrance::None;
  return isSeen && look.fill.top.a == 255 && look.fill.bottom.a == 255;
}

bool Canvas::HidesScenes() const {
  const Ref<Box> ground = Host()->Get<Box>();
  const bool hasPicture = backdrop && backdrop->texture && backdrop->IsActiveAndEnabled();
  bool isWhole = !SeenThrough() && (hasPicture || (ground && IsOpaque(ground->look)));
  if (!isWhole) return false;
  // The walk starts at whatever does the covering, so a group on the picture itself counts too.
  // The assignment is also the answer: the first group that is not at full alpha ends the walk and
  // leaves isWhole false.
  ForEachGroup(hasPicture ? backdrop->Host() : Host(),
               [&](const CanvasGroup& group) { return isWhole = group.alpha == 1; });
  return isWhole;
}

bool IsInteractable(const Ref<SceneObject>& object) {
  bool is = true;
  ForEachGroup(object, [&is](const CanvasGroup& group) { return is = group.interactable; });
  return is;
}

void Canvas::OnEnabled() { World::Current().canvases.push_back(this); }
void Canvas::OnDisabled() { std::erase(World::Current().canvases, Ref<Canvas>(this)); }

Box* Canvas::Touched(Vector2 position) const {
  bool takes = true;
  ForEachGroup(Host(), [&takes](const CanvasGroup& group) { return takes = group.blocksRaycasts; });
  if (!takes) return nullptr;
  const Ref<Box> box = Host()->Get<Box>();
  const Vector2 place = ToUnits(position) - Corner();
  return box ? box->Touched({place.x, place.y}) : nullptr;
}

// What is seen through a camera lies directly above that camera's picture, which in turn lies above the canvas of the
// same order.
std::vector<Ref<Canvas>> CanvasesInOrder() {
  // Sorting a copy keeps the world's list in the order of enabling, which the stable sort falls
  // back on among equals. Empty references must go first, since the sort key looks into each
  // canvas.
  std::vector<Ref<Canvas>> canvases = World::Current().canvases;
  std::erase_if(canvases, [](const Ref<Canvas>& canvas) {
    const Camera* const camera = canvas ? canvas->SeenThrough() : nullptr;
    return !canvas || (camera && !camera->IsActiveAndEnabled());
  });
  std::ranges::stable_sort(canvases, {}, [](const Ref<Canvas>& canvas) {
    const Camera* const camera = canvas->SeenThrough();
    // With order 2, a canvas through a camera gets (2, 1, its own order) and one over the screen
    // (2, 0, 0), so the first lies above the second but below a screen canvas of order 3.
    return camera ? std::tuple(camera->order, 1, canvas->sortingOrder) : std::tuple(canvas->sortingOrder, 0, 0);
  });
  return canvases;
}

}  // namespace Engine
