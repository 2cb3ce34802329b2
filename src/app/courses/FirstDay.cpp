#include "app/courses/Course.h"

// From the first splash through the login and the making of a character to a stage that is won and one that is lost;
// and from the next start back to the lobby.
static const AddCourse firstDay({
    .name = "first-day",
    .steps =
        {
            {"login", "Sign in"},
            {"start", "Play"},
            {"characters", "Create"},
            {"making", "_createButtonUIModule"},
            {"character", "Set sail"},
            {"lesson", "OnClickNextTalk", 2},
            {"learned", "To the harbour", 0.7, "MeleeAttackButtons"},
            {"lobby", "Campaign", 2},
            {"campaign", "Crabs for breakfast"},
            {"stage", "EditParty"},
            {"party", "Strongest"},
            {"strongest", "Done"},
            {"ready", "Start"},
            {"battle", "autoBattleToggle", 2},
            {"fight", "focusButton", 6},
            {"result", "Again", 3},
            {"second-battle", "_pauseMenuButton", 4},
            {"pause", "Leave the battle"},
            {"defeat", "Stages", 1},
            {"next-stage", "UIBackButton"},
            {"map", "UIBackButton"},
            {"evening", "Campaign"},
            {"next-day", kStartAgain},
            {"lobby-again", "Campaign"},
        },
    .isLed = true,
    .fights = true,
    .isShort = false,
});
