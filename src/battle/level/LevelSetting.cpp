/*
 * Publishes the level's settings while its scene lives, and keeps characters within its bounds.
 * `OnCreated` registers the object and its mixer, `OnStarted` builds the ground and sets the
 * shader globals, and `OnDestroyed` takes its registration back. The two checks correct a position
 * in place and tell the caller whether they did.
 */
#include "battle/level/LevelSetting.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "core/SoundManager.h"
#include "engine/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/physics/Physics.h"

static constexpr Enumerator levelTypes[] = {{"Soil", 0}, {"Swamp", 1}, {"Snow", 2}, {"Grass", 3}};
constinit const Type TypeFor<LevelType>::type = EnumType<LevelType>(levelTypes);

static constexpr float kGravity = -9.81f;

ComponentParts LevelSetting::Parts() {
  static constexpr Member fields[] = MEMBERS(
      LevelSetting, levelType, groundBoundRadius, groundEffectHeight, groundColliderHeight, levelAnchors, trapAnchors,
      navigationTargets, levelAudioMixer, minimapSprite, minimapScale, stepSounds, CharacterfresnelIntensity, BlankObj);
  return {fields};
}

void LevelSetting::OnCreated() {
  if (Global::GameManager()) Global::GameManager()->SetData<LevelSetting>(this);
  if (Global::SoundManager() && levelAudioMixer) Global::SoundManager()->SetCurrentAudioMixer(levelAudioMixer);
}

void LevelSetting::OnStarted() {
  InitializeGroundCollider();
  RenderState().globals.Set("_ProjectedShadowHeight", groundEffectHeight);
  RenderState().globals.Set("_CharacterfresnelIntensity", CharacterfresnelIntensity);
}

void LevelSetting::OnDestroyed() {
  // Another level may have registered itself meanwhile; its entry must not be cleared.
  if (Global::GameManager() && Global::GameManager()->GetData<LevelSetting>() == Ref<LevelSetting>(this)) {
    Global::GameManager()->SetData<LevelSetting>(nullptr);
  }
  if (Global::SoundManager() && levelAudioMixer) {
    Global::SoundManager()->SetCurrentAudioMixer(Global::SoundManager()->defaultAudioMixer);
  }
  RenderState().globals.Set("_ProjectedShadowHeight", -1000.f);
}

// A wide block, whose upper face is the ground.
void LevelSetting::InitializeGroundCollider() {
  Host()->SetLocalScale({1, 1, 1});
  Host()->SetLayer(LayerNumber("Ground"));
  const Ref<BoxCollider> ground = Host()->GetOrAdd<BoxCollider>();
  // The centre is relative to the host and the block is 2 high, hence the 1. With the ground at
  // 0.5 and the host at y = 2, the centre is -2.5, or -0.5 in the world, and the upper face lies
  // at 0.5.
  ground->center = {0, groundColliderHeight - Host()->Position().y - 1, 0};
  // Wider than the permitted circle: a radius of 20 gives 60 across, so the ground reaches 30 from
  // the centre.
  ground->size = {3 * groundBoundRadius, 2, 3 * groundBoundRadius};
  ground->Changed();
  const Ref<Rigidbody> body = Host()->GetOrAdd<Rigidbody>();
  // Kinematic and without gravity, so the ground itself neither falls nor is pushed.
  body->isKinematic = true;
  body->useGravity = false;
  isInitializedGroundCollider_ = true;
}

GroundBoundErrorType LevelSetting::CheckGroundBound(Vector3& checkPosition, Vector3& velocity) const {
  // This case returns at once, without looking at the radius. Further down, a position that is
  // both too high and too far out gets both corrections, but only the radius is reported.
  if (checkPosition.y < GroundMinHeight()) {
    checkPosition.y = CharacterSpawnHeight();
    // An upward speed that offsets one fixed step of gravity: with a step of 0.02 it is about
    // 0.196.
    velocity.y = -kGravity * Time().fixedStep;
    return GroundBoundErrorType::BelowMinHeight;
  }
  GroundBoundErrorType error = GroundBoundErrorType::None;
  if (checkPosition.y > GroundMaxHeight()) {
    checkPosition.y = GroundMaxHeight();
    velocity.y = 0;
    error = GroundBoundErrorType::UpperMaxHeight;
  }
  const Vector3 center = Host()->Position();
  const Vector3 offset{checkPosition.x - center.x, 0, checkPosition.z - center.z};
  if (Length(offset) > groundBoundRadius) {
    // Pulled back to the circle along the line to the centre, with the height kept. For radius 20
    // around the origin, (30, y, 40) is 50 away and becomes (12, y, 16).
    const Vector3 edge = center + Normalize(offset) * groundBoundRadius;
    checkPosition = {edge.x, checkPosition.y, edge.z};
    error = GroundBoundErrorType::OuterBoundRadius;
  }
  return error;
}

bool LevelSetting::CheckCharacterBound(Vector3& checkPosition, float margin) const {
  const Vector3 center = Host()->Position();
  const Vector3 from{center.x, CharacterSpawnHeight(), center.z};
  const Vector3 way = checkPosition - from, direction = Normalize(way);
  // The ray runs from the level's centre to the wanted position, so a wall between them means the
  // position is outside. Without a hit it stays untouched.
  const auto wall = RayCast(from, direction, Length(way), LayerMask({"CharacterBound"}));
  if (!wall) return false;
  // Steps back towards the centre: at spawn height, with a wall at x = 10 and a margin of 0.5, a
  // wish for x = 12 ends at 9.5.
  const Vector3 inside = wall->point - direction * margin;
  checkPosition = {inside.x, checkPosition.y, inside.z};
  return true;
}
