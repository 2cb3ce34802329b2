/*
 * Moves its own object along a flat loop around the parent's position, in the directions the
 * thrower faces, from StartBoomerangAction until the time is used up. End then puts it back at the
 * parent's origin.
 */
#include "battle/hits/Boomerang.h"

#include "battle/character/Character.h"
#include "engine/Time.h"

ComponentParts Boomerang::Parts() {
  static constexpr Member fields[] =
      MEMBERS(Boomerang, boomerangDistance, boomerangWidth, boomerangTime, boomerangRotationSpeed);
  return {.fields = fields};
}

void Boomerang::Update() { UpdateBoomerangAction(Time().delta); }

void Boomerang::UpdateBoomerangAction(float deltaTime) {
  if (remainBoomerangTime_ <= 0) return;
  const Ref<SceneObject> parent = Host()->Parent();
  remainBoomerangTime_ -= deltaTime;
  if (!owner || !parent || boomerangTime <= 0 || remainBoomerangTime_ <= 0) return End();
  // Out on the left, back on the right; beside the way only between its ends.
  const float time = 1 - remainBoomerangTime_ / boomerangTime;
  // With distance 20 and width 2, a quarter of the time gives ahead 0.5 and beside 1: 10 forward,
  // 1 to the left. At half time it is 20 forward and 0 aside.
  const float ahead = 1 - 2 * std::abs(time - 0.5f), beside = 1 - 2 * std::abs(ahead - 0.5f);
  const SceneObject& thrower = *owner->Host();
  Host()->SetPosition(parent->Position() + thrower.Forward() * (boomerangDistance * ahead) +
                      thrower.Right() * ((time > 0.5f ? 0.5f : -0.5f) * boomerangWidth * beside));
  Host()->SetRotation(FromAngleAxis(boomerangRotationSpeed * Time().delta, {0, 1, 0}) * Host()->Rotation());
}

void Boomerang::End() {
  remainBoomerangTime_ = 0;
  Host()->SetLocalPosition({});
  Host()->SetLocalRotation({});
}
