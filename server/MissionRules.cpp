/*
 * Keeps daily and weekly missions, their chests and the achievements, from the offer through the
 * counting to the reward. OfferMissions fills the lists at the start of a day, and CountDuty then
 * raises the progress of every record whose type fits the duty reported. The Take functions and
 * OpenChest compare that progress with the tables, note what was taken and pay it out through
 * Player::Give. Missions lose their progress when they begin anew, while achievements keep theirs.
 */
#include "base/DayNumber.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/AchievementTable.h"
#include "tables/MissionTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::AchievementTable::Achievement;
using TBL::MissionTable::Mission;
using enum GameSlice::eMissionCategoryType;
using enum GameSlice::eDutiesType;

// ---- What there is to do

// Those of a category begin anew, and its chests are full again.
template <class Record>
static void BeginMissions(Player& player, RowList<Record>& missions, GameSlice::eMissionCategoryType category) {
  missions = {};
  // The record lists the chests already opened in this category; OpenChest makes a new one when
  // needed.
  Remove(player.tables.m_t_mission_reward_List, &t_mission_reward::category, static_cast<int>(category));
  for (const Mission& row : player.data.All<Mission>()) {
    if (row.Mission_Type != static_cast<int>(category)) continue;
    Record& mission = Add(missions, &Record::id, row.Mission_ID);
    mission.type = row.Mission_Check_Type;
    mission.objective_quantity = row.Objective_quantity;
  }
}

// Counted from Monday on, as the calendar's first day was one.
static std::int64_t WeekOf(DateTime day) { return day.Ticks() / TimeSpan::kTicksPerDay / 7; }

// lastDay is the day of the previous offer, 0 for a player who never had one. The caller must not
// store today's date before this call, or no week would ever seem to have ended.
void Player::OfferMissions(int lastDay) {
  BeginMissions(*this, tables.m_t_daily_mission_List, MISSION_CATEGORY_DAILY);
  // From a Sunday to the Monday after it the week changes, from a Monday to the Saturday after it
  // it doesn't.
  const bool isOfThisWeek = lastDay > 0 && WeekOf(FromDayNumber(lastDay)) == WeekOf(now);
  if (!isOfThisWeek) BeginMissions(*this, tables.m_t_weekly_mission_List, MISSION_CATEGORY_WEEKLY);
  // A new player gets weekly missions too, but has no past week to be paid for.
  if (!isOfThisWeek && lastDay > 0) {
    PayForRank();
    PayForDuels();
  }
  for (const Achievement& row : data.All<Achievement>()) {
    // Found again rather than replaced, so the count lives on. Rows of one group share this single
    // record.
    FindOrAdd(tables.m_t_achievement_List, &t_achievement::group_id, row.AchievementGroup).type = row.Achievement_type;
  }
}

// Nothing counts before the player can take its reward.
void Player::CountDuty(GameSlice::eDutiesType duty, int count) {
  const auto type = static_cast<int>(duty);
  const auto countIn = [&](const auto& missions) {
    for (const auto& mission : missions) {
      const bool isOpen = data.Get<Mission>(mission->id).Need_lv <= tables.m_t_character->level;
      if (mission->type != type || mission->is_reward || !isOpen) continue;
      // Held at the objective: 8 of 10 and 5 more make 10.
      mission->next_quantity = std::min(mission->next_quantity + count, mission->objective_quantity);
    }
  };
  countIn(tables.m_t_daily_mission_List);
  countIn(tables.m_t_weekly_mission_List);
  for (const auto& achievement : tables.m_t_achievement_List) {
    // Not held at a limit, as later steps of the group go on with the same count. The level is
    // asked for only when the reward is taken.
    if (achievement->type == type) achievement->next_quantity += count;
  }
}

void Player::CountLevel() {
  constexpr int kOfLevel = 0;
  for (const auto& achievement : tables.m_t_achievement_List) {
    // Set rather than added to, so Settle can call this as often as it likes.
    if (achievement->type == kOfLevel) achievement->next_quantity = tables.m_t_character->level;
  }
}

// ---- What it brings

template <class Record>
static void TakeMission(Player& player, RowList<Record>& missions, int id) {
  Record& mission = Get(missions, &Record::id, id, Code::GAME_TABLE_NO_MISSION);
  if (mission.is_reward) throw Refusal{Code::GAME_MISSION_REWARD_ALREADY};
  if (mission.next_quantity < mission.objective_quantity) throw Refusal{Code::GAME_MISSION_NEXT_QUANTITY_SHORTAGE};
  // Set before the gifts, because Give may call CountDuty, which passes over missions already
  // rewarded.
  mission.is_reward = true;
  const Mission& row = player.data.Get<Mission>(id);
  player.Give(kGoldItem, row.RewardGold);
  player.Give(kCashItem, row.RewardCash);
  player.Give(kStaminaItem, row.RewardStamina);
  player.GiveExperience(row.Reward_EXP);
  player.Give(row.RewardItem, row.RewardQuntity);
}

// Whatever isn't weekly is looked up among the daily ones. The duty is counted after the reward,
// so a refused mission doesn't help those that ask for finished ones.
static void TakeMission(Player& player, const MissionReward::In& in) {
  if (in.mission_type == MISSION_CATEGORY_WEEKLY) {
    TakeMission(player, player.tables.m_t_weekly_mission_List, in.id);
    player.CountDuty(DUTIES_WEEKLY_MISSION_CLEAR);
  } else {
    TakeMission(player, player.tables.m_t_daily_mission_List, in.id);
    player.CountDuty(DUTIES_DAILY_MISSION_CLEAR);
  }
}

static void OpenChest(Player& player, int id) {
  const auto* const row = player.data.Find<TBL::MissionTable::MissionReward>(id);
  if (!row) throw Refusal{Code::GAME_TABLE_NO_MISSION_REWARD};
  const auto done = [](const auto& missions) {
    // Only missions whose reward was taken count; one that is merely complete doesn't.
    return std::ranges::count_if(missions, [](const auto& mission) { return mission->is_reward; });
  };
  const bool isDaily = row->MissionCategory == static_cast<int>(MISSION_CATEGORY_DAILY);
  const auto count = isDaily ? done(player.tables.m_t_daily_mission_List) : done(player.tables.m_t_weekly_mission_List);
  if (count < row->NeedCount) throw Refusal{Code::GAME_MISSION_NEXT_QUANTITY_SHORTAGE};
  auto& taken = FindOrAdd(player.tables.m_t_mission_reward_List, &t_mission_reward::category, row->MissionCategory).ids;
  // The ids disappear with their category in BeginMissions, which is what lets a chest be opened
  // again.
  if (std::ranges::count(taken, id) > 0) throw Refusal{Code::GAME_MISSION_REWARD_ALREADY};
  taken.Items().push_back(id);
  player.Give(row->Item_ID, row->Item_Quantity);
}

// The steps of a group come one after the other.
static void TakeAchievement(Player& player, int id) {
  auto& taken = player.tables.m_t_achievement_reward_List;
  const auto isTaken = [&taken](int step) { return Find(taken, &t_achievement_reward::id, step) != nullptr; };
  const Achievement* const row = player.data.Find<Achievement>(id);
  if (!row) throw Refusal{Code::GAME_TABLE_NO_ACHIEVEMENT};
  if (isTaken(id)) throw Refusal{Code::GAME_ACHIEVEMENT_REWARD_ALREADY};
  if (row->Need_lv > player.tables.m_t_character->level) throw Refusal{Code::GAME_ACHIEVEMENT_LEVEL_SHORTAGE};
  const auto& achievement = Get(player.tables.m_t_achievement_List, &t_achievement::group_id, row->AchievementGroup,
                                Code::GAME_ACHIEVEMENT_EMPTY);
  // Looks backwards along the chain: a row that names this one as its next must have been taken.
  // The first step has no such row and is free.
  const bool isTooEarly = std::ranges::any_of(player.data.All<Achievement>(), [&](const Achievement& step) {
    return step.NextAchievement == id && !isTaken(step.Achievement_ID);
  });
  // The count isn't used up. If two steps want 10 and 30, a count of 30 pays for both, one after
  // the other.
  if (isTooEarly || achievement.next_quantity < row->Achievement_quantity) {
    throw Refusal{Code::GAME_ACHIEVEMENT_NEXT_QUANTITY_SHORTAGE};
  }
  Add(taken, &t_achievement_reward::id, id);
  player.Give(kGoldItem, row->Reward_gold);
  player.Give(kCashItem, row->Reward_cash);
  // Items and quantities run in parallel, and Give passes over places with a zero.
  for (std::size_t i = 0; i < row->Reward_item.size(); ++i) player.Give(row->Reward_item[i], row->Reward_quantity[i]);
}

const AddRules rules{
    On<MissionReward>([](Player& player, const auto& in, auto&) { TakeMission(player, in); }),
    On<MissionProgressReward>([](Player& player, const auto& in, auto&) { OpenChest(player, in.id); }),
    On<AchievementReward>([](Player& player, const auto& in, auto&) { TakeAchievement(player, in.id); }),
};

// Some missions are done, others under way, and a group of achievements is complete.
static void ComeFarInMissions(Player& player) {
  // Has to come first, since CountDuty only raises missions and achievements that are already in
  // the lists.
  player.Settle();  // the day begins
  for (const auto& [duty, count] : {std::pair(DUTIES_CLEAR_CAMPAIGN_NORMAL, 12),
                                    {DUTIES_MONSTER_HUNT, 620},
                                    {DUTIES_ITEM_GET_ENCHANT, 8},
                                    {DUTIES_CHARACTER_SKILL_UPGRADE, 1}}) {
    player.CountDuty(duty, count);
  }
  constexpr int kDone = 102, kSkill = 1501;
  // Throws like any request if the objective isn't reached, so the counts above have to cover this
  // mission and the achievement below.
  TakeMission(player, player.tables.m_t_daily_mission_List, kDone);
  TakeAchievement(player, kSkill);
}
const AddLateState late(ComeFarInMissions);
