#include "app/courses/Course.h"
#include "protocol/Collection.h"
#include "protocol/PlayerState.h"
#include "server/Player.h"

// A stage is won, and the next one opens.
static const AddCourse stage({
    .name = "stage",
    .steps =
        {
            {"lobby", "Campaign"},
            {"map", "Crabs for breakfast"},
            {"stage", "Start"},
            {"result", "Stages"},
            {"next-stage", "UIBackButton"},
        },
    .prepare = [](Player& player) { player.Give(kGoldItem, 1000); },
    .check = [] { Expect(!State().m_t_dictionary_hunt_List.empty(), "The stage that was won doesn't count."); },
});
