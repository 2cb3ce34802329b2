#include "app/courses/Course.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "server/Player.h"

#include <algorithm>

// A new player is led from his first lobby through a stage to his companions. He leaves in the middle, and begins that
// group again after the next start.
static const AddCourse tutorial({
    .name = "tutorial",
    .steps =
        {
            {"office", "OnClickNext"},
            {"again-office", kStartAgain},
            {"lobby", "_copyPanel", 0.7, "OnClickNext"},
            {"map", "_copyPanel"},
            {"stage", "_copyPanel"},
            {"result", "Again", 0.7, "OnClickNext"},
            {"menu", "_copyPanel", 0.7, "OnClickNext"},
            {"companions", "_copyPanel"},
            {"companion", "_copyPanel"},
            {"farewell", "UIBackButton", 0.7, "OnClickNext"},
        },
    .prepare =
        [](Player& player) {
          constexpr int kBattle = 1;
          using Database::game::t_tutorial_item;
          FindOrAdd(player.tables.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, kBattle).tutorial_clear =
              true;
        },
    .check =
        [] {
          constexpr int kCompanions = 3;
          const auto& groups = State().m_t_tutorial->tutorial_list;
          const bool isDone = std::ranges::any_of(
              groups, [](const auto& group) { return group->tutorial_id == kCompanions && group->tutorial_clear; });
          Expect(isDone, "The player wasn't led to his companions.");
        },
    .isLed = true,
});
