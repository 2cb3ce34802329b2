#pragma once
#include "screens/arena/ArenaEntrance.h"
#include "ui/Page.h"
#include "ui/controls/TabButtons.h"
#include "ui/data/ArenaData.h"
#include "ui/icons/DetailViewer.h"
#include "ui/icons/NpcStand.h"

class CompanionMatchEntrance;
class DualMatchEntrance;
class MonsterChallengeEntrance;

// The way to all who want to fight somebody their size: a tab for each mode, and its entrance.
class ArenaPage : public Page {
 public:
  using eShortcut = ArenaShortcut;
  enum class eArenaType { kDualMatch = 0, kMonsterChallenge = 1, kCompanionLeague = 2 };

  // A mode whose entrance is missing can't be chosen.
  Ref<DualMatchEntrance> _dualMatchEntrance;
  Ref<MonsterChallengeEntrance> _monsterChallengeEntrance;
  Ref<CompanionMatchEntrance> _companionMatchEntrance;
  Ref<Text> _dualMatchEntryCountText, _monsterChallengeEntryCountText;
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<DetailViewerButton> _detailViewerButton;

  Task OnEnterPage(Value shortcut) override;
  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;

  // Chooses the tab of the mode that was chosen last.
  void SetFirstSetting();
  void Show(eArenaType type);
  static ComponentParts Parts();

 private:
  struct Mode {
    Component* panel;
    ArenaEntrance* entrance;
  };
  std::array<Mode, 3> Modes() const;
  void Choose(eArenaType type);
  void PrintEntryCount();

  static inline eArenaType _arenaType = eArenaType::kDualMatch;  // kept for the whole run
  TabButtons tabs_;
  NpcStand npc_{this};
};
