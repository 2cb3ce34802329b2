#pragma once
#include "player/badges/Badges.h"

// The rules run after nearly every answer of the server: they find rows by key or with TableIndex, and stop at the
// first one that decides. Rules.cpp says what each is for and when it runs.

// CampaignRules.cpp
FindBadges Set_new_CampaignOpen, Set_new_CampaignOpen_hardMode, Set_new_CampaignOpen_Exploration,
    Set_Campaign_StageReward_Notify, Set_Campaign_Exploration_Notify, Set_mineAttackCollectGold,
    Set_new_DailyDungeon_notify;

// EquipmentRules.cpp
FindBadges Set_new_Character_Equipments, Set_Character_Equipments_Notify, Set_ManufactureItem_Notify;

// GrowthRules.cpp
FindBadges Set_Companion_Notify, Set_Character_Skill_Notify;

// ProgressRules.cpp
FindBadges Set_new_hiddenStore, Set_Achievement_Notify, Set_ContentsMisson_Daily_Notify,
    Set_ContentsMisson_Weekly_Notify, Set_Mail_Notify, Set_FriendShipPointNotify, Set_FriendAcceptNotify,
    LevelUpEventNotify, LogInEventNotify;
