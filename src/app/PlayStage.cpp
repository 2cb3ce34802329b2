/*
 * Sets up one campaign stage for the signed-in player, lets it run on auto battle and logs the
 * result. PlayStage first fetches the monsters' behaviour from the game server, then has
 * ChooseParty prepare a copy of the player's tables with Equip and GrowCompanions, and only then
 * starts the battle. While it waits for the end, Idlers watches the characters; Describe sums up
 * the damage and the fallen afterwards. The order matters, as the battle is started with the
 * settings that ChooseParty fills in.
 */
#include "app/PlayStage.h"

#include "base/Random.h"
#include "battle/actions/CharacterBattle.h"
#include "battle/buffs/BuffManager.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/IngameTestManager.h"
#include "battle/level/Level.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Http.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/SingleGameRequests.h"
#include "player/CompanionMangementUtility.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/Items.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "protocol/Skills.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"

#include <fmt/format.h>

namespace {

// Counted from the moment the battle's manager exists; past it PlayStage stops waiting and throws.
constexpr double kLongestBattle = 1200;  // seconds of the game

// What the game server would do at the start of a stage.
Task FetchMonsterAi(int stage) {
  NetworkManager& network = *Global::NetworkManager();
  // Starts as false and is shared with the callback, so a refusal and a missing answer both end in
  // the exception below.
  const auto isKnown = std::make_shared<bool>(false);
  Requests<SingleGameRequests>().RequestMonsterAiAsync(stage, {&network, [isKnown](bool isDone) { *isKnown = isDone; }},
                                                       {});
  co_await Until([&network] { return !network.IsNotworkProcessing(); });
  if (!*isKnown) throw std::runtime_error("The game server doesn't tell how monsters think.");
}

// What he wears is the best of its kind that the stages below his level give, improved as far as he could pay for.
void Equip(const Database::game::GameTables& player, int level) {
  using namespace TBL::HuntTable;
  using DataExtension::Function;
  using TBL::ItemTable::Item;
  // The division drops the rest: level 30 gives grade 7, and levels below 4 give grade 0.
  constexpr int kLevelsForAStep = 4;
  for (const std::int64_t uid : Function::GetEquipItemUidList(player, -1)) {
    // The tables come in as const, yet this row is changed in place, so the caller must pass a
    // copy that may be altered.
    Database::game::t_inventory& worn = *Function::GetInventoryData(player, uid);
    worn.enchant_grade = level / kLevelsForAStep;
    for (const auto& reward : ClassRewards::All()) {
      // Only stages strictly below his level count, and of their rewards only the first group.
      const auto givesIt = [&](const MonsterHunt& stage) {
        return stage.LimitLV < level && stage.Class_Reward[0] == reward->ClassReward_Group;
      };
      const bool isOfKind = Item::Find(reward->Item_ID)->ItemType == Item::Find(worn.item_id)->ItemType;
      // The highest id is taken for the best. With 101 worn and 105 and 103 on offer, 105 is put
      // on and stays. What he wears is never swapped for a lower id, and its kind stays the same.
      if (isOfKind && MonsterHunt::FindIf(givesIt)) worn.item_id = std::max(worn.item_id, reward->Item_ID);
    }
  }
}

// His companions are promoted and evolve in turns, until the party is as strong as the stage recommends.
void GrowCompanions(Database::game::GameTables& player, int power) {
  constexpr int kPromotions = 6;
  Global::GameManager()->Setting()->isNetworkServerVersion = false;  // each state is a whole one from now on
  const auto& party = player.m_t_companion_hunt_group->selected_character_ids.Items();
  // Two steps go to each companion before the next has its turn: with three in the party, steps 0
  // and 1 are for the first, 2 and 3 for the second, and 6 begins again with the first. That makes
  // 36 steps at most. An empty party takes none, so nothing is divided by zero.
  for (std::size_t step = 0; step < 2 * kPromotions * party.size(); ++step) {
    // The party's power is reckoned from the data manager's tables, so they need the present state
    // before each check. They get a copy, as this one goes on changing.
    Global::DataManager()->MergeGameDataTable(CopyTables(player));
    if (DataExtension::GetPartyCombatPower() >= power) return;
    Database::game::t_companion& companion =
        *DataExtension::Function::GetCompanionData(player, party[step / 2 % party.size()]);
    if (step % 2) {
      ++companion.evolution_grade;
      continue;
    }
    // The level is raised first, so this is the growth for the new level. Where there is none, or
    // it brings no skill, the promotion still counts.
    const auto* const growth = CompanionMangementUtility::GrowthAt(companion.character_id, ++companion.promotion_level);
    if (growth && growth->Promotion_skill > 0) {
      const auto skill = std::make_shared<Database::game::t_skill>();
      skill->skill_id = growth->Promotion_skill;
      skill->level = 1;
      companion.skill_list.Items().push_back(skill);
    }
  }
}

// The player as the stage wants him, with companions of his level unless others are chosen.
void ChooseParty(IngameTestManagerSetting& test, const TBL::HuntTable::MonsterHunt& stage) {
  DataManager& data = *Global::DataManager();
  const auto player = CopyTables(*data.GameDataTable());
  // The list holds the pointer and not the contents, so what is changed below still reaches it.
  data.Setting()->LocalGameDataTables = {player};
  test.IngameTest = true;
  test.HundGroup = stage.HuntGroup;
  // A level of 10 becomes 25 for a stage that asks for 25, while 40 stays 40. Equip goes by the
  // result, so this comes first.
  test.ChrLevel = std::max(test.ChrLevel, stage.LimitLV);
  Equip(*player, test.ChrLevel);
  // Companions that were chosen beforehand keep their levels and growth; only the equipment has
  // been adapted by now.
  if (test.Custom_Companion) return;
  test.Custom_Companion = true;
  player->m_t_character->level = static_cast<std::int16_t>(test.ChrLevel);
  for (const int id : player->m_t_companion_hunt_group->selected_character_ids) {
    // The level goes both into the test's settings and into the tables, from which GrowCompanions
    // starts.
    test.Companions.push_back({id, test.ChrLevel});
    DataExtension::Function::GetCompanionData(*player, id)->level = static_cast<std::int16_t>(test.ChrLevel);
  }
  GrowCompanions(*player, stage.RecommandPower);
}

// Who stood there for the longest time, free to walk and strike, while there were enemies.
class Idlers {
 public:
  // Meant to be called once a frame, as it compares places with the last call and adds the frame's
  // time. Outside battle and during cutscenes the times stand still rather than start over.
  void Look(const IngameManager& battle) {
    if (!battle.IsInBattle() || battle.IsPlayingCutscene()) return;
    constexpr float kSlowest = 0.15f;  // metres a second
    for (const Ref<Character>& character : battle.AllCharacters()) {
      if (!character || !character->Battle) continue;
      // The pointer serves only as a key and is never followed, so entries may outlast their
      // characters.
      Standing& standing = all_[character.Get()];
      const Vector3 before = std::exchange(standing.place, character->Host()->Position());
      // At 30 frames a second, less than 0.005 metres in a frame counts as standing.
      const bool isIdle = character->Battle->IsEnableAttack() && !character->IsDead() &&
                          !character->NewBuffManager->IsBind() &&
                          Distance(before, standing.place) < kSlowest * Time().delta &&
                          !battle.GetCharacters(character, false, false, true).empty();
      // A single frame in which he moves, is bound or has no enemy starts the count from zero.
      standing.seconds = isIdle ? standing.seconds + Time().delta : 0;
      // The name is copied, so it can be told even when the character is gone. On a tie the
      // earlier one stays.
      if (standing.seconds > longest_) longest_ = standing.seconds, who_ = character->displayName;
    }
  }
  std::string Describe() const { return fmt::format("{} stood still for {:.1f} s", who_, longest_); }

 private:
  struct Standing {
    Vector3 place;
    float seconds = 0;
  };
  std::map<const Character*, Standing> all_;
  std::string who_ = "nobody";
  float longest_ = 0;
};

std::string Describe(const IngameManager& battle) {
  struct Side {
    float damage = 0;
    int all = 0, fallen = 0;
  } party, monsters;
  std::string fighters;
  for (const Ref<Character>& character : battle.AllCharacters()) {
    if (!character) continue;
    const bool isOurs = character->characterTeam == CharacterTeam::BlueTeam;
    Side& side = isOurs ? party : monsters;
    // What the monsters have given is later printed as what the party has taken.
    side.damage += character->tally.ValidGivenDamageSum;
    ++side.all;
    // Adds one for whoever has fallen at all, however often.
    side.fallen += character->tally.KoedCount > 0;
    if (!isOurs) continue;
    fighters += fmt::format("\n  {} (level {}): {:.0f} damage given, {:.0f} taken, {} of {} health left",
                            character->displayName, character->Level, character->tally.ValidGivenDamageSum,
                            character->tally.ValidTakenDamageSum, character->Battle->HealthPoint(),
                            character->Battle->MaxHealthPoint());
  }
  return fmt::format("{:.1f} s, damage {:.0f} given and {:.0f} taken, lost {} of {}, killed {} of {}{}",
                     battle.BattleElapsedTime, party.damage, monsters.damage, party.fallen, party.all, monsters.fallen,
                     monsters.all, fighters);
}

}  // namespace

Task PlayStage(StageToPlay wanted, std::shared_ptr<bool> isFighting) {
  const auto stage = TBL::HuntTable::MonsterHunt::Find(wanted.stage);
  if (!stage) throw std::runtime_error(fmt::format("There is no stage {}.", wanted.stage));
  co_await FetchMonsterAi(wanted.stage);
  const auto test = Global::SceneObject()->GetBelow<IngameTestManagerSetting>(Visit::All);
  ChooseParty(*test, *stage);
  CurrentIngameSetting().SetLocalAutoBattleMode(true);
  Engine::loadsHoldTheFrame = wanted.seed.has_value();
  *isFighting = true;
  // Lives in the coroutine, and so until the battle is over and described.
  IngameTestManager manager;
  manager.OnAppStart(test);
  manager.Update();

  co_await Until([] { return Level::IngameManager() != nullptr; });
  // Seeded only now, so that numbers drawn while the battle was loading don't shift those of the
  // fight.
  if (wanted.seed) SharedRandom().Seed(static_cast<std::uint64_t>(*wanted.seed));
  const double start = Time().now;
  // Shared with the condition below, so that what it has gathered can still be read after the
  // wait.
  const auto idlers = std::make_shared<Idlers>();
  co_await Until([start, idlers] {
    idlers->Look(*Level::IngameManager());
    return Global::IsGameOver || Time().now > start + kLongestBattle;
  });
  *isFighting = false;
  const std::string course = Describe(*Level::IngameManager()) + "\n  " + idlers->Describe();
  if (!Global::IsGameOver) throw std::runtime_error(fmt::format("Stage {} doesn't end: {}", wanted.stage, course));
  // Indexed by the value of GameResult, so the order must follow that enumeration: 1 reads as won.
  constexpr const char* results[] = {"lost", "won", "drawn", "left"};
  LogMessage(fmt::format("Stage {}, for a party's power of {}, with {}: {} after {}", wanted.stage,
                         stage->RecommandPower, DataExtension::GetPartyCombatPower(),
                         results[static_cast<int>(CurrentIngameSetting().GameResult)], course));
}
