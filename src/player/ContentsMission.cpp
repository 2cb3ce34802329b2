/*
 * Works out where an achievement stands from the rewards already taken, as no step is read from
 * its own record. LastRewarded finds the furthest rewarded step of the group, and that step's
 * NextAchievement leads to the current one, with 0 ending the chain. The checks and the sort order
 * build on this, and all of it reads the signed-in player's tables, which must be loaded.
 */
#include "player/ContentsMission.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Containers.h"
#include "tables/TableIndex.h"

using Database::game::t_achievement;
using Database::game::t_achievement_reward;
using Step = TBL::AchievementTable::Achievement;

namespace UIExtension::Table::ContentsMission {

namespace {

// Searches from the back, so the first hit is the furthest step; this relies on the group's steps
// standing in their order. Null when none was rewarded.
const Step* LastRewarded(std::span<const Step* const> steps) {
  const auto& rewards = Global::DataManager()->GameDataTable()->m_t_achievement_reward_List;
  for (const Step* step : steps | std::views::reverse) {
    if (FindRow(rewards, &t_achievement_reward::id, step->Achievement_ID)) return step;
  }
  return nullptr;
}

std::span<const Step* const> Steps(const t_achievement& achievement) {
  return TableIndex<&Step::AchievementGroup>::Find(achievement.group_id);
}

}  // namespace

bool ConditionFunction::CheckCompleteAchievement(const t_achievement& achievement) {
  const Step* const last = LastRewarded(Steps(achievement));
  return last && last->NextAchievement == 0;
}

bool ConditionFunction::CheckCanCompleteAchievement(const t_achievement& achievement) {
  // GetAchievement returns the last step even when it is rewarded, and its quantity would still be
  // met, so finished achievements have to leave here.
  if (CheckCompleteAchievement(achievement)) return false;
  const Step* const step = Function::GetAchievement(achievement);
  return step && achievement.next_quantity >= step->Achievement_quantity;
}

const Step* Function::GetAchievement(const t_achievement& achievement) {
  const auto steps = Steps(achievement);
  if (steps.empty()) return nullptr;
  const Step* const last = LastRewarded(steps);
  if (!last) return steps.front();
  if (last->NextAchievement == 0) return last;
  // With steps 11, 12 and 13 and rewards for 11 and 12, the last rewarded is 12 and its
  // NextAchievement 13 is found here. An id outside the group gives null.
  const auto next = std::ranges::find(steps, last->NextAchievement, &Step::Achievement_ID);
  return next == steps.end() ? nullptr : *next;
}

bool Function::IsBefore(const t_achievement& a, const t_achievement& b) {
  const auto place = [](const t_achievement& each) {
    // False sorts before true: completable is (false, false), open (false, true), done (true,
    // true). The group id settles ties.
    return std::tuple(ConditionFunction::CheckCompleteAchievement(each),
                      !ConditionFunction::CheckCanCompleteAchievement(each), each.group_id);
  };
  return place(a) < place(b);
}

}  // namespace UIExtension::Table::ContentsMission
