/*
 * Holds the buffs that change state kept outside themselves: maximum health, an AI's threat, the
 * manager's target and aggro ratio, the carrier's body and the camera. The work is split over
 * callbacks: a start, an update or a changed amount writes the outer state, and an end or a
 * withdrawal takes it back. Network messages go out only where this client has authority over the
 * character concerned.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/buffs/BuffKinds.h"
#include "battle/buffs/OwnBuffs.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "engine/animation/AnimationClip.h"

#include <climits>

namespace Tolvane::NewBuff {

static constexpr std::int32_t kSniperMode = NameHash("SniperMode"), kSniperEnd = NameHash("SniperEnd");

// Null for a character without a network object. MaxHpBuff then applies its sum locally and sends
// nothing.
static NetworkSceneCharacter* NetworkOf(const Character& character) {
  return character.NetworkSceneObject ? character.NetworkSceneObject->NetworkSceneCharacter().Get() : nullptr;
}

// Only the carrier's own client changes the maximum; the others are told the whole of it.
void MaxHpBuff::OnAmountChanged(float) {
  NetworkSceneCharacter* const network = NetworkOf(*Owner());
  if (network && !Owner()->HasAuthority()) return;
  // The sum is built anew from all buffs of this make, so it doesn't depend on the order of
  // changes: 100 and -30 give 70. It is kept in 64 bits and clamped, so that many large buffs
  // can't overflow an int.
  std::int64_t sum = 0;
  for (const auto& buff : manager->BuffList()) {
    if (buff->kind->make == kind->make) sum += ToWhole<int>(buff->deltaValue);
  }
  Status::StatusManager& status = *Owner()->StatusManager;
  status.HPControl.BuffMaxHP = static_cast<int>(Clamp<std::int64_t>(sum, INT_MIN, INT_MAX));
  // With its amount at zero the buff adds nothing more, so health above the new maximum is cut:
  // 1200 of 1000 becomes 1000.
  if (deltaValue == 0) status.SetHP(std::min(status.HP(), status.MaxHP()));
  if (network && !Global::DestroyRecycleObjectImmediately) network->SendCharacterMaxHp(status.MaxHP());
}

// Zero without a caster. Without a skill level, an attack of 200, a ratio of 1.5 and a power of 50
// give 350, or -350 if isAddtion is false.
float ThreatOf(const Buff& buff) {
  const BuffInfo& info = *buff.Info;
  if (!info.caster) return 0;
  float threat = info.caster->StatusManager->Damage().Attack() * info.powerRatio + info.power;
  if (SkillLevelOf(info) > 0) {
    threat = threat * WithSkillLevel(info, 0, info.skill_PowerRatio_Lv_Increase) +
             WithSkillLevel(info, info.power, info.skill_Power_Lv_Increase);
  }
  return info.isAddtion ? threat : -threat;
}

// Takes the old amount back before it adds the new one: a change from 100 to 150 sends -100, then
// 150. A zero on either side sends nothing, so 0 to 150 only adds and 150 to 0 only takes away.
void ProvokeBuff::OnAmountChanged(float before) {
  const Ref<AI::AIController>& ai = Owner()->AiController;
  if (!ai || !Info->caster) return;
  if (before != 0) ai->AddTargetBuffThreat(Info->caster, -before);
  if (deltaValue != 0) ai->AddTargetBuffThreat(Info->caster, deltaValue);
}
// An amount of zero is passed over, so threat that was given is not taken back.
void AggroVariationBuff::OnAmountChanged(float before) {
  if (deltaValue != 0) ProvokeBuff::OnAmountChanged(before);
}

void DamageAggroRatioBuff::OnUpdate() {
  // Tested at each update, because the fit depends on the motion that the owner is in at that
  // moment.
  if (FitsAttackType(*Info, Owner())) manager->damageAggroRatio = deltaValue;
}

NetworkSceneCharacter* StunBuff::CasterToTell() const {
  const Ref<Character>& caster = Info->caster;
  // The owner's network object is checked here because OnStart and OnEnd use it without a test of
  // their own.
  const bool isOurs = caster && caster->HasAuthority() && Owner()->NetworkSceneObject;
  return isOurs ? NetworkOf(*caster) : nullptr;
}
void StunBuff::OnStart() {
  if (auto* network = CasterToTell()) network->SendAddStun(Owner()->NetworkSceneObject->NetworkSceneId(), Info->buffID);
}
void StunBuff::OnEnd() {
  if (auto* network = CasterToTell()) network->SendRemoveStun(Owner()->NetworkSceneObject->NetworkSceneId());
}

void TargetSupportBuff::OnUpdate() {
  if (!Info->caster || !Info->caster->AiController) return;
  // Copied at each update, since the caster may turn to another target meanwhile.
  manager->overwriteTargetCharacter = Info->caster->AiController->TargetCharacter();
}

void MorphCharacterBuff::OnStart() {
  // Zero or less starts no change of body. OnEnd passes over the same values, so that each end
  // belongs to a start.
  if (Info->iParams[0] > 0) Owner()->StartMetamorphosis(Info->iParams[0]);
}
void MorphCharacterBuff::OnStartMetamorphosis() {
  // The flag comes first: ShowStartEffects shows nothing until it is set.
  manager->IsMetamorphosis = true;
  ShowStartEffects();
}
void MorphCharacterBuff::ShowStartEffects() {
  if (manager->IsMetamorphosis) Buff::ShowStartEffects();
}
void MorphCharacterBuff::OnEnd() {
  if (Info->iParams[0] <= 0) return;
  // The other body may still be on its way.
  const Ref<Character> original = Owner()->OriginalCharacter;
  (original ? original : Owner())->EndMetamorphosis();
}

void SniperModeBuff::SetSniperMode(bool on) const {
  Owner()->Animation->SetAnimatorBool(kSniperMode, on, false);
  const IngameManager* battle = Level::IngameManager();
  // The camera follows only if the carrier is this client's own player character; another's buff
  // moves just that one's animation.
  if (battle && battle->PlayerCamera && battle->PlayerCharacter == Owner()) battle->PlayerCamera->SetIsSniperMode(on);
}
// Plays the closing animation only; the mode itself is switched off in OnWithdraw.
void SniperModeBuff::OnEnd() { Owner()->Animation->SetAnimatorTrigger(kSniperEnd, true); }

}  // namespace Tolvane::NewBuff
