/*
 * Leads a character to an enemy, a level anchor or a random point, and turns body and weapons
 * towards what it aims at. StartForceMove resets the measures and lets FindForceMoveTarget choose;
 * UpdateForceMove then steps there update by update, searching again if a chased enemy falls;
 * EndForceMove clears the choice. The choice is a position plus at most one of a character or a
 * transform, from which that position is refreshed. For aiming, Rotation_Force returns a point in
 * the body's own space, and UpdateWeaponAiming turns the weapon roots towards the smoothed form of
 * it.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/ai/BattlePhase.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/level/LevelSetting.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "battle/movement/ForceMoveTarget.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"

// Moves to a target that the phase of a fight names, while the animator asks for it; and aiming at the target.

static constexpr Enumerator targetTypes[] = {{"None", 0},
#define X(name, number) {#name "Position", number}, {#name "Chase", (number) + 100},
                                             FORCE_MOVE_ENEMIES(X)
#undef X
                                                 {"LevelAnchor0", 1000},
                                             {"LevelAnchor1", 1001},
                                             {"LevelAnchor2", 1002},
                                             {"LevelAnchor3", 1003},
                                             {"NearLevelAnchor", 1100},
                                             {"RandomPosition", 2000}};
constinit const Type TypeFor<ForceMoveTargetType>::type = EnumType<ForceMoveTargetType>(targetTypes);

static constexpr float kFar = std::numeric_limits<float>::max();

static std::shared_ptr<AI::BattlePhase> PhaseOf(const Character& owner) {
  return owner.AiController ? owner.AiController->CurrentBattlePhase : nullptr;
}
static bool IsDown(const Ref<Character>& character) {
  return !character || character->IsDead() || character->Battle->IsMoribundState;
}

void CharacterMovement::StartForceMove() {
  ForceMoveTargetDistance = kFar;
  ForceMoveTime = 0;
  FindForceMoveTarget();
}

void CharacterMovement::EndForceMove() {
  const auto phase = PhaseOf(*Owner());
  const int type = phase ? static_cast<int>(phase->forceMoveTargetType) : 0;
  // Only anchors 1000 to 1003 end on the exact spot; for the nearest anchor, an enemy or a random
  // point the character stays where it got to.
  if (type >= 1000 && type <= 1003) Host()->SetPosition(forceMoveTargetPosition_);
  if (forceMoveTargetTransform_) Host()->SetRotation(forceMoveTargetTransform_->Rotation());
  ForceMoveTargetDistance = kFar;
  ForceMoveTime = 0;
  forceMoveTargetCharacter_ = nullptr;
  forceMoveTargetTransform_ = nullptr;
}

void CharacterMovement::FindForceMoveTarget() {
  // With None, or when nothing is found and there is no LevelSetting, the target stays the
  // character's own place.
  forceMoveTargetPosition_ = Host()->Position();
  forceMoveTargetCharacter_ = nullptr;
  forceMoveTargetTransform_ = nullptr;
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  if (const auto phase = PhaseOf(*Owner())) {
    const int type = static_cast<int>(phase->forceMoveTargetType);
    if (type == 0) return;
    // Type 103 gives kind 3 and a chase, type 3 the same kind without one. If no such enemy is
    // found, the search falls through to the random point below.
    if (type < 200 && FindForceMoveEnemy(type % 100, type > 100)) return;
    if (level && type >= 1000 && type - 1000 < std::ssize(level->levelAnchors)) {
      // Type 1002 takes the anchor at index 2; an empty slot there also ends in the random point.
      forceMoveTargetTransform_ = level->levelAnchors[static_cast<std::size_t>(type - 1000)];
      if (forceMoveTargetTransform_) return;
    }
    if (level && phase->forceMoveTargetType == ForceMoveTargetType::NearLevelAnchor) {
      float nearest = kFar;
      for (const Ref<SceneObject>& anchor : level->levelAnchors) {
        // An empty slot counts as kFar, which is never below nearest, so it is skipped.
        const float distance = anchor ? Distance(anchor->Position(), Host()->Position()) : kFar;
        if (distance >= nearest) continue;
        nearest = distance;
        forceMoveTargetTransform_ = anchor;
      }
      if (forceMoveTargetTransform_) return;
    }
  }
  if (!level) return;
  const Vector3 center = level->Host()->Position();
  // Also reached without a phase, and when the wanted enemy or anchor is missing. A
  // groundBoundRadius of 20 gives a point at most 10 from the centre, at the character's own
  // height.
  const Vector2 aside = PointInCircle(SharedRandom(), 0.5f * level->groundBoundRadius);
  forceMoveTargetPosition_ = {center.x + aside.x, Host()->Position().y, center.z + aside.y};
}

// `kind` is the number of a place in `ForceMoveTargetType`: the target, the classes, then a best and a second of each
// ranking.
bool CharacterMovement::FindForceMoveEnemy(int kind, bool isTargetChasing) {
  Ref<Character> found;
  if (kind == 1) {
    found = Owner()->TargetCharacter();
  } else if (const IngameManager* battle = Level::IngameManager(); battle && kind <= 5) {
    for (const Ref<Character>& enemy : battle->AllCharacters()) {
      if (IsDown(enemy) || enemy->characterTeam == Owner()->characterTeam) continue;
      // Kind 2 asks for class value 1, kind 5 for 4. The first match in list order wins, however
      // far away it is.
      if (static_cast<int>(enemy->characterClass) != kind - 1) continue;
      found = enemy;
      break;
    }
  } else if (kind <= 17) {
    // Kind 11, MinHp2Enemy, gives 5 / 2 = 2 and 5 % 2 = 1: second place in ranking 2. Without a
    // battle, kinds 2 to 5 come here too, with negative numbers, so FindRankedEnemy must return
    // before it uses them.
    found = FindRankedEnemy((kind - 6) / 2, (kind - 6) % 2);
  }
  if (!found) return false;
  // Without a chase only the position of this moment is kept, and the enemy may walk away from it.
  if (isTargetChasing) forceMoveTargetCharacter_ = found;
  forceMoveTargetPosition_ = found->Host()->Position();
  return true;
}

// Rankings come in pairs, the least first: distance (near, far), health, threat. Of equals, the first one leads.
Ref<Character> CharacterMovement::FindRankedEnemy(int ranking, int order) const {
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return nullptr;
  const Vector3 center = Battle()->CenterTransform()->Position();
  const auto keyOf = [&](const Ref<Character>& enemy) -> float {
    switch (ranking / 2) {
      case 0:
        return SquaredLength(enemy->Host()->Position() - center);
      case 1:
        // A share, not points: 80 of 400 ranks as less than 50 of 100.
        return static_cast<float>(enemy->Battle->HealthPoint()) / static_cast<float>(enemy->Battle->MaxHealthPoint());
      default:
        return Owner()->AiController ? Owner()->AiController->GetThreateOfTarget(enemy) : 0;
    }
  };
  struct Rank {
    float key = kFar;
    Ref<Character> who;
  } ranks[2];
  for (const Ref<Character>& enemy : battle->AllCharacters()) {
    if (IsDown(enemy) || enemy->characterTeam == Owner()->characterTeam) continue;
    // Negating the key turns the greatest into the least, so one search serves both: shares 0.8
    // and 0.3 become -0.8 and -0.3, and 0.8 leads.
    const float key = ranking % 2 == 0 ? keyOf(enemy) : -keyOf(enemy);
    if (key < ranks[0].key) {
      ranks[1] = std::exchange(ranks[0], {key, enemy});
    } else if (key < ranks[1].key) {
      ranks[1] = {key, enemy};
    }
  }
  // With a single enemy the second place is empty, and the caller then reports that it found no
  // one.
  return ranks[order].who;
}

void CharacterMovement::UpdateForceMove(float delta) {
  // ForceMoveTime stands still too while a bind holds, so the acceleration goes on where it
  // stopped.
  if (!Owner()->HasAuthority() || HasBindBuff() || !Owner()->Is(MotionCount::ForceMove)) return;
  ForceMoveTime += delta;
  if (forceMoveTargetCharacter_ && IsDown(forceMoveTargetCharacter_)) FindForceMoveTarget();
  if (forceMoveTargetCharacter_) {
    forceMoveTargetPosition_ = forceMoveTargetCharacter_->Host()->Position();
  } else if (forceMoveTargetTransform_) {
    forceMoveTargetPosition_ = forceMoveTargetTransform_->Position();
  }
  const Vector3 position = Host()->Position(), way = Flat(forceMoveTargetPosition_ - position);
  ForceMoveTargetDistance = Length(way);
  if (ForceMoveTargetDistance > 1) {
    const auto phase = PhaseOf(*Owner());
    if (!phase) return;
    // With speeds 2 and 10 and an acceleration time of 4, one second gives part 0.25 and speed 4.
    // No acceleration time means full speed at once.
    const float part = phase->forceMoveAccelTime > 0 ? ForceMoveTime / phase->forceMoveAccelTime : 1;
    const float speed = Lerp(phase->forceMoveStartSpeed, phase->forceMoveMaxSpeed, part);
    // The step is cut to what is left: with 1.2 to go, a step of 1.5 becomes 1.2 and doesn't
    // overshoot.
    Host()->SetPosition(position + Normalize(way) * std::min(speed * delta, ForceMoveTargetDistance));
  } else {
    // The last unit is eased, height included: a delta of 0.02 covers a fifth of the rest.
    Host()->SetPosition(Lerp(position, forceMoveTargetPosition_, 10 * delta));
    if (forceMoveTargetTransform_) {
      Host()->SetRotation(Slerp(Host()->Rotation(), forceMoveTargetTransform_->Rotation(), 10 * delta));
    }
  }
}

// ---- Aiming

void CharacterMovement::UpdateForceRoation() {
  Host()->SetRotation(LookRotation(FlatDirection(AttackDirection), Host()->Rotation()));
}

static Vector3 AimPointOf(const Character& character) {
  const Ref<SceneObject>& aim = character.Battle->transformForAim;
  return (aim ? aim : character.Host())->Position();
}

// Later choices replace earlier ones: AttackDirection, then a target, then the player's lock-on.
// UpdateRotation blends the returned point into localAimingTargetPosition_.
Vector3 CharacterMovement::Rotation_Force(float delta) {
  const CharacterBattle& battle = *Battle();
  const IngameManager* ingame = Level::IngameManager();
  Vector3 direction = AttackDirection, aim = kAimAhead;
  const auto aimAt = [&](const Vector3& point) {
    direction = point - Host()->Position();
    aim = Host()->ToLocal(point);
    isNeedToAimingWeapons_ = true;
  };
  if (const Ref<Character>& target = Owner()->TargetCharacter()) {
    const Ref<Collider> body = battle.TargetBodyCollider ? battle.TargetBodyCollider->Host()->Get<Collider>() : nullptr;
    // The skill's target is asked only while there is a current target too.
    if (battle.IsRotatingToTargetBySkill && battle.SkillTargetCharacter) {
      aimAt(AimPointOf(*battle.SkillTargetCharacter));
    } else {
      aimAt(body ? body->WorldBounds().Center() : AimPointOf(*target));
    }
  }
  const Ref<Crosshair>& crosshair = CurrentIngameSetting().Crosshair;
  const bool isPlayers =
      Global::IsGameStart && ingame && ingame->PlayerController && ingame->PlayerCharacter == Ref<Character>(Owner());
  if (isPlayers && crosshair && !Owner()->Is(MotionCount::Skill) && crosshair->IsValidLockonPosition()) {
    aimAt(crosshair->LockonPosition());
  }
  TurnTowards(direction, delta);
  return aim;
}

void CharacterMovement::UpdateWeaponAiming(float delta) {
  if (!Global::IsInGame() || !Owner()->HasAuthority()) return;
  const float part = Clamp01(RotationControlPower() * delta);
  const IngameManager* battle = Level::IngameManager();
  const Ref<PlayerCamera> camera = battle ? battle->PlayerCamera : nullptr;
  const float lowest = camera ? camera->minAimAngle : -20, highest = camera ? camera->MaxAimAngle() : 20;
  for (const std::shared_ptr<WeaponInfo>& weapon : Battle()->UsingWeaponInfos) {
    if (!weapon || !weapon->WeaponAttackCollider || !weapon->WeaponAttackCollider->isNeedToAiming) continue;
    const Ref<SceneObject>& root = weapon->WeaponAttackCollider->weaponRootTransform;
    if (!root) continue;
    // UpdateRotation clears the flag each time and aimAt sets it again, so without something to
    // aim at the weapon swings back to its local rest.
    if (!isNeedToAimingWeapons_ || Owner()->Is(MotionCount::WeaponAimingDisable)) {
      root->SetLocalRotation(Slerp(root->LocalRotation(), Quaternion{}, part));
      continue;
    }
    const Vector3 aim = Host()->ToWorld(localAimingTargetPosition_);
    weapon->VerticalAimingOffset = Lerp(weapon->VerticalAimingOffset, std::max(aim.y, root->Position().y), 3 * delta);
    Vector3 angles = ToEuler(LookRotation(aim - root->Position(), root->Rotation()));
    if (angles.x > 270) {  // upwards
      // Angles above 270 stand for negative ones: 330 is 30 up, and a lowest of -20 becomes 340,
      // where the weapon stops.
      angles.x = std::max(angles.x, lowest + 360);
    } else {
      // Below 90 it points down and stops at highest; from 90 to 270 it would point backwards and
      // is levelled.
      angles.x = angles.x < 90 ? std::min(angles.x, highest) : 0;
    }
    root->SetRotation(Slerp(root->Rotation(), FromEuler(angles), part));
  }
}
