#pragma once
#include "battle/Forward.h"
#include "engine/Object.h"

#include <memory>
#include <span>
#include <vector>

namespace Database::game {
struct t_character;
struct t_companion;
struct t_skill_preset_item;
}  // namespace Database::game

// A character's attacks, skills and battle items, made from their rows. Ids without a row are skipped.
namespace AttackInfoHelper {
void Create(Character& owner, std::span<const int> tableIDXs);  // in place of those it has
}

namespace SkillInfoHelper {
using Presets = std::vector<std::shared_ptr<Database::game::t_skill_preset_item>>;

void Create(Character& owner, std::span<const int> tableIDXs);  // adds to those it has
// What the records say, in place of those it has. Without presets, those that the player has chosen count.
void Create(Character& owner, const std::shared_ptr<Database::game::t_character>& character,
            const std::shared_ptr<Database::game::t_companion>& companion, const Presets* presetItems);
// None where there is no such row.
std::shared_ptr<SkillInfo> Create(const Ref<Character>& owner, int tableIDX);
std::shared_ptr<Skill> CreateItemSkill(Character& owner, int tableIDX, int level);
}  // namespace SkillInfoHelper

// Its skills and battle items now belong to this character, which took them over from another body.
void InheritActions(CharacterBattle& battle, const Ref<Character>& owner);

namespace UseItemInfoHelper {
void SetupUseItems(Character& owner, const std::shared_ptr<Database::game::t_character>& character,
                   bool isPlayerOwnedCharacter, bool isMultiPlayerGame);
}
