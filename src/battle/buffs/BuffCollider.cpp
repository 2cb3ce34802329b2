/*
 * Gives a skill's buffs to characters who enter a trigger zone and takes them back when they leave
 * or the zone goes. Contacts lead through a body collider to its character. Each client notes who
 * is inside, but only the one with authority over the caster changes buffs and tells the other
 * players. OwnerCharacter and CurrentSkill have to be set before the zone can give anything.
 */
#include "battle/buffs/BuffCollider.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/hits/BodyCollider.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/physics/Layers.h"

#include <algorithm>

namespace Tolvane::NewBuff {
namespace {

// Sides are judged from the skill's owner, not from the zone's OwnerCharacter.
bool IsAlly(const Skill& skill, const Character& target) { return target.characterTeam == skill.Owner->characterTeam; }
const BuffInfos& BuffsFor(const Skill& skill, const Character& target) {
  return IsAlly(skill, target) ? skill.Info->buffInfosForAlly : skill.Info->buffInfosForEnemy;
}

// The zone's caster speaks to the other players, if there are any.
NetworkSceneCharacter* NetworkOf(const Ref<Character>& caster) {
  const bool isReplicated = caster && caster->NetworkSceneObject && caster->HasAuthority();
  return isReplicated ? caster->NetworkSceneObject->NetworkSceneCharacter().Get() : nullptr;
}
// Its address between players.
int IndexOf(const Ref<Character>& caster, const std::shared_ptr<Skill>& skill) {
  const auto& skills = caster->Battle->Skills;
  const auto found = std::ranges::find(skills, skill);
  // -1 when the caster no longer has the skill in its list.
  return found == skills.end() ? -1 : static_cast<int>(found - skills.begin());
}

}  // namespace

ComponentParts BuffCollider::Parts() {
  static constexpr Member fields[] = MEMBERS(BuffCollider, useDebugLog);
  return {.fields = fields};
}

void BuffCollider::OnStarted() {
  Host()->SetLayer(LayerNumber("Buff"));
  // A pooled zone gives up its buffs through this callback, whichever way it is recycled; one
  // without a pool does so in Destroy.
  if (const auto pooled = Host()->Get<RecycleObject>())
    pooled->OnDestroyCallback.Add({this, &BuffCollider::RemoveAllBuffs});
}

bool BuffCollider::IsOurs() const { return OwnerCharacter && OwnerCharacter->HasAuthority(); }

void BuffCollider::AddBuff(const Ref<Character>& target) {
  const std::shared_ptr<Skill> skill = CurrentSkill.lock();
  if (!skill || !target || std::ranges::count(buffingCharacters_, target) > 0) return;
  // Noted before the check for authority, so the list is also kept on clients that don't give the
  // buffs.
  buffingCharacters_.push_back(target);
  if (!IsOurs()) return;
  for (const auto& buff : BuffsFor(*skill, *target)) {
    // The infos belong to the skill and are shared by its targets, so skill and caster are filled
    // in before each is handed over. TakeBuffs later passes the same infos to remove them.
    buff->Skill = skill;
    buff->caster = OwnerCharacter;
    target->NewBuffManager->AddBuff(buff);
  }
  const auto& group = skill->Info->BuffGroupInfo;
  NetworkSceneCharacter* const network = NetworkOf(OwnerCharacter);
  if (!network || !target->NetworkSceneObject || !group) return;
  network->SendApplySkillEffect(IndexOf(OwnerCharacter, skill), target->NetworkSceneObject->NetworkSceneId(),
                                IsAlly(*skill, *target) ? group->AllyBuffList : group->EnemyBuffList);
}

void BuffCollider::RemoveBuff(const Ref<Character>& target) {
  // Only a character who was still listed loses buffs. If two of its bodies are inside, the first
  // exit takes the buffs and the second finds nothing to erase.
  if (target && std::erase(buffingCharacters_, target) > 0) TakeBuffs({target});
}
// The list is emptied before the buffs are taken, so a repeated call has no targets left.
void BuffCollider::RemoveAllBuffs() { TakeBuffs(std::exchange(buffingCharacters_, {})); }

void BuffCollider::TakeBuffs(const std::vector<Ref<Character>>& targets) {
  const std::shared_ptr<Skill> skill = CurrentSkill.lock();
  if (!skill || !IsOurs()) return;
  std::vector<int> allies, enemies;
  for (const Ref<Character>& target : targets) {
    if (!target) continue;
    for (const auto& buff : BuffsFor(*skill, *target)) target->NewBuffManager->RemoveBuff(buff);
    // Ids are gathered by side, so that one message covers all the targets.
    if (target->NetworkSceneObject) {
      (IsAlly(*skill, *target) ? allies : enemies).push_back(target->NetworkSceneObject->NetworkSceneId());
    }
  }
  NetworkSceneCharacter* const network = NetworkOf(OwnerCharacter);
  if (network && !Global::DestroyRecycleObjectImmediately) {
    network->SendRemoveSkillBuffs(IndexOf(OwnerCharacter, skill), allies, enemies);
  }
}

void BuffCollider::Destroy() {
  // Recycling runs the callback from OnStarted, so the buffs need no removal here.
  if (const auto pooled = Host()->Get<RecycleObject>()) return pooled->Destroy();
  RemoveAllBuffs();
  ::Destroy(Host());
}

void BuffCollider::Log(const char* hook, const Collider& other) const {
  if (!useDebugLog) return;
  Global::LogManager()->AddLog(LOG_TYPE::CHARACTER,
                               fmt::format("BuffCollider[ {} ].{}( {} )", Host()->Name(), hook, other.Host()->Name()));
}

void BuffCollider::OnTriggerEnter(const Ref<Collider>& other) {
  // Without a living skill there are no lists of buffs to choose from, so the contact is dropped
  // before it is logged.
  if (CurrentSkill.expired() || !other) return;
  Log("OnTriggerEnter", *other);
  if (const auto body = other->Host()->Get<BodyCollider>()) AddBuff(body->OwnerCharacter);
}
void BuffCollider::OnTriggerExit(const Ref<Collider>& other) {
  if (CurrentSkill.expired() || !other) return;
  Log("OnTriggerExit", *other);
  if (const auto body = other->Host()->Get<BodyCollider>()) RemoveBuff(body->OwnerCharacter);
}

}  // namespace Tolvane::NewBuff
