/*
 * Carries quests from offer to reward, and tutorials from one lesson to the next. OfferQuest
 * copies a quest's objectives from the table, Start sets is_next, the two counting methods fill
 * next_quantity while that flag stands, and Reward clears it, sets is_reward and offers the
 * follower. Tutorials keep a clear mark, set by Learn, which OfferTutorials reads to add the
 * successor.
 */
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Quests.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/QuestTable.h"
#include "tables/QuestTypes.h"
#include "tables/TutorialInfoTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;
using TBL::QuestTable::QuestTable;

// ---- What they ask for

void Player::OfferQuest(int id) {
  const QuestTable* const row = data.Find<QuestTable>(id);
  if (!row) return;
  t_quest& quest = FindOrAdd(tables.m_t_quest_List, &t_quest::id, id);
  quest.type = row->Quest_type;
  quest.objective_id = std::vector<int>(row->Objective_ID.begin(), row->Objective_ID.end());
  quest.objective_rank = std::vector<int>(row->Objective_Rank.begin(), row->Objective_Rank.end());
  quest.objective_quantity = std::vector<int>(row->Objective_quantity.begin(), row->Objective_quantity.end());
  // One zero for each objective. A quest offered again starts its counts anew, while is_next and
  // is_reward stay as they were.
  quest.next_quantity = std::vector<int>(row->Objective_ID.size());
}

void Player::CountKillsForQuests(int monster, int count) {
  for (const auto& quest : tables.m_t_quest_List) {
    if (!quest->is_next || quest->type >= kItemQuest) continue;
    for (std::size_t i = 0; i < quest->objective_id.size(); ++i) {
      if (quest->objective_id[i] != monster) continue;
      int& killed = quest->next_quantity.Items()[i];
      // Stops at the goal: 8 of 10 with 5 more gives 10. There is no break, so a monster named by
      // two objectives counts for both.
      killed = std::min(killed + count, quest->objective_quantity[i]);
    }
  }
}

// By what the player has reached; kills are counted as they happen.
void Player::CountForQuests() {
  // The loop below lets in only types from kItemQuest up. Stages and companions yield 1 or 0, so
  // their goals can't be higher than 1.
  const auto reached = [this](int type, int id) -> std::int64_t {
    if (type < kStageQuest) return Count(id);
    if (type == kStageQuest) return HasCleared(id);
    return Find(tables.m_t_companion_List, &t_companion::character_id, id) != nullptr;
  };
  for (const auto& quest : tables.m_t_quest_List) {
    if (!quest->is_next || quest->type < kItemQuest) continue;
    for (std::size_t i = 0; i < quest->objective_id.size(); ++i) {
      int& count = quest->next_quantity.Items()[i];
      const std::int64_t now = reached(quest->type, quest->objective_id[i]);
      // The old count is the lower bound, so progress doesn't fall when items are spent: 3 of 5
      // stays 3 with 1 left, while 9 gives 5. std::clamp needs a count no higher than the goal,
      // which starting from zero and capping keep.
      count = static_cast<int>(std::clamp<std::int64_t>(now, count, quest->objective_quantity[i]));
    }
  }
}

// ---- What they bring

static t_quest& QuestToEnd(Player& player, int id, bool isUnderWay) {
  t_quest& quest = Get(player.tables.m_t_quest_List, &t_quest::id, id, Code::GAME_QUEST_EMPTY);
  // Asked first because a rewarded quest has is_next false as well, and Start would otherwise take
  // it for one that is yet to begin.
  if (quest.is_reward) throw Refusal{Code::GAME_QUEST_REWARD_ALREADY};
  if (quest.is_next != isUnderWay) {
    throw Refusal{isUnderWay ? Code::GAME_QUEST_NO_NEXT : Code::GAME_QUEST_NEXT_ALREADY};
  }
  return quest;
}

static void Start(Player& player, int id) {
  t_quest& quest = QuestToEnd(player, id, false);
  if (player.data.Get<QuestTable>(id).Need_lv > player.tables.m_t_character->level) {
    throw Refusal{Code::GAME_QUEST_LEVEL_SHORTAGE};
  }
  // Counting begins here: kills made earlier are lost to the quest, while items, stages and
  // companions are read from the state and still count.
  quest.is_next = true;
}

static void Reward(Player& player, int id) {
  t_quest& quest = QuestToEnd(player, id, true);
  for (std::size_t i = 0; i < quest.objective_quantity.size(); ++i) {
    // Of a class quest only the objective at the player's own class must be full: class 3 looks at
    // index 2. Other types need all of theirs.
    const bool counts = quest.type != kClassQuest || static_cast<int>(i) == player.Class() - 1;
    if (counts && quest.next_quantity[i] < quest.objective_quantity[i]) {
      throw Refusal{Code::GAME_QUEST_NEXT_QUANTITY_SHORTAGE};
    }
  }
  quest.is_next = false;
  quest.is_reward = true;
  const QuestTable& row = player.data.Get<QuestTable>(id);
  player.Give(kGoldItem, row.Reward_gold);
  player.Give(kCashItem, row.Reward_cash);
  player.Give(kStaminaItem, row.Reward_Stamina);
  player.GiveExperience(row.Reward_EXP);
  for (std::size_t i = 0; i < row.Reward_item.size(); ++i) player.Give(row.Reward_item[i], row.Reward_quantity[i]);
  // OfferQuest doesn't set is_next, so the next quest waits for its own Start.
  player.OfferQuest(row.NextQuest);
}

// Whoever has learned something is shown the login calendar by the lobby. False where he knew it.
static bool Learn(Player& player, int tutorial) {
  constexpr int kLoginCalendar = 10020;
  auto& record = FindOrAdd(player.tables.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, tutorial);
  // std::exchange sets the mark and hands back the old one, so only the first call gets past this
  // line.
  if (std::exchange(record.tutorial_clear, true)) return false;
  FindOrAdd(player.tables.m_t_event_system_login_reward_List, &t_event_system_login_reward::event_group_id,
            kLoginCalendar);
  return true;
}

// Its reward comes once.
static void EndTutorial(Player& player, int id) {
  const auto& tutorial = player.data.Get<TBL::TutorialInfoTable::Tutorial>(id);
  if (!Learn(player, id)) return;
  player.Give(kGoldItem, tutorial.TutorialReward_Gold);
  player.Give(kCashItem, tutorial.TutorialReward_Cash);
  for (std::size_t i = 0; i < tutorial.TutorialReward_ID.size(); ++i) {
    player.Give(tutorial.TutorialReward_ID[i], tutorial.TutorialReward_Count[i]);
  }
}

// One follows the other, as soon as the player's level opens what it tells of.
void Player::OfferTutorials() {
  using TBL::TutorialInfoTable::Tutorial;
  constexpr int kOpeningFight = 1, kFirstStage = 2;
  // Whoever had left that fight, and won a stage by himself, needs neither lesson.
  if (!tables.m_t_dictionary_hunt_List.empty() && Learn(*this, kOpeningFight)) Learn(*this, kFirstStage);
  auto& tutorials = tables.m_t_tutorial->tutorial_list;
  for (const Tutorial& row : data.All<Tutorial>()) {
    const auto* const done = Find(tutorials, &t_tutorial_item::tutorial_id, row.Tutorial_ID);
    const Tutorial* const next = data.Find<Tutorial>(row.NextTutorial);
    const bool isOpen = next && next->OpenConditionValue <= tables.m_t_character->level;
    // The successor is added without a clear mark, so the one after it waits until this is
    // learned. A record that exists already is left alone.
    if (done && done->tutorial_clear && isOpen) {
      FindOrAdd(tutorials, &t_tutorial_item::tutorial_id, next->Tutorial_ID);
    }
  }
}

// The first chapter's quests are done, and the last of them waits for its reward.
static void ComeFarInQuests(Player& player) {
  constexpr int kFirst = 101, kLast = 107, kSide = 201;
  for (int id = kFirst; id <= kLast; ++id) {
    player.OfferQuest(id);
    t_quest& quest = *Find(player.tables.m_t_quest_List, &t_quest::id, id);
    quest.next_quantity = quest.objective_quantity;
    // 101 to 106 end up rewarded with nothing given; 107 stays under way with full counts, so
    // Reward accepts it.
    quest.is_next = id == kLast;
    quest.is_reward = id != kLast;
  }
  // Start adds no record, so quest 201 has to be offered already, and its level reached, or this
  // refuses.
  Start(player, kSide);
  for (const auto& tutorial : player.data.All<TBL::TutorialInfoTable::Tutorial>()) {
    FindOrAdd(player.tables.m_t_tutorial->tutorial_list, &t_tutorial_item::tutorial_id, tutorial.Tutorial_ID)
        .tutorial_clear = true;
  }
}
const AddLateState late(ComeFarInQuests);

const AddRules rules{
    On<QuestStart>([](Player& player, const auto& in, auto&) { Start(player, in.id); }),
    On<Tutorial>([](Player& player, const auto& in, auto&) { EndTutorial(player, in.tutorial_id); }),
    On<QuestReward>([](Player& player, const auto& in, auto&) { Reward(player, in.id); }),
};
