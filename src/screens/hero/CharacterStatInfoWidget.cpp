/*
 * Fills the stat panel of the player's character, drawing the stat rows first and then an icon for
 * each listed skill.
 */
#include "screens/hero/CharacterStatInfoWidget.h"

#include "battle/character/CharacterManager.h"
#include "core/Global.h"
#include "player/SkillMangementUtility.h"
#include "ui/UIManager.h"

ComponentParts CharacterStatInfoWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterStatInfoWidget, _skillIcon);
  return {fields, {}};
}

void CharacterStatInfoWidget::Set() {
  StatInfoWidget::Set();
  if (!GetCharacterData()) return;
  if (const auto status = CharacterManager::GetPlayerStatusManager(*GetCharacterData())) {
    StatRows::Show(_characterStatInfoElement, StatRows::OfPlayer(*status));
  }
  const auto skills = SkillMangementUtility::Listed(*GetTableData());
  // The list is requested with as many icons as there are skills, and the loop counts icons, so
  // icons[i] and skills[i] pair up.
  const auto icons = Global::UIManager()->GetListElementArray(_skillIcon, static_cast<int>(skills.size()));
  for (std::size_t i = 0; i < icons.size(); ++i) icons[i]->Set(GetTableData()->character_id, skills[i]);
}
