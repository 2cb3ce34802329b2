#pragma once
#include "battle/ai/AIPattern.h"
#include "battle/ai/CircularBuffer.h"
#include "battle/buffs/BuffInfo.h"
#include "battle/movement/ForceMoveTarget.h"
#include "engine/Math.h"

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace AI {

// An attack or a skill that a phase may choose. It names one of the character's own, which may lack it.
struct PhaseAttack {
  std::string attackTriggerName = "Attack";
  float choiceWeight = 10;
  std::shared_ptr<::Attack> Attack = {};
};

struct PhaseSkill {
  std::string skillTriggerName = "Skill";
  float choiceWeight = 10;
  std::shared_ptr<::Skill> Skill = {};
  bool HasUsedSkill = false;  // a one-time skill isn't offered again

  AIUseSkillType SkillAttributeType() const;  // both ask the skill, which must be there
  bool isOneTimeSkill() const;
};

// One stage of a fight: its patterns, attacks and skills, and what goes with its beginning.
struct BattlePhase {
  static constexpr float DEFAULT_NEAR_ATTACK_DISTANCE = 10;
  enum TracingErrorIndex : std::size_t { Near, Far, Front, Left, Right, Back, Count };

  std::string phaseName = "1 Phase";
  int index = -1;
  int nextPhasePatternSelectType = 0;  // 0 the first that may begin, 1 the next one, 2 any
  float nearAttackDistance = 5;        // a target no farther away counts as near
  std::vector<std::shared_ptr<AIPattern>> Patterns;

  // Attacks of the character's steps.
  std::optional<PhaseAttack> leftFootStepAttack, rightFootStepAttack, leftHandStepAttack, rightHandStepAttack;
  std::vector<PhaseAttack> phaseAttacks;
  std::vector<PhaseSkill> phaseSkills;

  // Without a path no cut-scene is ever due. An empty path shows none, but all that goes with it comes true.
  std::optional<std::string> phaseCutScenePath;
  int phaseCutScenePlayCount = 0, phaseCutSceneTotalPlayCount = 0;
  Tolvane::NewBuff::BuffInfos phaseBuffInfos, phaseDebuffInfos;  // its character has them while it lasts
  std::vector<int> phaseBuffIds, phaseDebuffIds;
  std::vector<std::string> weakPointBodyTypeNames;  // one of them becomes the weak point

  // What is done when a target can't be reached: an attack, "idle" or "run".
  std::array<std::string, Count> TracingErrorTriggers{
      "QuickAttack2", "Run", "QuickAttack1", "TurnAttack_Left", "TurnAttack_Right", "TurnAttack_Back"};
  BattleTimeColor battleTimeColor = BattleTimeColor::None;
  std::string message;
  Ref<SceneObject> phaseBgmSound;
  bool isTargetDisable = false;  // nobody can aim at its character

  // For the animator's forced moves.
  float forceMoveStartSpeed = 0, forceMoveMaxSpeed = 30, forceMoveAccelTime = 10;
  ForceMoveTargetType forceMoveTargetType = ForceMoveTargetType::RandomPosition;

  // Kept as the tables have them; nothing asks for these yet.
  bool doNotMove = false;
  float startGroggyTime = 0, startGroggyReleaseDamageHpRatio = 0.05f;
  std::string startGroggyTrigger = "PhaseGroggy";
  std::int32_t StartGroggyTriggerHash = 0;
  int startGroggyLevel = 1;

  AIBattlePhaseTransition aiBattlePhaseTransition;
  float ElapsedTime = 0;  // since its beginning

  void OnExit(Character* owner) const;
  static Color GetBattleTimeColor(BattleTimeColor battleTimeColor);
};

// A named place of the character, by template: "Center".
struct BattleConditionBasisAnchorInfo {
  std::string basisAnchorName = "Center";
  Ref<SceneObject> basisAnchorTransform;
  static const Type type;
};

// A part of the body that breaks, and what that does to its owner.
struct DestructableBodyInfo {
  std::string destructableBodyPartName;
  bool useDestructedTrigger = false;
  std::string destructedTriggerName;
  std::vector<std::string> disableAttackTriggerNames;
};

// One sample for each fixed step, as far back as `interval` seconds.
class CircularBufferDuringInterval : public CircularBuffer<float> {
 public:
  explicit CircularBufferDuringInterval(float interval);
  float GetTotalValue() const;
  float GetLastTotalValue(float timeRange) const;  // of the newest samples that fit in
  void Reset();                                    // keeps them, as zeros
};

}  // namespace AI
