/*
 * Turns its object to the camera in one of four ways, and for a chain also stretches it towards a
 * target. Simulate picks the way by billboardType and runs in LateUpdate with the main camera. The
 * full kind copies the camera's rotation; the others look away from the camera, within what their
 * axis allows.
 */
#include "battle/appearance/Billboard.h"

#include "engine/graphics/Renderer.h"

static constexpr Enumerator kinds[] = {
    {"Full_Billboard", 0}, {"Vertical_Billboard", 1}, {"Directional_Billboard", 2}, {"Chain_Billboard", 3}};
constinit const Type TypeFor<Billboard::BillboardType>::type = EnumType<Billboard::BillboardType>(kinds);
static constexpr Enumerator ways[] = {{"U_Direction", 0}, {"V_Direction", 1}};
constinit const Type TypeFor<Billboard::ChainBillboardType>::type = EnumType<Billboard::ChainBillboardType>(ways);

ComponentParts Billboard::Parts() {
  static constexpr Member fields[] = MEMBERS(Billboard, billboardType, chainBillboardType, chainBillboardTilingScale,
                                             chainBillboardTarget, isStaticChainBillboardTarget);
  return {fields};
}

void Billboard::Simulate(const Ref<Camera>& camera) {
  if (!camera) return;
  const Vector3 place = Host()->Position();
  Vector3 toCamera = camera->Host()->Position() - place;
  switch (billboardType) {
    case BillboardType::Vertical_Billboard:
      // Without the height it turns about the upright axis alone and doesn't tilt.
      toCamera.y = 0;
      Host()->SetRotation(LookRotation(-toCamera, Host()->Rotation()));
      break;
    case BillboardType::Directional_Billboard: {
      // The step is measured from the last call. One of 0.1 or less keeps the old direction, so an
      // object at rest doesn't twist.
      const Vector3 way = place - std::exchange(before_, place);
      if (SquaredLength(way) > 0.01f) movingDirection_ = Normalize(way);
      // Taking away the part along the movement leaves a look at right angles to it, so up can
      // match the movement exactly.
      toCamera = toCamera - movingDirection_ * Dot(movingDirection_, toCamera);
      Host()->SetRotation(LookRotation(-toCamera, Host()->Rotation(), movingDirection_));
      break;
    }
    case BillboardType::Chain_Billboard:
      UpdateChain(toCamera);
      break;
    default:
      Host()->SetRotation(camera->Host()->Rotation());
  }
}

void Billboard::UpdateChain(const Vector3& toCamera) {
  // Without a target the length is zero, which makes the chain flat.
  const Vector3 way = chainBillboardTarget ? chainBillboardTarget->Position() - Host()->Position() : Vector3{};
  const Vector3 along = Normalize(way);
  Host()->SetRotation(LookRotation(-(toCamera - along * Dot(along, toCamera)), Host()->Rotation(), along));
  float length = Length(way);
  if (const Ref<SceneObject> parent = Host()->Parent()) {
    const Vector3 scale = parent->Scale();
    // This divides by the parent's average scale: 6 metres under a parent of scale 2 give 3, which
    // the parent doubles again.
    if (const float sum = scale.x + scale.y + scale.z; sum > 0) length *= 3 / sum;
  }
  const Vector3& scale = Host()->LocalScale();
  Host()->SetLocalScale({scale.x, length, scale.z});
  const Ref<Renderer> renderer = Host()->Get<Renderer>();
  if (!renderer) return;
  const Vector2 by = chainBillboardTilingScale;
  // A length of 4 and a scaling of 1 and 0.5 give 1 by 2 pictures for V, but 4 by 0.5 for U.
  const Vector2 tiling = chainBillboardType == ChainBillboardType::V_Direction ? Vector2{by.x, length * by.y}
                                                                               : Vector2{length * by.x, by.y};
  renderer->values.Set("mainTextureScale", glm::vec4(tiling.x, tiling.y, 0, 0));
}
