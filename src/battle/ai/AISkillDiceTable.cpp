/*
 * Rolls weighted dice for an AI's next skill or attack and for its target. SelectSkill lines up
 * weights for the available attacks and skills, draws one and keeps it in SkillDiceItem, from
 * which the Chosen methods read. SelectTarget draws from a sorted list for monsters; for other
 * classes the player's input, camera and crosshair decide. With useSkillWeights a skill or attack
 * has to be selected before the target.
 */
#include "battle/ai/AISkillDiceTable.h"

#include "battle/actions/Attack.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/Character.h"
#include "battle/control/PlayerController.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"

#include <numeric>

namespace AI {

// Skills and targets have a generator each, so draws for one don't shift the sequence of the
// other.
AISkillDiceTable::AISkillDiceTable(Ref<Character> owner)
    : owner_(std::move(owner)),
      skillRandom_(SharedRandom().Between<std::uint64_t>(10, 100)),
      targetRandom_(SharedRandom().Between<std::uint64_t>(10, 100)) {}

std::string AISkillDiceTable::ChosenTrigger() const {
  if (!SkillDiceItem) return "None";
  // Relies on an item holding either a skill or an attack, as SelectSkill fills it.
  return SkillDiceItem->PhaseSkill ? SkillDiceItem->PhaseSkill->skillTriggerName
                                   : SkillDiceItem->PhaseAttack->attackTriggerName;
}
std::shared_ptr<SkillInfo> AISkillDiceTable::ChosenSkill() const {
  const PhaseSkill* skill = SkillDiceItem ? SkillDiceItem->PhaseSkill : nullptr;
  return skill && skill->Skill ? skill->Skill->Info : nullptr;
}
std::shared_ptr<AttackInfo> AISkillDiceTable::ChosenAttack() const {
  const PhaseAttack* attack = SkillDiceItem ? SkillDiceItem->PhaseAttack : nullptr;
  return attack && attack->Attack ? attack->Attack->Info : nullptr;
}

// The place that a draw of thousandths hits, each as likely as its weight says; none without any weight.
static std::optional<std::size_t> Roll(const std::vector<float>& weights, Random& random) {
  const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
  // The bounds keep the conversion within 32 bits and above zero.
  const auto count = static_cast<std::uint32_t>(Clamp(sum * 1000, 0, 4e9f));
  // With weights 70, 15, 10 and 5, a draw of 80 passes the first, leaves 10, and hits the second.
  float left = static_cast<float>(random.Between<std::uint32_t>(0, count)) * 0.001f;
  std::optional<std::size_t> last;
  for (std::size_t i = 0; i < weights.size(); ++i) {
    if (weights[i] <= 0) continue;
    // Remembered in case the draw or its rounding runs past the end: then the last place with a
    // weight wins, and a place without one is never hit.
    last = i;
    if (left < weights[i]) break;
    left -= weights[i];
  }
  return last;
}

template <class Item>
static float InverseSum(const std::vector<Item*>& items) {
  float sum = 0;
  for (const Item* item : items) sum += item->choiceWeight;
  // An empty list or one without weight gives 1, so nothing is divided by zero.
  return sum != 0 ? 1 / sum : 1;
}

// Attacks share the weight of their type among them. The skills' own weights count as parts of all skills, whatever
// their type.
void AISkillDiceTable::SelectSkill(AISkillTypeBitFlag validSkillTypeBitFlags,
                                   const std::vector<float>& skillTypeWeights) {
  const Ref<AIController> mind = owner_ ? owner_->AiController : nullptr;
  // The size is checked because the types index into these weights below. Up to the reset further
  // down, returning leaves the previous choice as it was.
  if (!mind || skillTypeWeights.size() < kUseSkillTypes) return;
  const auto skills = mind->GetAvailablePhaseSkills(validSkillTypeBitFlags);
  const bool mayAttack = validSkillTypeBitFlags & BitOf(AIUseSkillType::NormalAttack);
  const auto attacks = mayAttack ? mind->GetAvailablePhaseAttacks() : std::vector<PhaseAttack*>();
  if (skills.empty() && attacks.empty()) return;

  std::vector<float> weights;
  const float ofAttacks = InverseSum(attacks), ofSkills = InverseSum(skills);
  for (const PhaseAttack* attack : attacks) {
    // A repeated attack gets no chance, yet its weight still counts in ofAttacks. Of two equal
    // attacks the other keeps its 0.5 instead of rising to 1, so skills become likelier after an
    // attack.
    const bool isRepeated = attacks.size() > 1 && attack->attackTriggerName == PrevTrigger;
    const float ofType = skillTypeWeights[static_cast<std::size_t>(AIUseSkillType::NormalAttack)];
    weights.push_back(isRepeated ? 0 : ofType * attack->choiceWeight * ofAttacks);
  }
  for (const PhaseSkill* skill : skills) {
    const bool isRepeated = skills.size() > 1 && skill->skillTriggerName == PrevTrigger;
    const AIUseSkillType type = skill->SkillAttributeType();
    const float ofType = skillTypeWeights[static_cast<std::size_t>(type)];
    // A skill of the normal attack type is scaled like an attack, by ofAttacks, which is 1 when
    // there are no attacks.
    weights.push_back(
        isRepeated ? 0 : ofType * skill->choiceWeight * (type == AIUseSkillType::NormalAttack ? ofAttacks : ofSkills));
  }
  // Cleared before the roll, so that a roll without any weight leaves nothing chosen.
  SkillDiceItem.reset();
  SkillTargetType = AISkillTargetType::Enemy;
  const auto chosen = Roll(weights, skillRandom_);
  if (!chosen) return;
  AI::SkillDiceItem item{.phase = mind->CurrentBattlePhase};
  // The weights list attacks first and skills after them: with 3 attacks, place 4 is skill 1.
  if (*chosen < attacks.size()) {
    item.PhaseAttack = attacks[*chosen];
  } else {
    item.PhaseSkill = skills[*chosen - attacks.size()];
    if (!item.PhaseSkill->Skill->Info->buffInfosForAlly.empty()) SkillTargetType = AISkillTargetType::Ally;
  }
  SkillDiceItem = item;
}

Ref<Character> AISkillDiceTable::SelectTarget(const Characters& targets, const std::vector<float>& targetWeights,
                                              bool useSkillWeights) {
  if (!owner_) return nullptr;
  // Only monsters roll; for the others the weights and useSkillWeights have no effect.
  if (owner_->characterClass != CharacterClass::Monster) {
    return SelectTargetByPlayer(owner_->TargetCharacter(), targets);
  }
  if (useSkillWeights && !SkillDiceItem) return nullptr;
  // A weight belongs to a place in the sorted list. With four weights a fifth target has no
  // chance, and two targets under 70 and 15 share 85 between them.
  const std::size_t count = std::min(targets.size(), targetWeights.size());
  const auto chosen =
      Roll({targetWeights.begin(), targetWeights.begin() + static_cast<std::ptrdiff_t>(count)}, targetRandom_);
  const Ref<Character> target = chosen ? targets[*chosen] : nullptr;
  // Written even when nobody was hit, so an old target doesn't outlast the roll.
  if (useSkillWeights) SkillTarget = target;
  return target;
}

static Ref<Character> NearestTo(const Vector3& place, const AISkillDiceTable::Characters& characters) {
  const auto distance = [&place](const Ref<Character>& one) { return SquaredLength(one->Host()->Position() - place); };
  const auto nearest = std::ranges::min_element(characters, {}, distance);
  return nearest == characters.end() ? nullptr : *nearest;
}

// Players and their companions keep their target, until the player walks: then whoever is in view and near counts.
Ref<Character> AISkillDiceTable::SelectTargetByPlayer(const Ref<Character>& currentTarget,
                                                      const Characters& targets) const {
  const IngameManager* battle = Level::IngameManager();
  const Ref<PlayerController> player = battle ? battle->PlayerController : nullptr;
  const bool isLiving = currentTarget && !currentTarget->IsDead();
  // Standing still keeps a living target on the ground; while the range attack button is held,
  // whoever is under the crosshair goes before it.
  if (isLiving && !currentTarget->Movement->IsFlying() && player && !player->IsPressingMovingInput()) {
    const Ref<Character> aimedAt = player->IsPressingRangeAttackButton() ? GetTargetByCrossHair() : nullptr;
    return aimedAt ? aimedAt : currentTarget;
  }
  if (const Ref<PlayerCamera> camera = battle ? battle->PlayerCamera : nullptr) {
    const Vector3 forward = camera->Host()->Forward();
    const bool isWalking = player && player->IsPressingMovingInput();
    // Angles and distances start from the player while walking, otherwise from the camera; the
    // direction is the camera's in both cases.
    const Vector3 place = (isWalking ? player->Host() : camera->Host())->Position();
    Characters inView = targets;
    std::erase_if(inView, [&](const Ref<Character>& one) {
      // The field of view serves as the angle to either side: at 60, somebody 50 degrees off the
      // camera's forward stays in.
      return Angle(forward, one->Host()->Position() - place) >= camera->fieldOfView;
    });
    if (const auto nearest = NearestTo(place, inView)) return nearest;
  }
  // Nobody in view: a living target goes first, then whoever is nearest to the owner, and at last
  // the current one, even if it is dead or null.
  if (isLiving) return currentTarget;
  const auto nearest = NearestTo(owner_->Host()->Position(), targets);
  return nearest ? nearest : currentTarget;
}

Ref<Character> AISkillDiceTable::GetTargetByCrossHair() {
  const Ref<Crosshair>& crosshair = CurrentIngameSetting().Crosshair;
  const Ref<BodyCollider> body = crosshair ? crosshair->LockonBodyCollider() : nullptr;
  // Null without a crosshair or a body locked on, on which the caller falls back to the current
  // target.
  return body ? body->OwnerCharacter : nullptr;
}

}  // namespace AI
