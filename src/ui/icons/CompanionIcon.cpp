/*
 * Draws a character or companion as an icon with its picture, level, grade, element, stars and
 * promotion marks. The SetIcon overloads differ only in where level, promotion and evolution come
 * from; each builds a CompanionIconView, and Show draws it. The grade isn't stored with a
 * companion but read from the growth table by its promotion level. PromotionGrade and
 * CompanionElementImage are small parts that Show fills.
 */
#include "ui/icons/CompanionIcon.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/CompanionMangementUtility.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/CompanionStatInfo.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

using CompanionMangementUtility::GrowthAt;
using TBL::CharacterTable::Character;
using TBL::CompanionGrowthTable::CompanionGrowth;

namespace {

constexpr int kCompanion = 2;  // the kind of character

// Serves the player's own records and those sent for others, as both name these three fields
// alike.
CompanionIconView ViewOf(Character::Handle row, const auto& companion) {
  return {std::move(row), companion.level, companion.promotion_level, companion.evolution_grade};
}

}  // namespace

ComponentParts PromotionGrade::Parts() {
  static constexpr Member fields[] = MEMBERS(PromotionGrade, _backgroundImage, _filledImage);
  return {fields, {}};
}

void PromotionGrade::Set(int grade, bool filled) {
  // The colour is set for an unfilled mark too, although its image is then hidden.
  UIExtension::SetColor(_filledImage, UIGlobalReferValue::GetIconGradeColor(UIManager::GetGradeType(grade)));
  SetActive(_filledImage, filled);
  SetActive(Host(), true);
}

ComponentParts CompanionElementImage::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionElementImage, _main_Element_Resources, _main_Element_Image);
  return {fields, {}};
}

void CompanionElementImage::Set(int characterid) {
  using Stat = TBL::CompanionStatInfo::Companion_Type_Base_Stat;
  const auto rows = TableIndex<&Stat::character_id>::Find(characterid);
  // The pictures begin with element 2: element 4 takes index 2. A missing row or an element
  // without a picture hides the image.
  const int place = rows.empty() ? -1 : rows[0]->Main_Element - 2;
  const bool isKnown = place >= 0 && place < std::ssize(_main_Element_Resources);
  SetActive(_main_Element_Image, isKnown);
  if (isKnown) SetIcon(_main_Element_Image, _main_Element_Resources[static_cast<std::size_t>(place)]);
}

ComponentParts CompanionIcon::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionIcon, _gradeImage, _iconImage, _levelText, _nameText, _evolutionImage, _classiconResources,
              _classiconImage, _companionElementImage, _promotionGrade);
  return {fields, {}};
}

int CompanionIcon::GradeOf(int characterid, int promotionLevel) {
  const auto* const row = GrowthAt(characterid, promotionLevel);
  // A character without a growth row for this promotion counts as grade 1.
  return row ? row->Grade : 1;
}

void CompanionIcon::Show(const CompanionIconView& view) {
  // The row must not be null; each SetIcon checks that before it comes here.
  const Character& row = *view.row;
  const int id = row.character_id, grade = GradeOf(id, view.promotion);
  Engine::SetIcon(_iconImage, row.DisplayIconSprite_path + (view.isGray ? "_Gray" : ""));
  SetText(_nameText, row.Name);
  SetText(_levelText, std::to_string(view.level));
  UIExtension::SetClassIcon(_classiconImage, _classiconResources, row.class_type);
  UIExtension::SetColor(_gradeImage, UIGlobalReferValue::GetIconGradeColor(UIManager::GetGradeType(grade)));
  if (_companionElementImage) _companionElementImage->Set(id);

  UIManager& ui = *Global::UIManager();
  const auto stars = ui.GetListElementArray(_evolutionImage, view.evolution);
  for (std::size_t i = 0; i < stars.size(); ++i) stars[i]->Host()->SetName(fmt::format("star{}", i));
  std::vector<int> levels;  // of the present grade
  for (const CompanionGrowth* step : TableIndex<&CompanionGrowth::Character_ID>::Find(id)) {
    // Without a promotion no marks are shown at all.
    if (view.promotion > 0 && step->Grade == grade) levels.push_back(step->PromotionLV);
  }
  const auto marks = ui.GetListElementArray(_promotionGrade, static_cast<int>(levels.size()));
  // A mark is filled once its level is reached: with steps 4, 5 and 6 in the grade and a promotion
  // of 5, two are filled and the third is not. levels[i] relies on getting no more marks than were
  // asked for.
  for (std::size_t i = 0; i < marks.size(); ++i) marks[i]->Set(grade, view.promotion >= levels[i]);
}

void CompanionIcon::SetIcon(const Row& tbl_character) {
  if (!tbl_character) return;
  const auto& player = *Global::DataManager()->GameDataTable();
  // An owned companion shows its own progress, and this has to be asked first. What remains is
  // either drawn with the player's level or, for a companion not owned, in gray.
  if (const auto companion = DataExtension::Function::GetCompanionData(player, tbl_character->character_id)) {
    return Show(ViewOf(tbl_character, *companion));
  }
  const bool isOwn = tbl_character->character_id == player.m_t_character->character_id;
  if (isOwn || tbl_character->Character_division != kCompanion)
    return Show({tbl_character, player.m_t_character->level});
  Show({.row = tbl_character, .isGray = true});
}

void CompanionIcon::SetIcon(const Row& tbl_character, const Database::game::t_companion& companion) {
  // Without a row the icon keeps what it showed before.
  if (tbl_character) Show(ViewOf(tbl_character, companion));
}

void CompanionIcon::SetIcon(const GameSlice::RedisCompanionBase& companion) {
  if (auto row = Character::Find(companion.character_id)) Show(ViewOf(std::move(row), companion));
}

// Looks the character up in the given tables, first as the main character and then among the
// companions, where a match replaces the earlier view.
void CompanionIcon::SetIcon(int character_id, const GameSlice::DisplayGameTables* displayGameTables) {
  std::optional<CompanionIconView> view;
  if (const auto row = displayGameTables ? Character::Find(character_id) : nullptr) {
    if (displayGameTables->m_t_character && displayGameTables->m_t_character->character_id == character_id) {
      view = {row, displayGameTables->m_t_character->level};
    }
    for (const auto& info : displayGameTables->m_companion_info_List) {
      if (info->m_t_companion && info->m_t_companion->character_id == character_id)
        view = ViewOf(row, *info->m_t_companion);
    }
  }
  if (view) Show(*view);
  // Unlike the other overloads, this one hides the icon when nothing was found, and shows it again
  // when something was.
  SetActive(Host(), view.has_value());
}

ComponentParts CompanionInfoUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionInfoUIModule, _CompanionGrid);
  return {fields, {}};
}
