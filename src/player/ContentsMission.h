#pragma once
#include "protocol/Quests.h"
#include "tables/AchievementTable.h"

#include <tuple>

// How far the player who is signed in is with missions and achievements.
namespace UIExtension::Table::ContentsMission {

struct ConditionFunction {
  // Of a daily or weekly mission: the reward has been taken, or can be.
  static bool CheckCompleteMission(const auto& mission) { return mission.is_reward; }
  static bool CheckCanCompleteMission(const auto& mission) {
    return !mission.is_reward && mission.objective_quantity >= 1 && mission.next_quantity >= mission.objective_quantity;
  }
  // All steps have been rewarded, or the next one can be.
  static bool CheckCompleteAchievement(const Database::game::t_achievement& achievement);
  static bool CheckCanCompleteAchievement(const Database::game::t_achievement& achievement);
};

struct Function {
  // The step that the player is at, the last one when all are rewarded; null where the tables have none.
  static const TBL::AchievementTable::Achievement* GetAchievement(const Database::game::t_achievement& achievement);

  // Whether `a` is listed before `b`: first what can be completed now, then what is open, then what is done.
  static bool IsBefore(const Database::game::t_achievement& a, const Database::game::t_achievement& b);
  static bool IsBefore(const auto& a, const auto& b) {
    using Conditions = ConditionFunction;
    const auto place = [](const auto& mission) {
      return std::tuple(Conditions::CheckCompleteMission(mission), !Conditions::CheckCanCompleteMission(mission),
                        mission.id);
    };
    return place(a) < place(b);
  }
};

}  // namespace UIExtension::Table::ContentsMission
