/*
 * Resolves an id or a record to a row of the character table, then fills the head of a panel from
 * the record that the player's state holds for that row. Set is the centre of it: it fetches the
 * record anew through FindRecord and hands level and experience to ShowHead, or removes the panel
 * when there is no record. The row has to be found first, and is kept until FinalizeWidget.
 */
#include "ui/StatInfoWidget.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "tables/LevelTable.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"

using Database::game::t_character;
using Database::game::t_companion;

ComponentParts StatInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(StatInfoWidget, _classText, _nameText, _levelText, _expText, _characterStatInfoElement);
  return {fields, {}};
}

void StatInfoWidget::InitializeWidget(const Value& character) {
  int id = 0;
  if (const int* const given = character.Get<int>()) id = *given;
  if (const auto* const record = character.Get<std::shared_ptr<t_character>>()) id = (*record)->character_id;
  if (const auto* const record = character.Get<std::shared_ptr<t_companion>>()) id = (*record)->character_id;
  row_ = TBL::CharacterTable::Character::Find(id);
  if (!row_) return OnRemoveSelf();
  Set();
  // Set may have removed the panel, and once FinalizeWidget has run the row is null. The base must
  // not start a panel that is already closed.
  if (row_) Widget::InitializeWidget(character);
}

void StatInfoWidget::FinalizeWidget() {
  row_ = nullptr;
  character_ = nullptr;
  companion_ = nullptr;
  Widget::FinalizeWidget();
}

// Leaves at most one of the two records set, so Set can try them in turn.
void StatInfoWidget::FindRecord() {
  const auto& player = *Global::DataManager()->GameDataTable();
  const bool isCompanion = row_->Character_division == static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
  companion_ = isCompanion ? DataExtension::Function::GetCompanionData(player, row_->character_id) : nullptr;
  character_ = isCompanion ? nullptr : player.m_t_character;
}

void StatInfoWidget::Set() {
  if (!row_) return;
  FindRecord();
  if (character_) return ShowHead(character_->level, character_->exp);
  if (companion_) return ShowHead(companion_->level, companion_->exp);
  OnRemoveSelf();
}

void StatInfoWidget::ShowHead(int level, std::int64_t exp) {
  constexpr int kFirstClass = 130023;
  using LevelRow = TBL::LevelTable::Character;
  level_ = level;
  SetText(_nameText, row_->Name);
  SetText(_classText, UIExtension::TextExtension::GetText(kFirstClass + row_->class_type));
  SetText(_levelText, std::to_string(level));
  const auto levels = TableIndex<&LevelRow::character_id>::Find(row_->character_id);
  const auto found = std::ranges::find(levels, level, &LevelRow::Level);
  // Experience counts on across levels, so the level's start is taken off both numbers: 1200
  // within 1000 to 1500 reads "200/500". A level without a row shows no experience.
  SetText(_expText, found == levels.end() ? ""
                                          : fmt::format("{}/{}", Numbers::Format(exp - (*found)->MinExp, "n0"),
                                                        Numbers::Format((*found)->MaxExp - (*found)->MinExp, "n0")));
}
