/*
 * Carries out two kinds of skill as coroutines of their own. For a chain, Candidates gathers who
 * can be met, FirstLinks picks where the forks begin, and each fork runs through RunChain, which
 * draws the effect, strikes, gives buffs and asks NextLink where to go. A blink waits for its
 * delay and then puts the user near his target or behind it. Since both outlive the call and wait
 * in between, they look again after each wait whether the characters are still there.
 */
#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/actions/Skill.h"
#include "battle/ai/AIController.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/hits/AttackCollider.h"
#include "battle/hits/BodyCollider.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/movement/Flat.h"
#include "core/Global.h"
#include "core/RecycleObject.h"
#include "core/ResourceManager.h"
#include "core/util/Utility.h"

#include <algorithm>
#include <cmath>

// Skills that jump from one target to the next, and those that bring their user to his target at once. Both go on on
// the root object, whatever becomes of the user's own tasks.

// ---- Chains

namespace {

// Where a chain strikes: a character, or one body of it.
struct Link {
  Ref<Character> character;
  Ref<BodyCollider> body{};
  // Remembers that the link was made for a body. When that body is gone its reference is empty,
  // and without this flag the link would pass for one to the whole character.
  bool isBody = false;

  bool Exists() const { return character && character->Battle && (body || !isBody); }
  Ref<SceneObject> Place() const { return body ? body->Host() : character->Host(); }
  Vector3 Middle() const {
    return body && body->Collider() ? body->Collider()->WorldBounds().Center()
                                    : character->Battle->CenterTransform()->Position();
  }
  float Radius() const { return isBody ? body->BoundRadius() * character->ScaleFactor() : character->Boundary(); }
  // Two bodies of one character are different links, so a chain can go from one to the other.
  friend bool operator==(const Link& a, const Link& b) { return a.character == b.character && a.body == b.body; }
};
using Links = std::vector<Link>;

// All whom a chain of this side can meet.
Links Candidates(const Character& owner, bool areAllies, bool withBodies) {
  Links links;
  for (const Ref<Character>& other : Level::IngameManager()->AllCharacters()) {
    // For allies the user himself is not left out, so he can be a link of his own chain.
    if (!other || other->Battle->IsDeathState || (other->characterTeam == owner.characterTeam) != areAllies) continue;
    if (other->isWaveMonster && !other->isWaveMonsterInitOk) continue;
    if (!withBodies) {
      links.push_back({other});
      continue;
    }
    // One link for each body that can be targeted; a character with none of them cannot be met by
    // such a chain.
    for (const Ref<BodyCollider>& body : other->Battle->TargetEnableBodyColliders()) {
      links.push_back({other, body, true});
    }
  }
  return links;
}

// From surface to surface, the height aside.
float Reach(const Character& owner, const Link& link) {
  const float distance = Length(Flat(link.Middle() - owner.Battle->CenterTransform()->Position()));
  const float radii = owner.Boundary() + link.Radius();
  // With radii of 1 for the user and 2 for the link, a distance of 10 gives 7. When the two
  // overlap, the far side of the link counts instead: a distance of 2 gives 2 - (3 - 4) = 3.
  return distance - (distance < radii ? radii - 2 * link.Radius() : radii);
}

// Those with whom a chain of this skill begins, the nearest first.
Links FirstLinks(const Character& owner, const SkillInfo& info, const Links& candidates, bool isAhead) {
  std::vector<std::pair<float, Link>> found;
  // A threshold of 30 lets through whoever is up to 75 away from attackDirAngle, to either side.
  const float halfWidth = owner.Movement->RotationThresholdAngle + 45;
  for (const Link& link : candidates) {
    const float reach = Reach(owner, link);
    if (reach < info.validMinDistance || reach > info.validMaxDistance) continue;
    const Vector3 way = Flat(link.Middle() - owner.Battle->CenterTransform()->Position());
    if (isAhead && std::abs(Angle(owner.Host()->Forward(), way) - info.attackDirAngle) > halfWidth) continue;
    found.emplace_back(reach, link);
  }
  // A stable sort keeps those with equal reach in the order of the candidates, so the choice of
  // forks does not waver between them.
  std::ranges::stable_sort(found, {}, [](const auto& one) { return one.first; });
  Links links;
  for (const auto& [reach, link] : found) {
    // Each link kept here starts a chain of its own; a fork count of 0 starts none.
    if (std::ssize(links) < info.chainForkCount) links.push_back(link);
  }
  return links;
}

// The nearest other one in reach; a chain that finds nobody strikes the same once more.
Link NextLink(const SkillInfo& info, const Links& links, const Link& last) {
  Link next = last;
  float nearest = info.chainLinkMaxDistance;
  for (const Link& link : links) {
    if (!link.Exists() || link == last) continue;
    // A chain that stays on one target moves between the bodies of that character, so links to
    // whole characters are of no use to it.
    if (info.useSameTarget && (!link.isBody || link.character != last.character)) continue;
    // Measured between the places themselves, with neither the height nor the radii taken off,
    // unlike Reach.
    const float distance = Distance(link.Place()->Position(), last.Place()->Position());
    // With a limit of 5, a character at exactly 5 is taken while a body at 5 is not. Once somebody
    // has been found, a later link must be strictly nearer to replace him.
    const bool isFirst = next == last && !link.isBody;  // the limit counts as near enough for characters
    if (isFirst ? distance > nearest : distance >= nearest) continue;
    nearest = distance;
    next = link;
  }
  return next;
}

// Takes its arguments by value, because the caller has long returned when the loading is done.
Task ShowChainEffect(Ref<Character> owner, EffectInfo info, Ref<SceneObject> anchor, Ref<SceneObject> targetAnchor,
                     float lifeTime) {
  const Ref<SceneObject> loaded = co_await Load<SceneObject>(info.effectResourcePath, owner);
  // The owner may have gone during the loading; then nothing is created.
  const Ref<SceneObject> effect =
      loaded && owner ? owner->CreateEffectObject(loaded, info, anchor, targetAnchor) : nullptr;
  const Ref<RecycleObject> pooled = effect ? effect->Get<RecycleObject>() : nullptr;
  if (pooled) pooled->OneTimeLifeTime = lifeTime;
}

// Draws the way from one link to the next. The place where it ends, or none without an effect.
Ref<SceneObject> CreateChainEffect(const Skill& skill, const Link& source, const Link& target, bool isStart) {
  const SkillInfo& definition = *skill.Info;
  if (!source.Exists()) return nullptr;
  const EffectInfo& info = isStart                         ? definition.chainStartEffectInfo
                           : source.character->IsMonster() ? definition.chainMonsterEffectInfo
                                                           : definition.chainCharacterEffectInfo;
  if (info.effectResourcePath.empty()) return nullptr;
  // An effect based on the target runs the other way round, from the target back to the source.
  const Link &from = info.isTargetBased ? target : source, &to = info.isTargetBased ? source : target;
  Ref<SceneObject> anchor = from.body ? from.body->Host() : from.character->GetEffectAnchor(info, false);
  const Ref<SceneObject> targetAnchor = to.body ? to.body->Host() : to.character->GetEffectAnchor(info, true);
  // Only the first stretch starts at the weapon, and then in place of the anchor chosen above.
  const Ref<AttackCollider> weapon = isStart && skill.Attack ? skill.Attack->GetAttackCollider() : nullptr;
  if (weapon) anchor = weapon->Host();
  Global::StartCoroutine(ShowChainEffect(skill.Owner, info, anchor, targetAnchor, definition.chainEffectLifeTime));
  return targetAnchor;
}

void Strike(const std::shared_ptr<Skill>& skill, const Link& link, const Ref<SceneObject>& place) {
  const Ref<AttackCollider> collider = skill->Attack ? skill->Attack->GetAttackCollider() : nullptr;
  // Allies are never hurt by a chain; they get the buffs that RunChain gives.
  if (!collider || link.character->characterTeam == skill->Owner->characterTeam) return;
  const auto bodies = link.character->Battle->TargetEnableBodyColliders();
  // A link to a whole character needs a body to take the damage, so the first one that can be
  // targeted stands for it.
  const Ref<BodyCollider> body = link.isBody ? link.body : bodies.empty() ? nullptr : bodies.front();
  if (!body) return;
  const HitInfo hit{(place ? place : link.Place())->Position(), link.Place()->Up()};
  // The collider is handed to ProcessDamage next, so it must carry this attack by then and not an
  // earlier one.
  collider->SetCurrentAttack(skill->Attack);
  body->ProcessDamage(*collider, &hit, skill, false, 0);
}

// Holds the skill and the links itself, so neither can vanish under it between two strikes. With a
// count of 3 and a delay of 0.2 it strikes at 0, 0.2 and 0.4.
Task RunChain(std::shared_ptr<Skill> skill, Links links, Link target) {
  const std::shared_ptr<SkillInfo> info = skill->Info;
  Link source{skill->Owner};
  for (int i = 0; i < info->chainLinkMaxCount; ++i) {
    if (i > 0) co_await Seconds(info->chainLinkDelayTime);
    if (!target.Exists() || !skill->Owner || !Level::IngameManager()) co_return;
    Strike(skill, target, CreateChainEffect(*skill, source, target, i == 0));
    // Its user's client alone gives the buffs, and tells the others.
    if (target.Exists() && skill->Owner && skill->Owner->HasAuthority())
      skill->ApplySkillEffect(target.character, true);
    // The strike or the buff may have removed the target, and NextLink needs its place to measure
    // from.
    if (!target.Exists()) co_return;
    // NextLink is worked out before the exchange, so it still starts from the link just struck,
    // which then becomes the source.
    source = std::exchange(target, NextLink(*info, links, target));
  }
}

}  // namespace

void Skill::ApplyChainSkillEffects() {
  if (!Global::IsInGame() || !Level::IngameManager()) return;
  const auto begin = [this](bool areAllies, bool withBodies) {
    const Links links = Candidates(*Owner, areAllies, withBodies);
    for (const Link& first : FirstLinks(*Owner, *Info, links, !areAllies)) {
      Global::StartCoroutine(RunChain(shared_from_this(), links, first));
    }
  };
  // Allies are met as whole characters and in any direction. A skill with buffs for both sides
  // starts chains for both, each with its own candidates.
  if (!Info->buffInfosForAlly.empty()) begin(true, false);
  if (Attack || !Info->buffInfosForEnemy.empty()) begin(false, Info->useBodyColliderChain);
}

// ---- To the target at once

namespace {

void BlinkBehind(Character& owner, const Character& target) {
  const SceneObject& other = *target.Host();
  // A target with a scale of 2 and a radius of 0.5 is approached to 2 * 1.5 * 0.5 = 1.5 behind its
  // middle.
  const float distance = target.ScaleFactor() * 1.5f * target.Movement->Radius();
  SceneObject& host = *owner.Host();
  host.SetPosition(other.Position() - other.Forward() * distance);
  // Taken after the move, so it points from the new place at the target's back, which both the
  // turn and the dash need.
  const Vector3 way = other.Position() - host.Position();
  host.SetRotation(LookRotation(way, host.Rotation()));
  owner.Movement->Dash(way, 10, 0.5f);
}

// As near as the skill works best.
void BlinkTowards(Character& owner, const SkillInfo& info) {
  // Comes before the target, its direction and its distance are read below.
  if (owner.AiController) owner.AiController->UpdateTargetInfo(nullptr, false);
  const CharacterBattle& battle = *owner.Battle;
  if (!owner.TargetCharacter()) return;
  SceneObject& host = *owner.Host();
  // A range from 1 to 6 at scale 1 gives 1 + 0.6 * 5 = 4. From 10 away the user goes 6 forward,
  // from 3 away he goes 1 back.
  const float distance = owner.ScaleFactor() * Lerp(info.validMinDistance, info.validMaxDistance, 0.6f);
  host.SetRotation(LookRotation(battle.TargetDirection, host.Rotation()));
  host.SetPosition(host.Position() + battle.TargetDirection * (battle.TargetDistance - distance));
}

Task RunBlink(std::shared_ptr<Skill> skill) {
  co_await Seconds(skill->Info->blinkDelayTime);
  const Ref<Character> owner = skill->Owner;
  // The user may have gone and the battle may have ended during the delay.
  if (!owner || !Global::IsInGame()) co_return;
  owner->Part->SetMotionBlur("0.8");
  if (skill->Info->blinkType == BlinkType::BlinkToTarget) {
    BlinkTowards(*owner, *skill->Info);
  } else if (const Ref<Character> target = owner->TargetCharacter()) {
    BlinkBehind(*owner, *target);
  }
  if (owner->Battle->reviveEffect) Utility::ResetActiveSelfDelay(owner->Battle->reviveEffect);
}

}  // namespace

void Skill::Blink() {
  if (Global::IsInGame()) Global::StartCoroutine(RunBlink(shared_from_this()));
}
