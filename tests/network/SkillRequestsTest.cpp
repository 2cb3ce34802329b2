/*
 * Checks the calls that the skill requests send and that their callers hear a plain true or false.
 */
#include "tests/network/RequestTable.h"

using SkillRequestsTest = RequestTableTest;

TEST_F(SkillRequestsTest, EachAsksForWhatItIsNamedAfter) {
  // Arguments differ within a row so that a swap would show. The -1 must arrive with its sign, and
  // 1 shifted left by 40, which is 1099511627776, only survives if the item's id stays 64 bits
  // wide all the way.
  Check({
      {[](auto& network, auto hear) { network.RequestSkillPresetChange(3, hear, hear); }, "CharacterSkillGroupChange 3",
       "true", "false"},
      {[](auto& network, auto hear) { network.RequestSkillChange(-1, 5, 6, hear, hear); },
       "CharacterSkillChange -1 5 6", "true", "false"},
      {[](auto& network, auto hear) { network.RequestItemSkillUpgrade(1LL << 40, 6, hear, hear); },
       "ItemSkillUpgrade 1099511627776 6", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCharacterSkillUpgrade(6, hear, hear); }, "CharacterSkillUpGrade 6",
       "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionSkillUpgrade(7, 6, hear, hear); },
       "CompanionSkillUpGrade 7 6", "true", "false"},
      {[](auto& network, auto hear) { network.RequestCompanionSkillMaxUpgrade(7, 6, hear, hear); },
       "CompanionSkillMaxUpGrade 7 6", "true", "false"},
  });
}
