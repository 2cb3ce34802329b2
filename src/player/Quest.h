#pragma once
#include "protocol/Quests.h"
#include "tables/QuestTable.h"
#include "tables/QuestTypes.h"

// How far the player who is signed in is with quests.
namespace UIExtension::Table::Quest {

inline constexpr int kMainQuest = 1;  // a quest's grade; all others are side quests

struct ConditionFunction {
  // Whether its reward can be taken now.
  static bool CheckCanCompleteQuest(const Database::game::t_quest& quest);
  // What the quest's window has to say now, line by line: that of its end once the quest can be completed, else that of
  // its start. Nothing for a quest that the window refuses, since the player isn't ready for it or the tables don't
  // know it.
  using Dialogue = std::vector<const TBL::QuestTable::QuestDialogue*>;
  static Dialogue FindDialogue(const Database::game::t_quest& quest);
  // All that is said at its start, or at its end.
  static Dialogue LinesOf(const TBL::QuestTable::QuestTable& quest, bool isEnd);
  // Whether a conversation ends with this line.
  static bool IsLast(const TBL::QuestTable::QuestDialogue& line);
  // Of the objectives that differ by class, the one that counts.
  static std::size_t ClassObjective();
};

}  // namespace UIExtension::Table::Quest
