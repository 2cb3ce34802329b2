#include "battle/actions/ActionHelpers.h"

#include "battle/actions/Attack.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"

void AttackInfoHelper::Create(Character& owner, std::span<const int> tableIDXs) {
  owner.Battle->Attacks.clear();
  for (const int id : tableIDXs) {
    auto info = Create(Ref<Character>(&owner), id);
    if (!info) continue;
    const auto attack = std::make_shared<Attack>();
    attack->Owner = &owner;
    attack->RemainCoolTime = info->startWithCooltime ? info->coolTime : 0;
    attack->Info = std::move(info);
    owner.Battle->Attacks.push_back(attack);
  }
}

// Nobody has skills or battle items yet.

namespace SkillInfoHelper {
void Create(Character&, std::span<const int>) {}
void Create(Character&, const std::shared_ptr<Database::game::t_character>&,
            const std::shared_ptr<Database::game::t_companion>&, const Presets*) {}
std::shared_ptr<SkillInfo> Create(const Ref<Character>&, int) { return nullptr; }
std::shared_ptr<Skill> CreateItemSkill(Character&, int, int) { return nullptr; }
}  // namespace SkillInfoHelper

void InheritActions(CharacterBattle&, const Ref<Character>&) {}

namespace UseItemInfoHelper {
void SetupUseItems(Character&, const std::shared_ptr<Database::game::t_character>&, bool, bool) {}
}  // namespace UseItemInfoHelper
