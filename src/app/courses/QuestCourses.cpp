#include "app/courses/Course.h"
#include "protocol/PlayerState.h"
#include "protocol/Quests.h"
#include "server/ComeFar.h"

#include <algorithm>

// A quest is offered, done and rewarded, and the next one follows.
static const AddCourse quests({
    .name = "quests",
    .steps =
        {
            {"offer", "PanelButton"},
            {"offer-end", "I'll do it"},
            {"lobby", "Campaign"},
            {"map", "Crabs for breakfast"},
            {"stage", "Start"},
            {"thanks", "Thank you!"},
            {"next-offer", "PanelButton"},
        },
    .prepare = [](Player&) {},
    .check =
        [] {
          const auto& quests = State().m_t_quest_List;
          Expect(std::ranges::any_of(quests, [](const auto& quest) { return quest->is_reward; }), "No quest is done.");
        },
    .isLed = true,
});

// What was done is taken, and a mission leads to its place.
static const AddCourse missions({
    .name = "missions",
    .steps =
        {
            {"lobby", "Missions"},
            {"daily", "Claim"},
            {"taken", "Week"},
            {"weekly", "Go"},
            {"campaign", "UIBackButton"},
        },
    .prepare = ComeFar,
    .check =
        [] {
          constexpr int kBefore = 1;  // that had been taken
          const auto taken = std::ranges::count_if(State().m_t_daily_mission_List,
                                                   [](const auto& mission) { return mission->is_reward; });
          Expect(taken > kBefore, "What a mission brings wasn't taken.");
        },
});
