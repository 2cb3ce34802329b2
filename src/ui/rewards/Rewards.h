#pragma once
#include "protocol/Mail.h"
#include "tables/AchievementTable.h"
#include "tables/GuildRaidTable.h"
#include "tables/HuntTable.h"
#include "tables/MissionTable.h"
#include "tables/MonsterTable.h"
#include "tables/QuestTable.h"
#include "tables/TutorialInfoTable.h"
#include "ui/rewards/RewardItemCollection.h"

// What the rows of quests, missions, achievements, tutorials, stages and raids promise.
RewardItemCollection GetRewardCollection(const TBL::QuestTable::QuestTable& tbl_quest);
RewardItemCollection GetRewardCollection(const TBL::TutorialInfoTable::Tutorial& tbl_tutorial);
RewardItemCollection GetRewardCollection(const TBL::MissionTable::Mission& tbl_mission);
RewardItemCollection GetRewardCollection(const TBL::MissionTable::MissionReward& tbl_missionReward);
RewardItemCollection GetRewardCollection(const TBL::AchievementTable::Achievement& tbl_achievement);
RewardItemCollection GetRewardCollection(const TBL::GuildRaidTable::GuildRaidTable& tbl_guild_raid);
// What the raids against a monster give beside money, one of each.
RewardItemCollection GetRewardCollection(const TBL::MonsterTable::Monster& tbl_monster);
// With what it may drop for the character who is signed in: these have no amounts.
RewardItemCollection GetRewardCollection(const TBL::HuntTable::MonsterHunt& tbl_hunt);

// A mail of the game has no texts of its own: those of its kind stand in.
namespace UIExtension::Table::MailBox {

struct Function {
  using Mail = Database::game::t_mail_box;
  static std::string GetMailTitle(const Mail& mail);
  static std::string GetMailContents(const Mail& mail);
  static std::string GetMailSender(const Mail& mail);
  static RewardItemCollection GetMailBoxItems(const Mail& mail);
  // Of all whose attachments haven't been taken.
  static RewardItemCollection GetMailBoxItems(const List<std::shared_ptr<Mail>>& mails);
};

}  // namespace UIExtension::Table::MailBox
