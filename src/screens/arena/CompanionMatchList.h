#pragma once
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/lists/EntryGrid.h"

namespace Database::game {
struct t_companion_battle_user;
struct t_companion_battle_item;
}  // namespace Database::game

// Somebody whom the player's companions can fight, or have fought.
struct CompanionMatchEntry {
  explicit CompanionMatchEntry(const Database::game::t_companion_battle_user& user);
  explicit CompanionMatchEntry(const Database::game::t_companion_battle_item& battle);

  std::int64_t uid = 0;  // of an opponent; 0 in the list of battles
  std::string name;
  int power, honor, result;
  std::vector<CompanionIconView> companions;
};

class CompanionMatchListElement : public DynamicListElement {
 public:
  std::vector<Ref<SceneObject>> _honorList;
  std::vector<Ref<CompanionIcon>> _companionIcon;
  Ref<Text> _name, _battlePower;
  std::vector<Ref<SceneObject>> _battleResult;  // by `eGameResult`
  Ref<ButtonUIModule> _battleStartBtn;          // for who hasn't been fought yet

  void Set(const CompanionMatchEntry& entry);
  static ComponentParts Parts();

 private:
  void SetBattleStartBtn(std::int64_t uid);
};

class CompanionMatchGrid : public EntryGrid<CompanionMatchListElement, CompanionMatchEntry> {
 public:
  // Opponents or battles, as the player's record has them.
  template <class Record>
  void Show(const List<std::shared_ptr<Record>>& records) {
    std::vector<CompanionMatchEntry> entries;
    for (const auto& record : records) {
      if (record) entries.emplace_back(*record);
    }
    Set(entries);
  }
};
