#pragma once
#include "battle/Forward.h"
#include "battle/hits/HitInfo.h"
#include "engine/Task.h"
#include "engine/physics/Collider.h"

#include <memory>
#include <string>
#include <vector>

class FirePoint;
class GuidedProjectileLauncher;
class RecycleObject;
class TrailEffect;

// How projectiles find their way.
struct ProjectileSteering {
  float rotatingPower = 0;
  float movingSpeed = 30;
  float flyingTime = 3;  // seconds after which it has arrived, whatever its speed
  static const Type type;
};

// Flies to one character and brings it the buffs of a skill. It does no damage.
class GuidedProjectile : public Component, public ContactHandler {
 public:
  Ref<Character> targetCharacter, owner;
  std::shared_ptr<Skill> CurrentSkill;
  ProjectileSteering steering;
  bool isImmediateArrival = false;
  std::string hitEffectResourcePath;
  Ref<TrailEffect> trailEffect;

  void ProcessHit(const HitInfo& hitInfo);

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;
  void OnCollisionEnter(const Contact& contact) override;

 private:
  void Rest();

  Ref<SceneObject> hitEffectObject_;
  float elapsedTime_ = 0;
  float groundHeight_ = std::numeric_limits<float>::lowest();
};

// Fires guided projectiles at the targets that its skill has chosen, in cycles. One with a launcher of its own to place
// leaves that in the world, where it fires instead; only so many of those stand at once.
class GuidedProjectileLauncher : public Component {
 public:
  std::string keyName;  // by which skills find it
  Ref<Character> OwnerCharacter;
  std::shared_ptr<Skill> CurrentSkill;
  std::string launcherResourcePath;
  Ref<SceneObject> IndicateResourceObject;  // shows its range
  float fadeOutTime = 2;
  Ref<SceneObject> fadeOutEffect;
  std::vector<Ref<FirePoint>> firePoints;
  ProjectileSteering steering;

  void Initialize();
  void StartLaunch();
  void DestroyDelay(float delayTime);

  static ComponentParts Parts();
  void OnStarted() override;
  void Update() override;

 private:
  void PlaceLauncher();
  void Launch();
  bool LaunchAt(const std::vector<std::pair<Ref<Character>, float>>& targets, int count);  // whether all are in range
  void LaunchFrom(const Ref<FirePoint>& firePoint, const Ref<Character>& target) const;
  Task FadeOut(float delayTime);
  void Forget();

  Ref<SceneObject> launcherResourceObject_;
  Ref<RecycleObject> recycleObject_;
  std::vector<Ref<GuidedProjectileLauncher>> launchers_;  // that it placed, the oldest first
  Task fadingOut_;
  bool hasInitialized_ = false;
  int remainLaunchCount_ = 0;
  float remainLaunchCycleTime_ = 0;
};
