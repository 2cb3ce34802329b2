/*
 * Sends companions on timed missions and rewards them afterwards. Send stores the party, its power
 * and its time of return under the area's number. Receive finds the mission by that number,
 * charges for time that is cut short, removes the record and draws the rewards. An area has one
 * mission at a time, and a companion takes part in one at a time.
 */
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Rewards.h"
#include "server/ComeFar.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/CompanionMissionTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::CompanionMissionTable::LocalMissionTime;

static void Send(Player& player, int area, const List<int>& companions) {
  const auto* const row = player.data.Find<LocalMissionTime>(area);
  // An unknown area and an empty party get the same refusal.
  if (!row || companions.empty()) throw Refusal{Code::GAME_COMPANION_LOCAL_MISSION_EMPTY};
  if (!player.HasClearedChapter(row->Clear_ChaterID)) throw Refusal{Code::GAME_HUNT_NOT_CLEAR_HUNT};
  if (std::ssize(companions) > row->Companion_max) throw Refusal{Code::GAME_COMPANION_LOCAL_MISSION_BIG_COUNT};
  auto& missions = player.tables.m_t_companion_local_mission_List;
  int power = 0;
  for (const int id : companions) {
    const t_companion& companion =
        Get(player.tables.m_t_companion_List, &t_companion::character_id, id, Code::GAME_COMPANION_NONEXISTENT);
    // The product comes before the division: a power of 100 counts as 125, while 5 / 4 worked out
    // first would be 1 in integers and add nothing.
    power += PowerOf(companion) * 5 / 4;  // as the strongest kind: nobody misses a reward that his client has promised
    const auto isAway = [id](const auto& mission) { return std::ranges::count(mission->selected_character_ids, id); };
    // The first test finds an id named twice in this request, where the count includes the id
    // itself; the second finds a companion who is away on another mission.
    if (std::ranges::count(companions, id) > 1 || std::ranges::any_of(missions, isAway)) {
      throw Refusal{Code::GAME_COMPANION_LOCAL_MISSION_RUN};
    }
  }
  if (Find(missions, &t_companion_local_mission::mission_id, area)) {
    throw Refusal{Code::GAME_COMPANION_LOCAL_MISSION_ALREADY};
  }
  t_companion_local_mission& mission = Add(missions, &t_companion_local_mission::mission_id, area);
  mission.selected_character_ids = std::vector<int>(companions.begin(), companions.end());
  mission.expire_date = player.now + TimeSpan(row->Default_time * TimeSpan::kTicksPerSecond);
  // Fixed at the start: Receive compares this number, so changes to the companions during the
  // mission don't alter the reward.
  mission.companion_power = power;
  player.CountDuty(GameSlice::eDutiesType::DUTIES_LOCAL_MISSION_RUN);
}

// The price falls with the time that is left.
static void PayForReturn(Player& player, TimeSpan left) {
  // With a price of 10 for every 60 seconds, 90 seconds left cost 10 * 90 / 60 = 15, rounded to a
  // whole number. An interval of 0 or less can't be divided by, and then nothing is charged.
  const int interval = player.Weight("CompanianMission_CashDecreaseInterval_Value");
  const int price = player.Weight("CompanianMission_CashDecreaseCount_Value");
  if (interval > 0)
    player.Pay(2, std::lrint(static_cast<float>(price) * static_cast<float>(left.TotalSeconds()) /
                             static_cast<float>(interval)));
}

static void Receive(Player& player, const CompanionLocalMissionDone::In& in, CompanionLocalMissionDone::Out& out) {
  auto& missions = player.tables.m_t_companion_local_mission_List;
  // A copy and not a reference, because the record is removed below while its power is still
  // needed for the rewards.
  const t_companion_local_mission mission =
      Get(missions, &t_companion_local_mission::mission_id, in.mission_id, Code::GAME_COMPANION_LOCAL_MISSION_EMPTY);
  const TimeSpan left = mission.expire_date - player.now;
  // Once the time is up nothing is charged, even if the client asked for an immediate return.
  if (left.Ticks() > 0) {
    if (!in.completed_immediately) throw Refusal{Code::GAME_COMPANION_LOCAL_MISSION_NO_TIME};
    PayForReturn(player, left);
  }
  Remove(missions, &t_companion_local_mission::mission_id, in.mission_id);
  const auto& row = player.data.Get<LocalMissionTime>(in.mission_id);
  // The upper bound is exclusive, hence the + 1: for 10 to 20 the draw is Between(10, 21).
  out.reward_gold = player.random.Between(row.Reward_Gold_min, row.Reward_Gold_max + 1);
  player.Give(kGoldItem, out.reward_gold);
  out.drop_list = player.DropFrom(row.Reward_DropGroupID);
  for (std::size_t i = 0; i < row.PowerReward_ItemID.size(); ++i) {
    const int item = row.PowerReward_ItemID[i];
    // An id of 0 or less is an empty place. Each condition that is met pays, not just the highest:
    // a power of 300 against 100, 200 and 400 brings the first two rewards.
    if (item <= 0 || mission.companion_power < row.PowerReward_ConditionPower[i]) continue;
    const int count = player.random.Between(row.PowerReward_quantity_min[i], row.PowerReward_quantity_max[i] + 1);
    Add(out.drop_item_list, &GameSlice::RewardItem::item_id, item).item_count = count;
    player.Give(item, count);
  }
}

static void ExploreForLong(Player& player) {
  t_companion_local_mission& mission =
      Add(player.tables.m_t_companion_local_mission_List, &t_companion_local_mission::mission_id, 2);
  mission.selected_character_ids = std::vector{102, 104};
  // 4520 seconds are 1 hour, 15 minutes and 20 seconds.
  mission.expire_date = player.now + TimeSpan::Seconds(4520);
}
const AddLateState late(ExploreForLong);

const AddRules rules{On<CompanionLocalMissionStart>([](Player& player, const auto& in, auto&) {
                       Send(player, in.local_mission_type, in.character_ids);
                     }),
                     On<CompanionLocalMissionDone>(Receive)};
