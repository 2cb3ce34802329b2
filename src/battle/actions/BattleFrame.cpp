/*
 * Moves a fighter's timers and passing states on by one frame. Update settles blindness, leaves
 * early if time stands still for the character, and otherwise runs the attacks and skills before
 * the countdowns for provocation, target fixing, the groggy gauge and aggro. Tick reports the one
 * frame in which a countdown runs out, and the endings that must happen once hang on that answer.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/environment/HDROutput.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "core/Global.h"

#include <algorithm>

// What goes on by itself in each frame. All of it but blindness stands still while time does for the character.

// Counts down; whether the time has ended now.
static bool Tick(float& remaining, float delta) {
  // A counter already at zero answers false, so an ending is reported once: 0.01 left and a delta
  // of 0.02 give 0 and true, the next frame gives false.
  if (remaining <= 0) return false;
  remaining = std::max(0.f, remaining - delta);
  return remaining == 0;
}

void CharacterBattle::Update(float delta) {
  UpdateBlindness(delta);
  if (Owner()->IsTimeStopState()) return;
  // Goes through a copy, so that an attack may change the list during its own update without
  // upsetting the loop.
  for (const auto& attack : std::vector(Attacks)) attack->Update(delta);
  UpdateSkills(delta);
  LastAttackHitElapsedTime += delta;
  if (const Ref<CharacterRoot>& root = Animation()->CharacterRoot) {
    root->IsHitting = HasAttackHitSucceeded() && LastAttackHitElapsedTime < attackHitThresholdTime;
  }
  UpdateCharge(delta);
  if (Tick(ProvokeRemainTime, delta)) SetActive(provokeEffect, false);
  Tick(ProvokeRotatingRemainTime, delta);
  Tick(Movement()->ForceRotatingToTargetRemainTime, delta);
  Tick(RemainTargetFixTime, delta);
  Movement()->IkCurrentWeight = Owner()->Is(MotionCount::IkEnable) ? 1 : 0;
  UpdateGroggyGauge(delta);
  if (DetectedFractureObject && (FractureDetectRemainTime -= delta) <= 0) DetectedFractureObject = nullptr;
  UpdateAggroGain(delta);
  if (Tick(downIdleRemainTime_, delta)) Animation()->SetAnimatorBool(NameHash("DownIdleEnd"), true, false);
  UpdateGroggyLoop(delta);
  if (isNeedAttackDirecting_) UpdateAttackDirection(0);
}

// After the body has moved.
void CharacterBattle::LateUpdate(float delta) { UpdateHitAttach(delta); }

// The player's sight comes back within a second.
void CharacterBattle::UpdateBlindness(float delta) {
  // Goes on after the blind state has ended until the ratio is 0, so the last value the camera
  // gets is 0 and not a remnant.
  if (!IsBlindState && blindPowerRatio_ <= 0) return;
  blindPowerRatio_ = IsBlindState ? 1 : std::max(0.f, blindPowerRatio_ - delta);
  const Ref<PlayerCamera> camera = IsPlayersOwn() ? Level::IngameManager()->PlayerCamera : nullptr;
  if (camera && camera->HDROutput()) camera->HDROutput()->BlindRatio = blindPowerRatio_ * 1000;
}

void CharacterBattle::UpdateGroggyGauge(float delta) {
  if (groggyHpRegenPerCycle <= 0) return;
  // The cycle stands still during the delay and also in the frame that ends it. With no cycle time
  // left over, the first portion comes in the very next frame.
  if (GroggyHpRegenDelayRemainTime > 0) {
    Tick(GroggyHpRegenDelayRemainTime, delta);
  } else if ((groggyHpRegenRemainTime_ -= delta) <= 0) {
    groggyHpRegenRemainTime_ = groggyHpRegenCycleTime;
    AddToGroggyHealthPoint(groggyHpRegenPerCycle);
  }
}

// Some draw the anger of their enemies by merely being there.
void CharacterBattle::UpdateAggroGain(float delta) {
  const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
  if (!battle || aggroGainAmount <= 0 || aggroGainCycleTime <= 0) return;
  aggroGainRemainTime_ -= delta;
  if (aggroGainRemainTime_ > 0) return;
  // Starts a full cycle again without carrying over what was overshot, so a long frame still
  // brings one gain only.
  aggroGainRemainTime_ = aggroGainCycleTime;
  for (const Ref<Character>& enemy : IngameManager::Characters(battle->AllCharacters())) {
    if (!enemy || enemy->characterTeam == Owner()->characterTeam || !enemy->AiController) continue;
    enemy->AiController->AddTargetThreatToMe(Owner(), aggroGainAmount, 1, 0, AI::AIThreatType::Skill);
  }
}
