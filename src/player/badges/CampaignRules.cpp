/*
 * Lights the badges of stages, chapters, explorations, the mine and daily dungeons. The rules for
 * what is new list the ids that are open now and leave the comparison with what was looked at to
 * Badges::Run; the others judge the player's state and light their badge themselves.
 */
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/MonsterHunt.h"
#include "player/badges/Rules.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Stages.h"
#include "tables/CompanionMissionTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tables/TableIndex.h"

using Database::game::GameTables;
using TBL::HuntTable::ChapterInfo;
using TBL::HuntTable::MonsterHunt;
using enum ContentsConditionsAttrib;

namespace {

enum ChapterType : std::int16_t { kNormal, kHard };

int StarsOfChapter(int chapterId) {
  int stars = 0;
  for (const MonsterHunt* stage : TableIndex<&MonsterHunt::ChapterID>::Find(chapterId)) {
    stars += UIExtension::Table::MonsterHunt::Function::GetClearPoint(*stage);
  }
  return stars;
}

}  // namespace

void Set_new_CampaignOpen(const GameTables& /*player*/, BadgeState& badges) {
  using UIExtension::Table::MonsterHunt::ConditionFunction;
  constexpr std::int16_t kCampaign = 0;
  // The list is made even when it stays empty, which lights the badge for a player who has looked
  // at nothing yet.
  std::vector<int>& open = badges.open[new_campaign];
  for (const MonsterHunt* stage : TableIndex<&MonsterHunt::Hunt_Type>::Find(kCampaign)) {
    // The first stage that isn't released ends the search, so the rows have to come in the order
    // of release. One that CheckLevelLimit holds back is merely passed over.
    if (!ConditionFunction::CheckRelease(*stage)) break;
    if (!ConditionFunction::CheckLevelLimit(*stage)) open.push_back(stage->HuntGroup);
  }
}

void Set_new_CampaignOpen_hardMode(const GameTables& /*player*/, BadgeState& badges) {
  std::vector<int>& open = badges.open[new_campaign_hard];
  for (const ChapterInfo* reward : TableIndex<&ChapterInfo::ChapterType>::Find(kHard)) {
    if (std::ranges::count(open, reward->ChapterID)) continue;  // a chapter has several rewards
    // There is a front, since the reward's own row has this id. The condition is read from the
    // chapter's first row, whichever reward that is.
    const ChapterInfo& chapter = *TableIndex<&ChapterInfo::ChapterID>::Find(reward->ChapterID).front();
    if (IsChapterCleared(chapter.Clear_ChapterID)) open.push_back(chapter.ChapterID);
  }
}

void Set_new_CampaignOpen_Exploration(const GameTables& player, BadgeState& badges) {
  using TBL::CompanionMissionTable::LocalMissionTime;
  std::vector<int>& open = badges.open[new_campaign_exploration];
  for (const LocalMissionTime& mission : LocalMissionTime::Rows()) {
    const auto chapter = TableIndex<&ChapterInfo::ChapterID>::Find(mission.Clear_ChaterID);
    if (chapter.empty() || player.m_t_character->level < chapter.front()->OpenConditionLV) continue;
    if (IsChapterCleared(mission.Clear_ChaterID)) open.push_back(mission.LocalMissionID);
  }
}

void Set_Campaign_StageReward_Notify(const GameTables& player, BadgeState& badges) {
  for (const auto& [type, badge] :
       {std::pair(kNormal, campaign_normal_stagereward), {kHard, campaign_hard_stagereward}}) {
    const auto rewards = TableIndex<&ChapterInfo::ChapterType>::Find(type);
    const bool isReady = std::ranges::any_of(rewards, [&](const ChapterInfo* reward) {
      // A reward that was taken is ruled out before any stars are added up. Stages with 3, 3 and 2
      // stars make 8: enough for a reward at 8, not for one at 9.
      if (FindRow(player.m_t_hunt_stage_reward_List, &Database::game::t_hunt_stage_reward::reward_id,
                  reward->StarReward_ID)) {
        return false;
      }
      return StarsOfChapter(reward->ChapterID) >= reward->StarReward_NeedStar;
    });
    if (isReady) badges.Light(badge);
  }
}

void Set_Campaign_Exploration_Notify(const GameTables& player, BadgeState& badges) {
  const DateTime now = Global::NetworkManager()->Now();
  const auto isBack = [now](const auto& exploration) { return exploration->expire_date <= now; };
  if (std::ranges::any_of(player.m_t_companion_local_mission_List, isBack)) badges.Light(campaign_exploration_complete);
}

void Set_mineAttackCollectGold(const GameTables& player, BadgeState& badges) {
  const auto& mine = *player.m_t_infinite_dungeon;
  // The day's gold needs a cleared dungeon; an entry in invation_info lights the badge even
  // without gold.
  const bool isGoldReady = mine.clear_dungeon_id >= 1 && !mine.daily_reward;
  if (isGoldReady || !mine.invation_info.empty()) badges.Light(mineAttackCollectGold);
}

void Set_new_DailyDungeon_notify(const GameTables& player, BadgeState& badges) {
  using TBL::MonsterAssaultTable::DailyDungeon;
  const int today = Global::NetworkManager()->Now().DayOfWeek();
  for (const DailyDungeon& dungeon : DailyDungeon::Rows()) {
    // Day_type is indexed by the weekday, so both must count from the same day. On a day without a
    // dungeon for this level no list is made, and the badge stays off.
    if (!dungeon.Day_type[today] || player.m_t_character->level < dungeon.Limit_LV) continue;
    badges.open[new_dailyDungeon].push_back(dungeon.DailyDungeon_ID);
  }
}
