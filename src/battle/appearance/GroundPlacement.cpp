/*
 * Places objects by the ground height of the present level, and slides others to the centre of
 * their parent. The ground effects and the shadow ask for the level anew at each update, so they
 * follow a change of level.
 */
#include "battle/appearance/GroundPlacement.h"

#include "battle/level/LevelSetting.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "engine/graphics/Renderer.h"

#include <algorithm>

static Ref<LevelSetting> PresentLevel() {
  return Global::GameManager() ? Global::GameManager()->GetData<LevelSetting>() : nullptr;
}

void SetEffectHeight::PutOnGround(const SceneObject& below) const {
  const Ref<LevelSetting> level = PresentLevel();
  if (!level) return;
  const Vector3 place = below.Position();
  // Only the height comes from the level; x and z are those of the object passed in, which may be
  // the parent.
  Host()->SetPosition({place.x, level->groundEffectHeight, place.z});
  Host()->SetRotation({});
}

void GroundProjectionEffect::LateUpdate() {
  const Ref<SceneObject> parent = Host()->Parent();
  PutOnGround(parent ? *parent : *Host());
}

ComponentParts SetShadowPosition::Parts() {
  static constexpr Member fields[] = MEMBERS(SetShadowPosition, foot, height, heightScale);
  return {fields};
}

void SetShadowPosition::Update() {
  if (!foot) return;
  // The level's height overwrites the field, which therefore keeps the last known ground when no
  // level is present.
  if (const Ref<LevelSetting> level = PresentLevel()) height = level->groundEffectHeight;
  const Vector3 place = foot->Position();
  Host()->SetRotation(FromEuler({90, 0, 0}));
  Host()->SetPosition({place.x, height, place.z});
  // The first 2 units above the ground don't count: over ground at 0, a foot at 1.5 gives 0 and
  // one at 5 gives 3.
  const float lift = std::max(place.y - height - 2, 0.f);
  if (const Ref<Renderer> renderer = Host()->Get<Renderer>()) renderer->values.Set("_HeightAdd", lift * heightScale);
}

ComponentParts GoLocalCenterWhenStart::Parts() {
  static constexpr Member fields[] = MEMBERS(GoLocalCenterWhenStart, durationTime);
  return {fields};
}

void GoLocalCenterWhenStart::OnStarted() {
  start_ = Host()->LocalPosition();
  remaining_ = durationTime;
  // Without a duration it jumps there at once, and Update returns before it could divide by zero.
  if (durationTime <= 0) Host()->SetLocalPosition({});
}

void GoLocalCenterWhenStart::Update() {
  if (remaining_ <= 0) return;
  remaining_ = std::max(0.f, remaining_ - Time().delta);
  // Measured from the start and not from the present place, so the speed is even: from x = 4 with
  // a duration of 1, it is at 3 after 0.25 seconds.
  Host()->SetLocalPosition(start_ * (remaining_ / durationTime));
  if (remaining_ == 0) SetEnabled(this, false);
}
