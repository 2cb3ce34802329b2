/*
 * Keeps a character's buffs in places and works out from them what its numbers and immunities are.
 * AddBuff asks whether a buff is allowed, then merges it into a running one or leaves it to
 * LocalAddBuff, which makes and starts it. Removal only marks a buff and queues it; Update ends
 * the queued ones before it advances the rest. Buffs may call back into the manager meanwhile, so
 * the walks that call them go by index and hold their own pointer to the buff.
 */
#include "battle/buffs/BuffManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffKinds.h"
#include "battle/character/Character.h"
#include "core/Global.h"

#include <algorithm>

namespace Tolvane::NewBuff {

BuffManager::BuffManager() = default;
BuffManager::~BuffManager() = default;

// Over the buffs that are there now: whatever is called may add others and remove any.
template <class Call>
void BuffManager::ForEach(Call call) {
  // A buff added during the walk has a higher number and is passed over, even if it takes a free
  // place further on. The index and the copied pointer stay usable when the call makes the vector
  // grow or clears it.
  const std::uint64_t last = lastNumber_;
  for (std::size_t place = 0; place < places_.size(); ++place) {
    const std::shared_ptr<Buff> buff = places_[place];
    if (buff && buff->number_ <= last && !buff->isDeleted) call(*buff);
  }
}

Result BuffManager::CanAddBuff(const BuffInfo& buffInfo) const {
  // This has an answer of its own because AddBuff has to tell it from other refusals, to count a
  // use of the buffs that gave the immunity.
  if (buffInfo.isDebuff && IsDebuffImmune()) return Result::Block_DebuffImmune;
  const BuffKind* kind = FindBuffKind(buffInfo.buffType);
  if (!kind) return Result::Fail;
  const bool isDead = owner_->Battle->IsDeathState;
  // Nobody equals neither of the two values, so such a kind is open to the dead and the living
  // alike.
  if (kind->refusedTo == (isDead ? RefusedTo::Dead : RefusedTo::Living)) return Result::Fail;
  return kind->isRefused && kind->isRefused(*this, buffInfo) ? Result::Fail : Result::Sucess;
}

std::shared_ptr<Buff> BuffManager::FindOverlap(const BuffInfo& info) const {
  const MergesWith merges = FindBuffKind(info.buffType)->merges;
  std::shared_ptr<Buff> found;
  for (const auto& buff : places_) {
    if (!buff) continue;
    // The very same record wins over a mere match by type or trigger, so the search goes on after
    // such a match; without the record, the first match in order of places is taken.
    if (buff->Info.get() == &info) return buff;
    const bool isSame =
        buff->Info->buffType == info.buffType &&
        (merges == MergesWith::SameType || (merges == MergesWith::SameTrigger && info.CustomMotionTriggerHash != 0 &&
                                            buff->Info->CustomMotionTriggerHash == info.CustomMotionTriggerHash));
    if (isSame && !found) found = buff;
  }
  return found;
}

Result BuffManager::AddBuff(const std::shared_ptr<BuffInfo>& buffInfo) {
  if (Global::IsGameOver || !isEnabled_ || !buffInfo || !owner_) return Result::Fail;
  const Result answer = CanAddBuff(*buffInfo);
  if (answer == Result::Block_DebuffImmune) {
    ForEach([](Buff& buff) {
      if (buff.kind->actsOn & Refusal::Debuff) buff.CountUse();
    });
  }
  if (answer != Result::Sucess) return Result::Fail;
  if (const auto buff = FindOverlap(*buffInfo)) {
    buff->Overlap(*buffInfo);
    return Result::Overlap;
  }
  return LocalAddBuff(buffInfo) ? Result::Sucess : Result::Fail;
}

bool BuffManager::LocalAddBuff(const std::shared_ptr<BuffInfo>& buffInfo) {
  const BuffKind* kind = buffInfo ? FindBuffKind(buffInfo->buffType) : nullptr;
  // Asked here as well, since this can be called without AddBuff. A buff that is about to end
  // still counts as there until EndRemoved empties its place.
  const bool isThere = std::ranges::any_of(places_, [&](const auto& buff) { return buff && buff->Info == buffInfo; });
  if (!kind || isThere || !owner_) return false;

  const std::shared_ptr<Buff> buff = kind->make();
  buff->Info = buffInfo;
  buff->kind = kind;
  buff->manager = this;
  buff->number_ = ++lastNumber_;
  if (freePlaces_.empty()) {
    places_.push_back(buff);
  } else {
    places_[freePlaces_.back()] = buff;
    freePlaces_.pop_back();
  }
  // Start comes last, so that whatever it sets off already finds the buff complete and in its
  // place.
  buff->Start();
  return true;
}

void BuffManager::RemoveBuff(const std::shared_ptr<BuffInfo>& buffInfo) {
  for (const auto& buff : places_) {
    if (!buff || buff->Info != buffInfo || buff->isDeleted) continue;
    // The mark hides the buff from ForEach at once and keeps it from being queued twice. Until the
    // next update it holds its place, so HasBuff and Recount still count it.
    buff->isDeleted = true;
    removed_.push_back(buff);
  }
}

bool BuffManager::RemoveDebuffs(std::optional<int> buffType) {
  bool hasAny = false;
  for (const auto& buff : places_) {
    if (!buff || !buff->Info->isDebuff) continue;
    if (buffType && buff->Info->buffType != static_cast<BuffType>(*buffType)) continue;
    buff->RemoveSelf();
    hasAny = true;
  }
  return hasAny;
}
bool BuffManager::RemoveAllDebuff() { return RemoveDebuffs(std::nullopt); }
bool BuffManager::RemoveDebuffByType(int buffType) { return RemoveDebuffs(buffType); }

bool BuffManager::HasBuff(int buffType) const {
  return std::ranges::any_of(
      places_, [&](const auto& buff) { return buff && buff->Info->buffType == static_cast<BuffType>(buffType); });
}

std::vector<std::shared_ptr<Buff>> BuffManager::BuffList() const {
  std::vector<std::shared_ptr<Buff>> buffs;
  std::ranges::copy_if(places_, std::back_inserter(buffs), [](const auto& buff) { return buff != nullptr; });
  return buffs;
}

void BuffManager::Update(float deltaTime) {
  if (Global::DestroyRecycleObjectImmediately) {
    // No return here: EndRemoved still has to end what Reset has queued, even without an owner or
    // while time stands still.
    Reset();
  } else if (!owner_ || owner_->IsTimeStopState() || owner_->IsReleasedCharacter) {
    return;
  }
  EndRemoved();
  ForEach([&](Buff& buff) { buff.Update(deltaTime); });
}

// The end of a buff may remove others.
void BuffManager::EndRemoved() {
  for (std::size_t i = 0; i < removed_.size(); ++i) {
    const std::shared_ptr<Buff> buff = removed_[i];
    if (const auto place = std::ranges::find(places_, buff); place != places_.end()) {
      // The place is emptied before End, so a recount from there leaves the buff out and a new
      // buff can move in. Buffs queued by Reset have no place any more and only get their End.
      place->reset();
      freePlaces_.push_back(static_cast<std::size_t>(place - places_.begin()));
    }
    buff->End();
  }
  removed_.clear();
}

void BuffManager::Reset() {
  for (const auto& buff : BuffList()) {
    buff->Withdraw();
    buff->isAbandoned = true;
    if (!std::exchange(buff->isDeleted, true)) removed_.push_back(buff);
  }
  places_.clear();
  freePlaces_.clear();
  // With no buffs left this brings the listed numbers to neutral and the counts to 0. The two
  // fields below aren't covered by it and are reset separately.
  Recount();
  damageAggroRatio = 1;
  overwriteTargetCharacter = nullptr;
  isEnabled_ = true;
}

void BuffManager::Destory() {
  Reset();
  // Has to follow Reset, which switches the manager on.
  isEnabled_ = false;
}

// What buffs change is never taken back but worked out anew from those that are there, so nothing stays behind.
void BuffManager::Recount() {
  for (const BuffNumber* number : AllBuffNumbers()) {
    if (owner_) number->of(*this) = number->neutral;
  }
  immuneCount = bindCount = reactionImmuneCount = damageImmuneCount = debuffImmuneCount = blockHealCount = 0;
  for (const auto& buff : places_) {
    if (!buff) continue;
    const BuffKind& kind = *buff->kind;
    // Amounts of 20 and 30 make an attack of 50; once the first buff has left its place, the next
    // recount gives 30 without any subtraction.
    if (kind.number && owner_) kind.number->of(*this) += buff->deltaValue;
    for (int BuffManager::* count : kind.counts) {
      // Counting lets buffs overlap: of two that forbid damage, one may go and the other still
      // holds.
      if (count) ++(this->*count);
    }
  }
}

void BuffManager::DamageEvent(const Ref<Character>& attacker, float damage) {
  ForEach([&](Buff& buff) { buff.OnDamage(attacker, damage); });
}
void BuffManager::AttackEvent(const Ref<Character>& victim, float damage) {
  ForEach([&](Buff& buff) { buff.OnAttack(victim, damage); });
}
float BuffManager::CalcDamage(float damage, const Hit& hit) {
  // Each buff gets what the one before it left, so places matter: if one halves 100 and the next
  // takes off 20, 30 remain, and in the other order 40. Only the final result is kept from falling
  // below 0.
  ForEach([&](Buff& buff) { damage = buff.CalcDamage(damage, hit); });
  return damage > 0 ? damage : 0;
}
void BuffManager::DieEvent() {
  ForEach([](Buff& buff) { buff.OnDie(); });
}
void BuffManager::ActivateSkillEvent(const SkillInfo& info) {
  ForEach([&](Buff& buff) { buff.OnActivateSkill(info); });
}
void BuffManager::StartMetamorphosisEvent() {
  ForEach([](Buff& buff) { buff.OnStartMetamorphosis(); });
}
void BuffManager::DamageImmuneEvent() {
  ForEach([](Buff& buff) {
    // The row of Immune names both damage and debuffs, so such a buff is counted here and also
    // when AddBuff refuses a debuff.
    if (buff.kind->actsOn & Refusal::Damage) buff.CountUse(false);
  });
}
void BuffManager::ReactionImmuneEvent() {
  ForEach([](Buff& buff) {
    // Immune and MorphCharacter forbid reactions too, but their rows don't name Reaction, so no
    // use of them is counted here.
    if (buff.kind->actsOn & Refusal::Reaction) buff.CountUse();
  });
}
void BuffManager::ActiveAnimationEventBuffEffect() {
  ForEach([](Buff& buff) { buff.ShowEffects(buff.Info->buffAniEventEffects); });
}

}  // namespace Tolvane::NewBuff
