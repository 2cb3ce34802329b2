#include "battle/buffs/BuffManager.h"

#include "battle/buffs/Buff.h"

namespace Tolvane::NewBuff {

// Doesn't give any buffs yet.
BuffManager::BuffManager() = default;
BuffManager::~BuffManager() = default;

void BuffManager::SetOwner(const Ref<Character>& owner) { owner_ = owner; }
void BuffManager::Update(float) {}

Result BuffManager::AddBuff(const std::shared_ptr<BuffInfo>&) { return Result::Fail; }
Result BuffManager::CanAddBuff(const BuffInfo&) const { return Result::Fail; }
bool BuffManager::LocalAddBuff(const std::shared_ptr<BuffInfo>&) { return false; }
void BuffManager::RemoveBuff(const std::shared_ptr<BuffInfo>&) {}
bool BuffManager::RemoveAllDebuff() { return false; }
bool BuffManager::RemoveDebuffByType(int) { return false; }
bool BuffManager::HasBuff(int) const { return false; }
std::vector<std::shared_ptr<Buff>> BuffManager::BuffList() const { return {}; }

void BuffManager::ClearBuffs() {}
void BuffManager::Reset() {}
void BuffManager::Destory() {}

void BuffManager::DamageEvent(const Ref<Character>&, float) {}
void BuffManager::AttackEvent(const Ref<Character>&, float) {}
float BuffManager::CalcDamage(float damage, const Hit&) { return damage; }
void BuffManager::DieEvent() {}
void BuffManager::ActivateSkillEvent(const SkillInfo&) {}
void BuffManager::StartMetamorphosisEvent() {}
void BuffManager::DamageImmuneEvent() {}
void BuffManager::ReactionImmuneEvent() {}
void BuffManager::ActiveAnimationEventBuffEffect() {}

}  // namespace Tolvane::NewBuff
