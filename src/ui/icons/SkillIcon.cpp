/*
 * Fills an icon with a skill's table row and the level the player has learned. Set works out the
 * level, dims the icon if it is 0 and calls one setter per part; the pressable kind gives its
 * button an action first, then does the same.
 */
#include "ui/icons/SkillIcon.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/SkillMangementUtility.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "tables/Messages.h"
#include "ui/UIExtension.h"

ComponentParts SkillIcon::Parts() {
  static constexpr Member fields[] =
      MEMBERS(SkillIcon, _skillImage, _skillLevelText, _skillNameText, _skillTypeText, _disableObject);
  return {fields, {}};
}

void SkillIcon::Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo) {
  int level = 1;
  const auto& player = Global::DataManager()->GameDataTable();
  if (player && player->m_t_character && TBL::CharacterTable::Character::Find(target_character_id)) {
    const int learned = SkillMangementUtility::LevelOf(*player->m_t_character, *tbl_skillinfo);
    // A skill that isn't learned counts as 0 here and is shown dimmed at level 1.
    level = std::max(level, learned);
    SetDisableImage(learned > 0);
  }
  SetSkillImage(tbl_skillinfo->skillIconResourcePath);
  SetSkillLevelText(level);
  SetSkillNameText(tbl_skillinfo->Desc);
  SetSkillType(tbl_skillinfo->SkillType);
  SetActive(Host(), true);
}

void SkillIcon::SetSkillLevelText(int level) {
  constexpr int kLevel = 130002;
  const std::string word = System::Linq::MessageExtentions::UITextMessage(kLevel, "Lv");
  // The word becomes part of the format: "Lv" and level 12 give "Lv.12". Below 1 the text is
  // empty.
  SetText(_skillLevelText, level < 1 ? "" : StringUtil::Format(word + ".{0:n0}", level));
}

void SkillIcon::SetSkillType(int type) {
  constexpr int kFirstName = 110278, kTypes = 4;
  // Type 2 takes text 110280; types outside 0 to 3 get an empty text.
  SetText(_skillTypeText, type >= 0 && type < kTypes ? UIExtension::TextExtension::GetText(kFirstName + type) : "");
}

ComponentParts ExtendSkillIcon::Parts() {
  static constexpr Member fields[] = MEMBERS(ExtendSkillIcon, _buttonUIModule);
  return {fields, {}};
}

void ExtendSkillIcon::Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo,
                          Callback<const SkillInfo::Handle&> action) {
  // Copies are captured, since the press comes after this call has returned.
  const auto press = [tbl_skillinfo, action = std::move(action)] { action(tbl_skillinfo); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, press});
  SkillIcon::Set(target_character_id, tbl_skillinfo);
}
