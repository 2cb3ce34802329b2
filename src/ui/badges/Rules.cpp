#include "ui/badges/Rules.h"

namespace {

enum Content {
  kCampaign = 1001,
  kHardMode = 1002,
  kExploration = 1003,
  kRequests = 1004,
  kRank = 1005,
  kDailyDungeon = 1006,
  kMineAttack = 1007,
  kSmithy = 1012
};

}  // namespace

std::span<const BadgeRule> BadgeRules() {
  using enum ContentsConditionsAttrib;
  static const BadgeRule rules[] = {
      {Set_new_CampaignOpen, {new_campaign}, {}, kCampaign},
      {Set_new_CampaignOpen_hardMode, {new_campaign_hard}, {}, kHardMode},
      {Set_new_CampaignOpen_Exploration, {new_campaign_exploration}, {}, kExploration},
      {nullptr, {new_campaign_mission}, {}, kRequests},
      {nullptr, {new_campaign_rank}, {}, kRank},
      {Set_Campaign_StageReward_Notify,
       {campaign_normal_stagereward, campaign_hard_stagereward},
       {"m_t_hunt_stage_reward_List"}},
      {Set_Campaign_Exploration_Notify, {campaign_exploration_complete}, {}},
      {nullptr, {new_smithly}, {}, kSmithy},
      {Set_new_hiddenStore, {new_hiddenStore, hiddenStore_notify}, {"m_t_hidden_shop"}},
      {Set_Achievement_Notify, {achievement_notify}, {"m_t_achievement_List", "m_t_achievement_reward_List"}},
      {Set_ContentsMisson_Daily_Notify, {contentsmission_DAILY}, {"m_t_daily_mission_List", "m_t_mission_reward_List"}},
      {Set_ContentsMisson_Weekly_Notify,
       {contentsmission_Weekly},
       {"m_t_weekly_mission_List", "m_t_mission_reward_List"}},
      {Set_Mail_Notify, {mail_notify}, {"m_t_mail_box_List"}},
      {nullptr, {new_mineAttack}, {"m_t_infinite_dungeon"}, kMineAttack},
      {Set_mineAttackCollectGold, {mineAttackCollectGold}, {"m_t_infinite_dungeon"}},
      {Set_new_DailyDungeon_notify, {new_dailyDungeon}, {"m_t_daily_dungeon"}, kDailyDungeon},
      {Set_FriendShipPointNotify, {friendship_point_notify}, {"m_t_friend_List"}},
      {Set_FriendAcceptNotify, {friendAccept_notify}, {"m_t_friend_apply_List"}},
      {LevelUpEventNotify, {levelupEvent_notify}, {"m_t_player"}},
      {LogInEventNotify, {loginEvent_notify}, {}},
  };
  return rules;
}
