#include "battle/actions/ActionHelpers.h"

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
