/*
 * Brings opponents and past battles into one form, CompanionMatchEntry, so that the same list
 * element can draw both. The element shows the name, power, honour, companions and result, and
 * offers a battle where none has been fought. Pressing its button asks the server first, and the
 * battle starts from the answer.
 */
#include "screens/arena/CompanionMatchList.h"

#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/CompanionBattleRequests.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "screens/arena/CompanionLeague.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/Marks.h"
#include "ui/UIExtension.h"

using namespace Database::game;
using GameSlice::eErrorCode;
using CharacterRow = TBL::CharacterTable::Character;

static constexpr int kNotFought = static_cast<int>(GameSlice::eGameResult::GameResult_None);

CompanionMatchEntry::CompanionMatchEntry(const t_companion_battle_user& user)
    : uid(user.uid), name(user.nick_name), power(user.combat_point), honor(user.honor), result(user.game_result) {
  for (const auto& each : user.companion_list) {
    if (each)
      companions.push_back(
          {CharacterRow::Find(each->character_id), each->level, each->promotion_level, each->evolution_grade});
  }
}

// The uid keeps its default of 0, and each companion is given level 1 instead of one from the
// record.
CompanionMatchEntry::CompanionMatchEntry(const t_companion_battle_item& battle)
    : name(battle.nick_name), power(battle.combat_point), honor(battle.honor), result(battle.game_result) {
  for (const auto& each : battle.companion_item_list) {
    if (each)
      companions.push_back({CharacterRow::Find(each->character_id), 1, each->promotion_level, each->evolution_grade});
  }
}

ComponentParts CompanionMatchListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(CompanionMatchListElement, _honorList, _companionIcon, _name, _battlePower,
                                             _battleResult, _battleStartBtn);
  return {fields, {}};
}

void CompanionMatchListElement::Set(const CompanionMatchEntry& entry) {
  UIExtension::SetPlayerText(_name, entry.name);
  SetText(_battlePower, std::to_string(entry.power));
  ShowFirst(_honorList, entry.honor);
  for (std::size_t i = 0; i < _companionIcon.size(); ++i) {
    // A companion whose character isn't in the table is hidden like a place that isn't filled.
    const bool isThere = i < entry.companions.size() && entry.companions[i].row;
    SetActive(_companionIcon[i], isThere);
    if (isThere && _companionIcon[i]) _companionIcon[i]->Show(entry.companions[i]);
  }
  ShowOnly(_battleResult, entry.result);
  SetActive(_battleStartBtn, entry.result == kNotFought);
  if (entry.result == kNotFought) SetBattleStartBtn(entry.uid);
}

void CompanionMatchListElement::SetBattleStartBtn(std::int64_t uid) {
  if (!_battleStartBtn) return;
  // Decided when the element is set, not when the button is pressed. The room sets its list again
  // whenever the player's data changes, and so the lock goes once the party is full.
  if (!CompanionLeague::IsPartyFull()) {
    return _battleStartBtn->Lock(
        System::Linq::EnumExtensions::GetErrorMessage(eErrorCode::GAME_COMPANION_HUNT_GROUP_SELECTED_COUNT_SHORTAGE));
  }
  const auto begin = [](bool success, std::int64_t opponent) {
    constexpr int kLeagueDeck = 85;
    const auto& league = CompanionLeague::Record();
    const bool isPaid = league.battle_uid == opponent && !league.game_aoid.empty();  // and only the answer was lost
    // A start also counts if the answer was lost but the record already names this opponent. With
    // opponent 7, a battle_uid of 7 and a filled game_aoid lead into the battle, while a
    // battle_uid of 5 ends here. Without this the player would have paid for a battle that he
    // never sees.
    if (!success && !(Global::NetworkManager()->IsAnswerLost() && isPaid)) return;
    BattleDescription battle;
    battle.IngameBattleType = IngameBattleType::CompanionBattle;
    battle.CompanionBattleUID = opponent;
    battle.BattleTimeLimit = UIExtension::Table::GlobalWeight::Function::GetValue("CompanionBattle_MatchTime", 0);
    StartBattle(std::move(battle), kLeagueDeck);
  };
  // The uid is captured by value, as the entry it came from needn't exist any more when the button
  // is pressed.
  const auto ask = [this, begin, uid] {
    Requests<CompanionBattleRequests>().RequestCompanionBattleStartAsync(uid, {this, begin}, ShowFailure());
  };
  _battleStartBtn->SetButtonAction(true, {this, ask});
}
