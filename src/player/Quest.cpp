/*
 * Judges whether the reward of a quest can be taken and picks the dialogue to match.
 * CheckCanCompleteQuest compares the quantities reached with the goals, place by place;
 * FindDialogue hands its answer to LinesOf, which takes either the start or the end of the quest's
 * dialogue group.
 */
#include "player/Quest.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "protocol/Characters.h"
#include "tables/CharacterTable.h"
#include "tables/QuestTable.h"
#include "tables/TableIndex.h"

namespace UIExtension::Table::Quest {

std::size_t ConditionFunction::ClassObjective() {
  const int id = Global::DataManager()->GameDataTable()->m_t_character->character_id;
  const auto character = TBL::CharacterTable::Character::Find(id);
  // Classes count from 1 and objectives from 0, so class 3 has objective 2. An unknown character
  // falls back to the first.
  return character ? static_cast<std::size_t>(std::max(character->class_type - 1, 0)) : 0;
}

bool ConditionFunction::CheckCanCompleteQuest(const Database::game::t_quest& quest) {
  // These are ordinary states of a quest, so they are turned down without a log entry, unlike the
  // faults below.
  if (quest.is_reward || !quest.is_next) return false;
  const auto fail = [](const char* fault) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, fault);
    return false;
  };
  const auto& goals = quest.objective_quantity;
  // This must come first, since isReached reads both lists at the same index.
  if (quest.next_quantity.size() != goals.size()) return fail("quest list count wrong");
  // A goal of 0 or less counts as reached, so without one real goal the quest would be complete
  // from the beginning.
  if (std::ranges::none_of(goals, [](int goal) { return goal > 0; })) return fail("quest quantity is wrong");
  const auto row = TBL::QuestTable::QuestTable::Find(quest.id);
  if (!row) return fail("quest table is null");

  const auto isReached = [&](std::size_t i) { return goals[i] <= 0 || quest.next_quantity[i] >= goals[i]; };
  if (row->Quest_type != kClassQuest)
    return std::ranges::all_of(std::views::iota(std::size_t{0}, goals.size()), isReached);
  // In a class quest the objectives of other classes don't matter: with goals {10, 20}, class 2
  // needs 20 at index 1.
  const std::size_t own = ClassObjective();
  return own < goals.size() ? isReached(own) : fail("quest table objective is wrong");
}

ConditionFunction::Dialogue ConditionFunction::FindDialogue(const Database::game::t_quest& quest) {
  const auto row = TBL::QuestTable::QuestTable::Find(quest.id);
  const int level = Global::DataManager()->GameDataTable()->m_t_character->level;
  if (!row || quest.is_reward || row->Need_lv > level) return {};
  return LinesOf(*row, CheckCanCompleteQuest(quest));
}

ConditionFunction::Dialogue ConditionFunction::LinesOf(const TBL::QuestTable::QuestTable& quest, bool isEnd) {
  using TBL::QuestTable::QuestDialogue;
  // Types below 100 belong to the start of the quest, and those from 100 on to its end.
  constexpr int kFirstOfEnd = 100;
  Dialogue lines;
  std::ranges::copy_if(TableIndex<&QuestDialogue::QuestDialogueGroup>::Find(quest.QuestDialogueGroup),
                       std::back_inserter(lines),
                       [isEnd](const auto* line) { return (line->Dialogue_type >= kFirstOfEnd) == isEnd; });
  return lines;
}

bool ConditionFunction::IsLast(const TBL::QuestTable::QuestDialogue& line) {
  // Type 1 closes the conversation at the start, and 101 the one at the end.
  return line.Dialogue_type == 1 || line.Dialogue_type == 101;
}

}  // namespace UIExtension::Table::Quest
