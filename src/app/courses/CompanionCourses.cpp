#include "app/courses/Course.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Companions.h"
#include "protocol/PlayerState.h"
#include "server/Player.h"

#include <stdexcept>

// A companion is summoned, fed, equipped, promoted and taught, and goes hunting.
static const AddCourse companions({
    .name = "companions",
    .steps =
        {
            {"lobby", "Companions"},
            {"roster", "Torrel"},
            {"to-call", "Call"},
            {"light", "CompanionSummonEventWidget", 4.5},
            {"called", "CompanionSummonEventWidget"},
            {"there", "Train"},
            {"about", "Level"},
            {"food", "Give"},
            {"fed", "Gear"},
            {"gear", "Simple Belt"},
            {"belt", "Make and wear", 2},
            {"worn", "Promote"},
            {"promoted", "Skills"},
            {"skills", "Max"},
            {"taught", "UIBackButton"},
            {"roster-again", "UIBackButton"},
        },
    .prepare =
        [](Player& player) {
          player.GiveExperience(15'500);
          player.Give(kGoldItem, 100'000);
        },
    .check =
        [] {
          for (const auto& companion : Global::DataManager()->GameDataTable()->m_t_companion_List) {
            if (companion->character_id == 105 && companion->promotion_level == 1) return;
          }
          throw std::runtime_error("Torrel wasn't promoted.");
        },
});
