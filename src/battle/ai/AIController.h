#pragma once
#include "battle/Forward.h"
#include "battle/character/CharacterTypes.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/Task.h"

#include <memory>
#include <string>
#include <vector>

namespace AI {

enum class AIThreatType : std::int32_t { All = 0, Damage = 1, Heal = 2, Skill = 3 };
enum class CompanionMode : std::int32_t { Attack = 1, Recall = 2 };

// A part of the body that breaks, and what that does to its owner.
struct DestructableBodyInfo {
  std::string destructableBodyPartName;
  bool useDestructedTrigger = false;
  std::string destructedTriggerName;
  std::vector<std::string> disableAttackTriggerNames;
};

// The AI of one character; a behaviour tree beside it decides when it does what. It is off until the battle runs.
class AIController : public Component {
 public:
  Ref<Character> Owner;
  bool useDebugLog = false;
  bool IsInitialized = false;

  // From the AI tables.
  std::vector<std::shared_ptr<BattlePhase>> battlePhases;
  std::vector<DestructableBodyInfo> destructableBodyInfos;
  float recognizeMaxDistance = 999, recognizeDistanceIgnoreAngle = 2, recognizeAngle = 360;
  float recognizeMinHeight = 0, recognizeMaxHeight = 3;
  float targetBodyColliderFindCycleTime = 1;
  float AttackDirAngleRange = 10;
  float CompanionDodgeDistance = 2, CompanionRecallDistance = 4;
  float CompanionNearAttackDistance = 8, CompanionFarAttackDistance = 50;
  float CompanionDirectionAngleLimitForMelee = 360, CompanionDirectionAngleLimitForRange = 180;
  float CeremonyProbability = 0.3f;
  float BaseUpdateInterval() const { return baseUpdateInterval_; }
  void SetBaseUpdateInterval(float seconds) { baseUpdateInterval_ = seconds; }

  AI::CompanionMode CompanionMode = AI::CompanionMode::Attack;
  float enemyChaseElapsedTime = 0;
  bool IsForceMoveToLeader = false;

  // For a battle: `Owner` is set and the tables have been applied. Then the first phase is chosen.
  void Initialize();
  Task SelectFirstBattlePhase(bool playPhaseCutscene);
  void ForceChangePhase(int index);
  std::shared_ptr<BattlePhase> CurrentBattlePhase;
  void StartBehavior();
  void StopBehavior();

  Ref<Character> TargetCharacter() const;
  void SetTargetCharacter(const Ref<Character>& target);
  Ref<Character> AggroTarget() const;
  void SetAggroTarget(const Ref<Character>& target);

  // Threat.
  void AddTargetThreatToMe(const Ref<Character>& target, float value, float threatRatio, float additionalThreat,
                           AIThreatType type);
  void AddTargetBuffThreat(const Ref<Character>& target, float value);
  void CopyThreat(const Ref<Character>& source, const Ref<Character>& target);
  void ResetThreat(const Ref<Character>& character, AIThreatType threatType);
  float GetThreateOfTarget(const Ref<Character>& target) const;
  void NotifyTakenDamage(const Ref<Character>& attacker, float damage);

  // What the character's logical states do each frame.
  void OnTraceStart();
  void OnTraceEnd();
  bool IsTracing() const;
  void UpdateTargetInfo(const Ref<PlayerControlInfo>& playerControlInfo, bool checkNavigationTarget);
  bool UpdateTraceState();
  bool UpdateFollowState();
  bool CheckDogeBoss();
  bool UpdateDodgeBoss();
  void OnControllerCollision(const Ref<SceneObject>& hitObject);

 private:
  float baseUpdateInterval_ = 0;
};

}  // namespace AI
