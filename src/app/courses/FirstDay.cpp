#include "app/courses/Course.h"

// From the first splash through the login, the making of a character and his lessons to a stage that is won and one
// that is lost; and from the next start back to the lobby.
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
            {"quest", "PanelButton", 2},
            {"promise", "I'll do it"},
            {"welcome", "_copyPanel", 2, "OnClickNext"},
            {"campaign", "_copyPanel", 2},
            {"stage", "_copyPanel", 2},
            {"battle", "autoBattleToggle", 2},
            {"fight", "focusButton", 6},
            {"result", "Again", 3, "OnClickNext"},
            {"second-battle", "_pauseMenuButton", 4},
            {"pause", "Leave the battle"},
            {"defeat", "Stages", 1},
            {"next-stage", "EditParty"},
            {"party", "Strongest"},
            {"strongest", "Done"},
            {"ready", "UIBackButton"},
            {"map", "UIBackButton"},
            {"evening", "Campaign"},
            {"next-day", kStartAgain},
            {"lobby-again", "Campaign"},
        },
    .isLed = true,
    .fights = true,
    .isShort = false,
});
