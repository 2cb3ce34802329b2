#include "app/courses/Course.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Companions.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "server/ComeFar.h"

#include <stdexcept>

// All five rounds of a challenge, one after the other.
static const AddCourse trials({
    .name = "trials",
    .steps =
        {
            {"lobby", "Arena"},
            {"arena", "Trials"},
            {"entrance", "To the rounds"},
            {"round-1", "Fight"},
            {"won-1", "Continue"},
            {"round-2", "Fight"},
            {"won-2", "Continue"},
            {"round-3", "Fight"},
            {"won-3", "Continue"},
            {"round-4", "Fight"},
            {"won-4", "Continue"},
            {"round-5", "Fight"},
            {"won-5", "Continue"},
            {"all-won", "Go on"},
            {"entrance-again", "UIBackButton"},
        },
    .prepare = ComeFar,
    .check =
        [] {
          constexpr int kWon = 100 + 200 + 300 + 400 + 500;
          if (Global::DataManager()->GameDataTable()->m_t_player->gold >= 1'000'000 + kWon) return;
          throw std::runtime_error("The rounds that were won brought nothing.");
        },
});

// The companions fight, and what they win can be taken.
static const AddCourse league({
    .name = "league",
    .steps =
        {
            {"lobby", "Arena"},
            {"arena", "League"},
            {"standing", "Opponents"},
            {"opponents", "Fight"},
            {"result", "Go on"},
            {"opponents-again", "OnRemoveSelf"},
            {"standing-again", "UIBackButton"},
        },
    .prepare = ComeFar,
    .check =
        [] {
          const auto& league = *Global::DataManager()->GameDataTable()->m_t_companion_battle;
          if (league.win + league.draw + league.lose == 1) return;
          throw std::runtime_error("The battle doesn't count.");
        },
});
