/*
 * Hands out the request families: Requests<Family>() returns the network manager's one AllRequests
 * object, seen as the base that the caller names.
 */
#include "network/AllRequests.h"

#include "network/NetworkManager.h"

template <class Family>
Family& Requests() {
  return *Global::NetworkManager()->requests_;
}

// The template's body is in this source file, so other files link against these instantiations. A
// family that is new to AllRequests needs its own line too.
template AllRequests& Requests();
template ChallengeRequests& Requests();
template CharacterRequests& Requests();
template CompanionBattleRequests& Requests();
template CompanionRequests& Requests();
template DailyDungeonRequests& Requests();
template FriendRequests& Requests();
template GuildBattleRequests& Requests();
template GuildRequests& Requests();
template ItemRequests& Requests();
template MailRequests& Requests();
template MatchRequests& Requests();
template MineAttackRequests& Requests();
template MonsterDenRequests& Requests();
template PartyRaidRequests& Requests();
template QuestRequests& Requests();
template ShopRequests& Requests();
template SingleGameRequests& Requests();
template SkillRequests& Requests();
template SmithyRequests& Requests();
template TutorialRequests& Requests();
