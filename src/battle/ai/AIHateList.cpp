/*
 * Keeps what each enemy has earned in threat with the owner, picks the one to attack from it, and
 * builds the sorted target lists that skills can choose from. Threat comes in through GetThreat,
 * which makes a record on first use, and changes a total together with its parts by damage, heal
 * and skill. UpdateAggroTarget compares the totals and passes its choice to SetAggroTarget, which
 * also informs the boss gauge and the network. BuildEnemyList and BuildAllyList filter the
 * battle's characters by team and whether they can be targeted, then sort or narrow them. Without
 * an owner nobody counts as an enemy and the lists are empty.
 */
#include "battle/ai/AIHateList.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"

namespace AI {

// Null for All and for types without a part of their own. GetValueByType then falls back to the
// total, while the changing methods handle All beforehand and ignore the rest.
float* AIThreat::ValueOf(AIThreatType type) {
  switch (type) {
    case AIThreatType::Damage:
      return &ValueByDamage;
    case AIThreatType::Heal:
      return &ValueByHeal;
    case AIThreatType::Skill:
      return &ValueBySkill;
    default:
      return nullptr;
  }
}

float AIThreat::GetValueByType(AIThreatType type) const {
  const float* value = const_cast<AIThreat*>(this)->ValueOf(type);
  return value ? *value : Value;
}

// Total and parts move by the same step, so Value is not the sum of its parts. That is why changes
// to one part reach the total as differences.
void AIThreat::ChangeAll(float by) {
  for (float* value : {&Value, &ValueByDamage, &ValueByHeal, &ValueBySkill}) *value += by;
}

// A value of 100 at ratio 0.5 with 10 additional adds 60: to one part and the total, or to all
// four with All.
void AIThreat::AddThreat(float value, float threatRatio, float additionalThreat, AIThreatType type) {
  const float added = value * threatRatio + additionalThreat;
  if (type == AIThreatType::All) {
    ChangeAll(added);
  } else if (float* typed = ValueOf(type)) {
    *typed += added;
    Value += added;
  }
}

void AIThreat::MultiplyThreat(float ratio, AIThreatType type) {
  if (type == AIThreatType::All) {
    for (float* value : {&Value, &ValueByDamage, &ValueByHeal, &ValueBySkill}) *value *= ratio;
  } else if (float* typed = ValueOf(type)) {
    // Only the growth of the part goes into the total, and it must be worked out before the part
    // changes. With a total of 50, 20 of it damage, a ratio of 1.5 gives 60 and 30.
    Value += *typed * ratio - *typed;
    *typed *= ratio;
  }
}

void AIThreat::ResetThreat(AIThreatType type) {
  // Buff threat outlives a reset: it is part of the starting value, so RestoreAddedBuffThreat can
  // still take it off later.
  const float start = 1 + valueBuff_;
  if (type == AIThreatType::All) {
    Value = ValueByDamage = ValueByHeal = ValueBySkill = start;
  } else if (float* typed = ValueOf(type)) {
    Value += start - *typed;
    *typed = start;
  }
}

void AIThreat::CopyValues(const AIThreat& source, float ratio) {
  Value = source.Value * ratio;
  ValueByDamage = source.ValueByDamage * ratio;
  ValueByHeal = source.ValueByHeal * ratio;
  ValueBySkill = source.ValueBySkill * ratio;
}

void AIThreat::AddBuffThreat(float value) {
  ChangeAll(value);
  valueBuff_ += value;
}

// Takes back the sum of all buffs at once and zeroes it, so a second call changes nothing.
void AIThreat::RestoreAddedBuffThreat() { ChangeAll(-std::exchange(valueBuff_, 0.0f)); }

AIHateList::AIHateList(Ref<Character> owner)
    : owner_(std::move(owner)), random_(SharedRandom().Between<std::uint64_t>(0, 100)) {}

bool AIHateList::IsEnemy(const Character& other) const {
  return owner_ && other.characterTeam != owner_->characterTeam;
}

// Null for nobody or for a character of the owner's team; otherwise never null, as a missing
// record is created here. Use FindThreat to look without creating one.
AIThreat* AIHateList::GetThreat(const Ref<Character>& target) {
  if (!target || !IsEnemy(*target)) return nullptr;
  Record& record = threats_[target.Id()];
  record.target = target;
  return &record.threat;
}

const AIThreat* AIHateList::FindThreat(const Ref<Character>& target) const {
  const auto found = target ? threats_.find(target.Id()) : threats_.end();
  return found == threats_.end() ? nullptr : &found->second.threat;
}

void AIHateList::ClearThreat(AIThreatType threatType) {
  // Records whose character is gone are dropped first, so that the reset touches only those still
  // there.
  std::erase_if(threats_, [](const auto& entry) { return !entry.second.target; });
  for (auto& [id, record] : threats_) record.threat.ResetThreat(threatType);
}

void AIHateList::SetAggroTarget(const Ref<Character>& target) {
  // An unchanged target ends here, so repeated updates do not send the same news to gauge and
  // network again.
  if (target == aggroTarget_) return;
  aggroTarget_ = target;
  const IngameManager* battle = Level::IngameManager();
  const Ref<HpGauges>& gauges = CurrentIngameSetting().HpGuageManager;
  if (!battle || !owner_ || battle->EnemyBossCharacter() != owner_ || !gauges) return;
  gauges->SetCurrentBossAggroTarget(target);
  // A lost target clears the gauge but is not sent. Only the client with authority over the boss
  // sends, with -1 for a target that has no network object.
  if (!target || !owner_->HasAuthority() || !owner_->NetworkSceneObject) return;
  if (const auto network = owner_->NetworkSceneObject->NetworkSceneCharacter()) {
    network->SendAggroTarget(target->NetworkSceneObject ? target->NetworkSceneObject->NetworkSceneId() : -1);
  }
}

// The current target keeps its place unless somebody exceeds it by a margin, which depends on how
// near the challenger is. If the margin were 1.2, a target at 100 would hold until a rival had
// more than 120. Each new pick becomes the one to beat, so the order of the characters can matter.
// With no valid target, the first eligible enemy is taken whatever its threat; with no enemy left,
// the target becomes null.
void AIHateList::UpdateAggroTarget() {
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !owner_) return;
  Ref<Character> worst = aggroTarget_;
  if (worst && (!IsEnemy(*worst) || !worst->IsAbleTargetting())) worst = nullptr;
  float worstValue = worst ? GetThreat(worst)->Value : 0;
  for (const Ref<Character>& other : battle->AllCharacters()) {
    if (!other || other == worst || !IsEnemy(*other) || !other->IsAbleTargetting()) continue;
    const float value = GetThreat(other)->Value;
    const bool isNear = SquaredLength(other->Host()->Position() - owner_->Host()->Position()) < NearSqrDist;
    const float margin = isNear ? NearAggroTargetThreshold : FarAggroTargetThreshold;
    // For a worst value of -10 and a margin of 1.2 the product is -12; the maximum keeps the bar
    // at -10, so a rival at -11 does not win.
    if (worst && value <= std::max(worstValue, worstValue * margin)) continue;  // buffs may take it below 0
    worst = other;
    worstValue = value;
  }
  SetAggroTarget(worst);
}

// At a ratio of 1 the taunter draws level with the former target, which cannot win the place back
// on equal threat. Below 1 nothing is copied, but the target changes all the same.
void AIHateList::OnTaunted(const Ref<Character>& taunter, float threatCopyRatio) {
  AIThreat* threat = GetThreat(taunter);
  const AIThreat* before = GetThreat(aggroTarget_);
  if (threat && before && threatCopyRatio >= 1) threat->CopyValues(AIThreat(*before), threatCopyRatio);
  SetAggroTarget(taunter);
}

AIHateList::Characters AIHateList::Enemies(AIEnemyTargetArea area) const {
  Characters enemies;
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !owner_) return enemies;
  const Ref<AIController>& mind = owner_->AiController;
  for (const Ref<Character>& other : battle->AllCharacters()) {
    if (!other || !IsEnemy(*other) || !other->IsAbleTargetting()) continue;
    // Areas are judged by the owner's AI; without one, only All finds anybody.
    if (area == AIEnemyTargetArea::All || (mind && mind->IsInArea(other, area))) enemies.push_back(other);
  }
  return enemies;
}

// The owner is of its own team, so it can be among its allies.
AIHateList::Characters AIHateList::Allies() const {
  Characters allies;
  const IngameManager* battle = Level::IngameManager();
  if (!battle || !owner_) return allies;
  for (const Ref<Character>& other : battle->AllCharacters()) {
    if (other && !IsEnemy(*other) && other->IsAbleTargetting()) allies.push_back(other);
  }
  return allies;
}

AIHateList::Characters AIHateList::OneOf(const Characters& characters) {
  if (characters.empty()) return {};
  // Relies on Between leaving out its upper bound, since size() is not a valid index.
  return {characters[random_.Between<std::size_t>(0, characters.size())]};
}

namespace {

using Key = float (*)(const Character& character, const Character& owner);

float HealthPoint(const Character& character, const Character&) {
  return static_cast<float>(character.Battle->HealthPoint());
}
float HealthPointRatio(const Character& character, const Character& owner) {
  const int whole = character.Battle->MaxHealthPoint();
  // A character without maximum health counts as 0 and so sorts among the weakest.
  return whole > 0 ? HealthPoint(character, owner) / static_cast<float>(whole) : 0;
}
float DistanceKey(const Character& character, const Character& owner) {
  // Squared distance gives the same order as distance and saves the root.
  return SquaredLength(character.Host()->Position() - owner.Host()->Position());
}
float Activity(const Character& character, const Character&) {
  return character.AiController ? static_cast<float>(character.AiController->EnergyPointsUsed()) : 0;
}

// The least key first. Each is asked once, since sorting compares them often.
template <class KeyOf>
void SortBy(AIHateList::Characters& characters, const KeyOf& keyOf) {
  std::vector<std::pair<float, Ref<Character>>> sorted;
  for (const Ref<Character>& character : characters) sorted.emplace_back(keyOf(*character), character);
  // Stable, so characters with equal keys stay in the order of the battle's list.
  std::ranges::stable_sort(sorted, {}, [](const auto& entry) { return entry.first; });
  std::ranges::transform(sorted, characters.begin(), [](const auto& entry) { return entry.second; });
}

void SortAndTurn(AIHateList::Characters& characters, Key key, const Character& owner, bool inv) {
  // Without a key the order stays as it came, though `inv` still turns it round.
  if (key) SortBy(characters, [&](const Character& character) { return key(character, owner); });
  if (inv) std::ranges::reverse(characters);
}

void KeepClass(AIHateList::Characters& characters, int characterClass) {
  std::erase_if(characters, [characterClass](const Ref<Character>& character) {
    return static_cast<int>(character->characterClass) != characterClass;
  });
}

// The first class rule of either enumeration stands for the first class.
constexpr int kFirstClass = static_cast<int>(CharacterClass::Tanker);

}  // namespace

AIHateList::Characters AIHateList::BuildEnemyList(bool needUpdateAggroTarget, bool inv, AIEnemyTargetSortingRule rule,
                                                  AIEnemyTargetArea area) {
  using Rule = AIEnemyTargetSortingRule;
  if (needUpdateAggroTarget) UpdateAggroTarget();
  if (!owner_) return {};
  // These rules are cast to AIThreatType below, so both enumerations must keep the same numbers
  // for them. `area` has no effect here.
  if (rule >= Rule::Threat && rule <= Rule::ThreatBySkill) {
    Characters enemies = Enemies(AIEnemyTargetArea::All);
    SortBy(enemies, [&](const Character& character) {
      const Ref<Character> enemy = const_cast<Character*>(&character);
      // Keys are negated to put the highest threat first, and minus infinity sets the current
      // target before everyone, even those with more threat. With `inv` it comes last.
      return enemy == aggroTarget_ ? -std::numeric_limits<float>::infinity()
                                   : -GetThreat(enemy)->GetValueByType(static_cast<AIThreatType>(rule));
    });
    if (inv) std::ranges::reverse(enemies);
    return enemies;
  }
  Characters enemies = Enemies(area);
  if (rule == Rule::Random) {
    // Flying enemies are left out of the random choice only; the other rules keep them.
    std::erase_if(enemies, [](const Ref<Character>& enemy) { return enemy->Movement->IsFlying(); });
    return OneOf(enemies);
  }
  if (rule >= Rule::Tanker && rule <= Rule::Supporter) {
    // The offset from Tanker carries over to the class, so the rules must list the classes in the
    // order of CharacterClass. The result is not sorted, and `inv` is ignored.
    KeepClass(enemies, static_cast<int>(rule) - static_cast<int>(Rule::Tanker) + kFirstClass);
    return enemies;
  }
  const Key key = rule == Rule::HealthPoint        ? HealthPoint
                  : rule == Rule::HealthPointRatio ? HealthPointRatio
                  : rule == Rule::Activity         ? Activity
                  : rule == Rule::Distance         ? DistanceKey
                                                   : nullptr;
  // Least first: weakest, nearest or fewest energy points used, unless `inv` turns it round.
  SortAndTurn(enemies, key, *owner_, inv);
  return enemies;
}

AIHateList::Characters AIHateList::BuildAllyList(bool inv, AIAllyTargetSortingRule rule) {
  using Rule = AIAllyTargetSortingRule;
  Characters allies = Allies();
  // Unlike the random choice among enemies, this one takes flying characters too.
  if (rule == Rule::Random) return OneOf(allies);
  if (rule >= Rule::Tanker && rule <= Rule::Supporter) {
    KeepClass(allies, static_cast<int>(rule) - static_cast<int>(Rule::Tanker) + kFirstClass);
    return allies;
  }
  const Key key = rule == Rule::HealthPoint        ? HealthPoint
                  : rule == Rule::HealthPointRatio ? HealthPointRatio
                  : rule == Rule::Distance         ? DistanceKey
                                                   : nullptr;
  if (owner_) SortAndTurn(allies, key, *owner_, inv);
  return allies;
}

}  // namespace AI
