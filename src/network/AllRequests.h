#pragma once
#include "network/ChallengeRequests.h"
#include "network/CharacterRequests.h"
#include "network/CompanionBattleRequests.h"
#include "network/CompanionRequests.h"
#include "network/DailyDungeonRequests.h"
#include "network/FriendRequests.h"
#include "network/GuildBattleRequests.h"
#include "network/GuildRequests.h"
#include "network/ItemRequests.h"
#include "network/MailRequests.h"
#include "network/MatchRequests.h"
#include "network/MineAttackRequests.h"
#include "network/MonsterDenRequests.h"
#include "network/PartyRaidRequests.h"
#include "network/QuestRequests.h"
#include "network/ShopRequests.h"
#include "network/SingleGameRequests.h"
#include "network/SkillRequests.h"
#include "network/SmithyRequests.h"
#include "network/TutorialRequests.h"

// What screens ask of the game server, as operations of its manager. Each request ends in one of its callbacks or in a
// message to the player; one that is made while another runs is dropped.
struct AllRequests : CharacterRequests,
                     ShopRequests,
                     CompanionRequests,
                     SkillRequests,
                     QuestRequests,
                     ItemRequests,
                     SmithyRequests,
                     GuildRequests,
                     GuildBattleRequests,
                     FriendRequests,
                     MailRequests,
                     SingleGameRequests,
                     MineAttackRequests,
                     PartyRaidRequests,
                     MonsterDenRequests,
                     MatchRequests,
                     ChallengeRequests,
                     TutorialRequests,
                     DailyDungeonRequests,
                     CompanionBattleRequests {};
