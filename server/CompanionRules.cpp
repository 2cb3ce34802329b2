#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "server/BattleRooms.h"
#include "server/ComeFar.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

static void Summon(Player& player, int characterId) {
  const auto* const row = player.data.Find<TBL::CharacterTable::Character>(characterId);
  if (!row || row->StoneID <= 0) throw Refusal{Code::GAME_TABLE_NO_COMPANION_CHARACTER};
  if (Find(player.tables.m_t_companion_List, &t_companion::character_id, characterId)) {
    throw Refusal{Code::GAME_COMPANION_CHARACTER_ALREADY};
  }
  int stones = 0;
  for (const auto& grade : player.data.All<TBL::CompanionGrowthTable::StoneQuantity>()) {
    if (grade.Companion_EvolutionGrade > row->StartEvolutionGrade) break;
    stones += grade.Need_StoneQuantity;
    if (grade.Index == 1) player.Pay(1, grade.Evolution_Gold);
  }
  player.Take(row->StoneID, stones);
  player.AddCompanion(characterId);
  player.CountDuty(GameSlice::eDutiesType::DUTIES_COMPANION_GET);
}

// The three who go hunting with the character.
static void ChooseParty(Player& player, const List<int>& companions) {
  auto& party = player.tables.m_t_companion_hunt_group->selected_character_ids;
  if (companions.size() != party.size()) throw Refusal{Code::GAME_COMPANION_HUNT_GROUP_SELECTED_COUNT_SHORTAGE};
  for (const int id : companions) {
    Get(player.tables.m_t_companion_List, &t_companion::character_id, id, Code::GAME_COMPANION_NONEXISTENT);
    if (std::ranges::count(companions, id) > 1) throw Refusal{Code::GAME_COMPANION_CHARACTER_ALREADY};
  }
  party = std::vector<int>(companions.begin(), companions.end());
}

static void KnowAllCompanions(Player& player) {
  for (const int id : {101, 102, 103, 104, 105}) {
    if (!Find(player.tables.m_t_companion_List, &t_companion::character_id, id)) player.AddCompanion(id);
    Get(player.tables.m_t_companion_List, &t_companion::character_id, id, Code::GAME_COMPANION_NONEXISTENT).level =
        static_cast<std::int16_t>(id % 7 + 9);
  }
}
const AddLateState late(KnowAllCompanions);

const AddRules rules{
    On<CompanionSummon>([](Player& player, const auto& in, auto&) { Summon(player, in.character_id); }),
    On<CompanionHuntGroup>([](Player& player, const auto& in, auto&) { ChooseParty(player, in.character_ids); }),
    On<CompanionRaidGroup>([](Player& player, const auto& in, auto&) {
      ChooseParty(player, in.character_ids);
      BattleRoom* const room = player.Others().Battles().RoomOf(player.tables.uid);
      if (room) room->ShowPlayer(player.tables);
    })};
