/*
 * Damage and Heal decide: they stop on clients without authority, apply the change through
 * LocalDamage or LocalHeal, and then send the amount together with the health that results. The
 * local operations keep the tallies, inform the AI, change the health and show the numbers.
 * LoseHealth calls Die once health falls below 1. The plain sums count whole amounts, even against
 * the dead, while the Valid ones count only what really changed the health.
 */
#include "base/Numbers.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/ai/AIController.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/character/NetworkSceneObject.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "battle/stats/StatusManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "engine/Math.h"

#include <algorithm>

// Damage and healing, and the numbers that rise over a body.

// ---- Damage

// An immune character loses nothing, but shows that it was hit.
void CharacterBattle::Damage(const Ref<Character>& attacker, float damage, float elementalDamage,
                             const Vector3& hitPosition, bool isCritical, bool useHitMotion, bool) {
  const Character& owner = *Owner();
  if (owner.NewBuffManager->IsDamageImmune() || owner.Is(MotionCount::DamageImmune)) damage = elementalDamage = 0;
  // Written this way round, the test turns away NaN as well as negative amounts. The 0 of an
  // immune character passes, so the flinch and the damage effect still come.
  if (!(damage >= 0)) return;
  // Without a network object this client decides alone. With one, an attacker is needed, because
  // its kind picks the client that decides.
  const Ref<NetworkSceneObject> network = owner.NetworkSceneObject;
  // The attacker's client decides; if that is a monster, the victim's.
  if (network && !(attacker && (attacker->IsMonster() ? owner : *attacker).HasAuthority())) return;
  // Made whole once, before both uses, so that this client and the others apply the same amounts.
  const int whole = ToWhole<int>(damage), elemental = ToWhole<int>(elementalDamage);
  LocalDamage(attacker, whole, elemental, hitPosition, isCritical, useHitMotion);
  const Ref<NetworkSceneCharacter> sender = network && Owner() ? network->NetworkSceneCharacter() : nullptr;
  if (!sender) return;
  // The health is read after LocalDamage, so the others receive what is left and not what there
  // was.
  sender->SendCharacterDamage(attacker, whole, elemental, hitPosition, isCritical, useHitMotion, HealthPoint());
}

void CharacterBattle::LocalDamage(const Ref<Character>& attacker, int damage, int elementalDamage,
                                  const Vector3& hitPosition, bool isCritical, bool useHitMotion) {
  Character& owner = *Owner();
  // A wave monster that isn't ready ignores the hit entirely: no tally, no threat, no effect.
  if (owner.isWaveMonster && !owner.isWaveMonsterInitOk) return;
  // What a character does to itself stays out of the sums. Damage without an attacker counts as
  // taken, but as given by nobody.
  if (attacker != Ref(&owner)) {
    owner.tally.TakenDamageSum += static_cast<float>(damage);
    if (attacker) attacker->tally.GivenDamageSum += static_cast<float>(damage);
  }
  if (attacker && owner.AiController) owner.AiController->NotifyTakenDamage(attacker, static_cast<float>(damage));
  // A hit on a dead body has counted for the sums and the threat by now, but costs no health and
  // shows no number.
  if (IsDeathState) return Part()->ActivateDamageEffect();
  if (!LoseHealth(attacker, damage)) return;
  if (useHitMotion) ShowHitMotion();
  // IsDeathState is asked again because LoseHealth may just have killed the character.
  if (owner.Is(MotionCount::ShieldGuard) && !IsDeathState) {
    const bool isCountered = owner.Is(MotionCount::ShieldCounter);
    Animation()->SetAnimatorTrigger(NameHash(isCountered ? "ShieldCounter" : "ShieldGuardHitOn"), true);
  }
  ShowDamage(attacker, damage, elementalDamage, hitPosition, isCritical);
  ++owner.HitCount;
  Part()->ActivateDamageEffect();
}

// False where the character is spared: the tutorial kills no player.
bool CharacterBattle::LoseHealth(const Ref<Character>& attacker, int damage) {
  Character& owner = *Owner();
  if (IsPlayersOwn() && CurrentIngameSetting().IngameBattleType == IngameBattleType::Tutorial) {
    // With a maximum of 100 and 50 health left, a blow of 19 leaves 31 and is taken. One of 20
    // would leave 30 and is refused whole, not cut down. The lower bound of 1 avoids a division by
    // zero.
    const auto left = static_cast<float>(HealthPoint() - damage);
    if (left / static_cast<float>(std::max(1, MaxHealthPoint())) <= 0.3f) return false;
  }
  // A blow of 50 against 30 health loses 30: the Valid sums grow by 30, the plain ones in
  // LocalDamage by 50.
  const int lost = std::min(damage, HealthPoint());
  SetHealthPoint(HealthPoint() - lost);
  const bool isByOther = attacker != Ref(&owner);
  if (isByOther) {
    owner.tally.ValidTakenDamageSum += static_cast<float>(lost);
    if (attacker) attacker->tally.ValidGivenDamageSum += static_cast<float>(lost);
  }
  if (HealthPoint() >= 1) return true;
  // Counted before Die, which may find that the battle is over, so the tallies are complete by
  // then.
  if (isByOther) {
    ++owner.tally.KoedCount;
    if (attacker) ++attacker->tally.KoCount;
  }
  Die();
  // The killing blow returns true as well, so LocalDamage still shows its number and effect.
  return true;
}

void CharacterBattle::ShowHitMotion() {
  const Character& owner = *Owner();
  const bool isCalm = !owner.Is(MotionCount::KnockBack) && !owner.Is(MotionCount::Groggy) && !IsMoribundState;
  if (HealthPoint() < 1 || IsDeathState || !isCalm || isHitMotionImmune || hasNoHitMotion) return;
  // Taken only once the flinch is certain, and cleared by the same step: it serves a single time,
  // and a suppressed flinch leaves it for the next. A hash of 0 means that none was set.
  const TriggerData other = std::exchange(AlternativeHitMotion, {});
  Animation()->SetAnimatorTrigger(other.hash != 0 ? other.hash : NameHash("Hit"), true);
}

// ---- Healing

void CharacterBattle::Heal(const Ref<Character>& healer, int heal, bool isCritical) {
  const Character& owner = *Owner();
  if (owner.NewBuffManager->IsBlockHeal()) return;
  const Ref<NetworkSceneObject> network = owner.NetworkSceneObject;
  // Unlike in Damage, the healer's client decides even when the healer is a monster.
  if (network && !(healer && healer->HasAuthority())) return;
  LocalHeal(healer, heal);
  if (const Ref<NetworkSceneCharacter> sender = network ? network->NetworkSceneCharacter() : nullptr) {
    sender->SendCharacterHeal(healer, heal, isCritical, HealthPoint());
  }
}

void CharacterBattle::LocalHeal(const Ref<Character>& healer, int heal) {
  Character& owner = *Owner();
  owner.tally.TakenHealSum += static_cast<float>(heal);
  if (healer) healer->tally.GivenHealSum += static_cast<float>(heal);
  // Healing doesn't bring back the dead; only the plain sums have noted it.
  if (IsDeathState) return;
  const int before = HealthPoint();
  // Added in 64 bits, so that a huge heal can't overflow before it is capped. At 80 of 100 health,
  // a heal of 50 ends at 100 and gains 20.
  SetHealthPoint(static_cast<int>(std::min<std::int64_t>(std::int64_t{before} + heal, MaxHealthPoint())));
  const auto gained = static_cast<float>(HealthPoint() - before);
  owner.tally.ValidTakenHealSum += gained;
  if (healer) healer->tally.ValidGivenHealSum += gained;
  // Threat and the number shown go by the whole heal, 50 in that example, not by the 20 gained.
  if (healer && healer->AiController) {
    healer->AiController->ShareMyThreatToEnemyOfTarget(&owner, static_cast<float>(heal), 1, 0, AI::AIThreatType::Heal);
  }
  ShowHeal(healer, heal);
}

// ---- Their numbers

namespace {

// Who is the player in what happens between two characters, and whether the player gets to see its number.
struct View {
  // Stays empty when the number isn't to be seen, and Show then does nothing.
  Ref<TextEffects> texts;
  bool isByPlayer = false, isToPlayer = false;

  View(const Ref<Character>& from, const Ref<Character>& to) {
    const IngameManager* battle = Global::IsInGame() ? Level::IngameManager() : nullptr;
    const Ref<Character> player = battle ? battle->PlayerCharacter : nullptr;
    if (!player) return;
    isByPlayer = from == player;
    isToPlayer = to == player;
    const bool isByFriend = from && from->characterTeam == player->characterTeam;
    // Hidden are numbers between others when the giver isn't on the player's team, such as an
    // enemy's blow on a friend, unless the setting asks for all details.
    const bool isShown =
        isByPlayer || isToPlayer || isByFriend || Global::LogManager()->Setting()->showDetailBattleInfo;
    if (isShown) texts = CurrentIngameSetting().TextEffectManager;
  }

  void Show(TextEffectType type, std::string_view sign, int amount, const Vector3& position) const {
    // Amounts below 1 are dropped, so a hit on an immune character brings up no number.
    if (!texts || amount < 1) return;
    texts->AddTextEffect(type, std::string(sign) + Numbers::Format(std::int64_t{amount}, "n0"), position, isByPlayer,
                         isToPlayer);
  }
};

}  // namespace

void CharacterBattle::ShowDamage(const Ref<Character>& attacker, int damage, int elementalDamage,
                                 const Vector3& position, bool isCritical) const {
  if (attacker == Ref(Owner())) return;
  const View view(attacker, Owner());
  const std::string_view sign = view.isToPlayer ? "-" : "";
  // Capped so that the rest can't become negative. Of 100 damage with 30 elemental, 70 and 30 rise
  // separately; with 120 elemental, only a single 100 does. A critical hit changes the look of the
  // first part alone.
  const int elemental = std::min(elementalDamage, damage);
  view.Show(isCritical ? TextEffectType::CriticalDamage : TextEffectType::General, sign, damage - elemental, position);
  view.Show(TextEffectType::Attribute, sign, elemental, position);
}

void CharacterBattle::ShowHeal(const Ref<Character>& healer, int heal) const {
  // A heal has no point of impact, so its number rises from the middle of the body. Healing
  // oneself is shown, unlike damage to oneself.
  View(healer, Owner()).Show(TextEffectType::Heal, "+", heal, CenterTransform()->Position());
}
