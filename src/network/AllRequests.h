#pragma once
#include "network/requests/ChallengeRequests.h"
#include "network/requests/CharacterRequests.h"
#include "network/requests/CompanionBattleRequests.h"
#include "network/requests/CompanionRequests.h"
#include "network/requests/DailyDungeonRequests.h"
#include "network/requests/FriendRequests.h"
#include "network/requests/GuildBattleRequests.h"
#include "network/requests/GuildRequests.h"
#include "network/requests/ItemRequests.h"
#include "network/requests/MailRequests.h"
#include "network/requests/MatchRequests.h"
#include "network/requests/MineAttackRequests.h"
#include "network/requests/MonsterDenRequests.h"
#include "network/requests/PartyRaidRequests.h"
#include "network/requests/QuestRequests.h"
#include "network/requests/ShopRequests.h"
#include "network/requests/SingleGameRequests.h"
#include "network/requests/SkillRequests.h"
#include "network/requests/SmithyRequests.h"
#include "network/requests/TutorialRequests.h"

// What is asked of the game server. Each request ends in one of its callbacks or in a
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
