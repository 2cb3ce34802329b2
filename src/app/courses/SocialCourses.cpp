#include "app/courses/Course.h"
#include "core/Global.h"
#include "multiplayer/ChatManager.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "server/Player.h"

// Somebody speaks in the harbour; the player looks at him, whispers with him, and hears an answer.
static const AddCourse chat({
    .name = "chat",
    .steps =
        {
            {.screen = "lobby", .touch = "_panel_ButtonUIModule"},
            {.screen = "harbour", .touch = "_InputField", .types = "Good evening! 😀"},
            {.screen = "line", .touch = "_send_ButtonUIModule"},
            {.screen = "answer", .touch = "_other_ChatMessageElement"},
            {.screen = "card", .touch = "Look at"},
            {.screen = "profile", .touch = "Gear", .stay = 2},
            {.screen = "gear", .touch = "UIBackButton"},
            {.screen = "lobby-again", .touch = "_panel_ButtonUIModule"},
            {.screen = "harbour-again", .touch = "_other_ChatMessageElement"},
            {.screen = "card-again", .touch = "Whisper"},
            {.screen = "whisper", .touch = "_InputField", .types = "Are you coming along?"},
            {.screen = "question", .touch = "_send_ButtonUIModule"},
            {.screen = "whispers", .touch = "_other_ChatMessageElement"},
            {.screen = "friend", .touch = "Be friends"},
            {.screen = "end", .touch = "_close_ButtonUIModule"},
        },
    .prepare = [](Player&) {},
    .check =
        [] {
          const auto& whispers = Global::ChatManager()->WhisperChatMessageDictionary();
          Expect(whispers.size() == 1 && whispers.begin()->second->_chatMessages.size() >= 2,
                 "The whisper wasn't answered.");
          Expect(!State().m_t_friend_List.empty(), "The player has found no friend.");
        },
});

// Friends are found and given gifts; what they send back lies in the mails.
static const AddCourse friends({
    .name = "friends",
    .steps =
        {
            {"lobby", "ButtonList[3]"},
            {"friends", "Meet people"},
            {"people", "Be friends"},
            {"asked", "Requests"},
            {"requests", "Accept"},
            {"accepted", "My friends"},
            {"gifts", "Gifts for all"},
            {"given", "OnRemoveSelf", 1},
            {"mails", "ButtonList[1]"},
            {"all-mails", "Take everything"},
            {"taken", "Delete all", 4},
            {"sure", "OK"},
            {"empty", "OnRemoveSelf"},
        },
    .prepare = [](Player& player) { player.GiveExperience(500); },
    .check =
        [] {
          Expect(State().m_t_friend_List.size() >= 2 && State().m_t_player->friendship_point >= 20,
                 "The gifts weren't returned.");
        },
});
