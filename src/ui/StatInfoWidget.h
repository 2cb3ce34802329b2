#pragma once
#include "tables/CharacterTable.h"
#include "ui/StatRows.h"
#include "ui/Widget.h"

namespace Database::game {
struct t_character;
struct t_companion;
}  // namespace Database::game

// What the panels of the player's character and of his companions begin with: name, class, level and experience. They
// are opened with a character's id, or with a record.
class StatInfoWidget : public Widget {
 public:
  Ref<Text> _classText, _nameText, _levelText, _expText;
  Ref<CharacterStatInfoElement> _characterStatInfoElement;

  void InitializeWidget(const Value& character) override;
  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  // Closes the panel of somebody whom the player doesn't have; nothing is known of him then.
  virtual void Set();

  const TBL::CharacterTable::Character::Handle& GetTableData() const { return row_; }
  const std::shared_ptr<Database::game::t_character>& GetCharacterData() const { return character_; }
  const std::shared_ptr<Database::game::t_companion>& GetCompanionData() const { return companion_; }
  int GetCharacterlevel() const { return level_; }
  static ComponentParts Parts();

 protected:
  void FindRecord();  // as the player's state has it now
  void ShowHead(int level, std::int64_t exp);

 private:
  TBL::CharacterTable::Character::Handle row_;
  std::shared_ptr<Database::game::t_character> character_;
  std::shared_ptr<Database::game::t_companion> companion_;
  int level_ = 1;
};
