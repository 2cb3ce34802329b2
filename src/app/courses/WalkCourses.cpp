#include "app/courses/Course.h"
#include "server/ComeFar.h"
#include "server/Player.h"

// Walks of somebody who has come far, by the screens that no other course needs.

namespace {

void WinEverything(Player& player) {
  ComeFar(player);
  WinStages(player, 20205);
}

const AddCourse harbourWalk({
    .name = "walk-harbour",
    .steps = {{"lobby", "ButtonList[0]"},
              {"who", "OnRemoveSelf"},
              {"lobby-1", "ButtonList[2]"},
              {"options", "Sound"},
              {"sound", "OnRemoveSelf"},
              {"lobby-2", "ButtonList[1]"},
              {"mails", "MailListElement"},
              {"mail", "OnRemoveSelf"},
              {"mails-again", "OnRemoveSelf"},
              {"lobby-3", "Events"},
              {"events", "LevelUpEventModule"},
              {"level-rewards", "OnRemoveSelf"},
              {"lobby-4", "_pageShortCut_ButtonUIModule"},
              {"menu", "Quests"},
              {"quests", "QuestElement"},
              {"quest", "OnRemoveSelf"},
              {"quests-again", "_detailViewerButton", 2},
              {"viewer", "close", 1.5},
              {"quests-done", "Done"},
              {"menu-again", "_pageShortCut_ButtonUIModule"},
              {"menu-2", "Feats"},
              {"feats", "UIBackButton"},
              {"lobby-5", "Missions"},
              {"missions", "_accumulateRewardButtonUIModules"},
              {"chest", "Ship's Biscuit"},
              {"tooltip", "ItemToolTipWidget"},
              {"chest-again", "OnRemoveSelf"},
              {"missions-again", "UIBackButton"}},
    .prepare = ComeFar,
});

const AddCourse gearWalk({
    .name = "walk-gear",
    .steps = {{"lobby", "_pageShortCut_ButtonUIModule"},
              {"menu", "Hero"},
              {"hero", "Gems"},
              {"gems", "_characterEquipmentToggleElements[0]"},
              {"gem", "close"},
              {"gems-again", "_pageShortCut_ButtonUIModule"},
              {"menu-1", "Companions"},
              {"companions", "Train"},
              {"pelka", "Gear"},
              {"her-gear", "_managedSocketItemButtonUIModule"},
              {"her-gem", "OnRemoveSelf"},
              {"her-gear-again", "UIBackButton"},
              {"companions-again", "UIBackButton"},
              {"lobby-2", "Arena"},
              {"arena", "EquipmentChangeUIModule"},
              {"presets", "Skills"},
              {"skill-presets", "OnRemoveSelf"},
              {"arena-again", "_pageShortCut_ButtonUIModule"},
              {"menu-2", "Bag"},
              {"bag", "Gems"},
              {"gems-to-sell", "Sell"},
              {"how-many", "Cancel"},
              {"bag-again", "UIBackButton"}},
    .prepare = ComeFar,
});

const AddCourse campaignWalk({
    .name = "walk-campaign",
    .steps = {{"lobby", "Campaign"},
              {"map", "What eats the light"},
              {"stage", "EditParty"},
              {"party", "Potions"},
              {"potions", "Take them"},
              {"party-again", "OnRemoveSelf"},
              {"stage-2", "Drowned Sailor"},
              {"monster", "OnRemoveSelf"},
              {"stage-again", "_campaignStageRewardElement"},
              {"chest", "OnRemoveSelf"},
              {"map-3", "Hard"},
              {"hard", "Hunts"},
              {"hunts", "Other missions"},
              {"hunts-2", "Other missions"},
              {"hunts-3", "Other missions"},
              {"hunts-4", "Other missions"},
              {"price", "OnRemoveSelf"},
              {"hunts-again", "Explore"},
              {"places", "Mussel banks"},
              {"place", "Party"},
              {"who-goes", "OnRemoveSelf"},
              {"places-again", "Ranking"},
              {"ranking", "Rewards"},
              {"rewards", "ButtonList"},
              {"ranking-again", "UIBackButton"}},
    .prepare = WinEverything,
});

const AddCourse dungeonWalk({
    .name = "walk-dungeons",
    .steps = {{"lobby", "Dungeons"},
              {"dungeons", "Mine"},
              {"mine", "Floor 7"},
              {"floor", "Start"},
              {"mined", "Daily"},
              {"daily", "The wreck of the Constance"},
              {"wreck", "Start"},
              {"found", "Den"},
              {"den", "UIBackButton"}},
    .prepare = WinEverything,
});

const AddCourse arenaWalk({
    .name = "walk-arena",
    .steps = {{"lobby", "Arena"},
              {"halls", "Duels"},
              {"duels", "Ranks"},
              {"ranks", "Rewards"},
              {"rewards", "Leagues"},
              {"leagues", "ButtonList[3]"},
              {"duels-again", "Trials"},
              {"trials", "To the rounds"},
              {"rounds", "_buttonUIModule"},
              {"party", "OnRemoveSelf"},
              {"rounds-again", "OnRemoveSelf"},
              {"trials-again", "League"},
              {"league", "Rewards"},
              {"weekly", "OnRemoveSelf"},
              {"league-again", "Opponents"},
              {"opponents", "Change"},
              {"three", "OnRemoveSelf"},
              {"opponents-again", "Record"},
              {"record", "OnRemoveSelf"},
              {"opponents-3", "OnRemoveSelf"},
              {"league-3", "UIBackButton"}},
    .prepare = WinEverything,
});

}  // namespace
