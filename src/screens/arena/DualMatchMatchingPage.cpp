/*
 * Searches for an opponent, joins the room with them and hands over to the battle. Begin resets
 * the state of a visit and starts WaitForBattle, which calls AskForOpponent each second until Meet
 * accepts an answer and joins the room. The room then reports its players, and the start of
 * loading leads to EnterBattle. Answers carry the number of the visit they were asked in, so late
 * ones are dropped. OnExitPage ends the search and the session unless isFighting_ says that the
 * battle has taken over.
 */
#include "screens/arena/DualMatchMatchingPage.h"

#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "multiplayer/RoomBattles.h"
#include "network/NetworkManager.h"
#include "network/requests/MatchRequests.h"
#include "protocol/Characters.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "tables/Lookups.h"
#include "ui/UIManager.h"

using GameSlice::DualmatchChannelInfo;
using GeneralClassForUI::DualMatchForUI;

ComponentParts DualMatchMatchingPage::Parts() {
  static constexpr Member fields[] = MEMBERS(
      DualMatchMatchingPage, _myPlayerPanel, _enemyPlayerPanel, _timerAndMsgObject, _cancelObject, _readyMessageObject,
      _searchImageObject, _waitingTimeText, _waitingTimeTextOfLowerSecond, _myCharacterUISlot, _otherCharacterUISlot);
  return {fields, {}};
}

Task DualMatchMatchingPage::OnEnterPage(Value dualMatch) {
  // Without a standing to show there is nothing to begin, so the player goes straight back to the
  // arena.
  if (const auto* const standing = dualMatch.Get<DualMatchForUI>()) {
    Begin(*standing);
  } else {
    OnPageTransition("ArenaPage");
  }
  co_await Page::OnEnterPage(dualMatch);
}

void DualMatchMatchingPage::Begin(const DualMatchForUI& dualMatch) {
  // Makes answers still on their way from an earlier visit fail their comparison, before the flags
  // they could change are reset.
  ++visit_;
  isSeeking_ = _isWaitingGameStartResultPacket = _isMatchComplete = isFighting_ = false;
  _players = {};
  _dualMatchCombatProxy = Global::NetworkManager()->GetNetworkGameSessionProxy<DualMatchCombatProxy>();
  Hear(_dualMatchCombatProxy);
  SetCustomButton(0, {this, &DualMatchMatchingPage::Leave});
  ShowSearch(true);
  PrintMyPlayer(dualMatch.ServerReceivedMyRank);
  StartCustomCoroutine(WaitForBattle());
}

void DualMatchMatchingPage::OnExitPage() {
  ++visit_;
  _myCharacter.Release();
  _otherCharacter.Release();
  // A battle that has started goes on using the session, so neither the cancel nor the end may be
  // sent then.
  if (!isFighting_) {
    if (isSeeking_) {
      // Tied to the global scene object and not to this page, which is being left when the request
      // gets its turn.
      Global::NetworkManager()->WhenFree(
          {Global::SceneObject(),
           [] { Requests<MatchRequests>().RequestArenaDualMatchGameCancelAsync({}, ShowFailure()); }});
    }
    if (_dualMatchCombatProxy) _dualMatchCombatProxy->EndSession();
  }
  Page::OnExitPage();
}

// With a proxy this only closes the session; the page change is asked for here only when there is
// none.
void DualMatchMatchingPage::Leave() {
  if (_dualMatchCombatProxy) return _dualMatchCombatProxy->CloseSession();
  OnPageTransition("ArenaPage");
}

// ---- Who fights

void DualMatchMatchingPage::ShowSearch(bool isSearching) {
  SetActive(_timerAndMsgObject, isSearching);
  SetActive(_cancelObject, isSearching);
  SetActive(_searchImageObject, isSearching);
  SetActive(_readyMessageObject, !isSearching);
  SetActive(_otherCharacterUISlot, !isSearching);
  if (isSearching && _enemyPlayerPanel) _enemyPlayerPanel->Init();
}

void DualMatchMatchingPage::PrintMyPlayer(int rank) {
  const auto& tables = *Global::DataManager()->GameDataTable();
  const auto& character = *tables.m_t_character;
  if (_myPlayerPanel) {
    _myPlayerPanel->Print(tables.nick_name, character.level, DataExtension::GetPlayerCombatPower(), rank);
  }
  _myCharacter.Show(_myCharacterUISlot, character);
}

// ---- The search

void DualMatchMatchingPage::Update() {
  constexpr int kMost = 60;
  if (_isMatchComplete) return;
  // Goes up by one at each update and not by the clock: 59, 60, then 0. It is decoration beside
  // the real seconds that WaitForBattle prints.
  _waitingTimeOfLowerSecond = _waitingTimeOfLowerSecond < kMost ? _waitingTimeOfLowerSecond + 1 : 0;
  SetText(_waitingTimeTextOfLowerSecond, fmt::format("{:02}", _waitingTimeOfLowerSecond));
}

// Asks once a second. Without an opponent, or later without a battle, the player is back at the arena in the end.
Task DualMatchMatchingPage::WaitForBattle() {
  constexpr double kLongestLoading = 60;
  const double longest = UIExtension::Table::GlobalWeight::Function::GetValue("DuelMatch_MatchWatingTime", 0);
  const auto since = [](DateTime begin) { return (DateTime::Now() - begin).TotalSeconds(); };
  // The flag is looked at again after each second's wait, so a match found in between ends the
  // search before another question.
  for (const DateTime begin = DateTime::Now(); !_isMatchComplete; co_await RealSeconds(1)) {
    if (since(begin) > longest) co_return Leave();
    // Only the seconds within the minute are shown: after 75 seconds the text is 15.
    SetText(_waitingTimeText, std::to_string(static_cast<int>(since(begin)) % 60));
    AskForOpponent();
  }
  // Once an opponent is found, a new limit of 60 seconds runs from that moment, however long the
  // search took.
  for (const DateTime found = DateTime::Now(); since(found) < kLongestLoading;) co_await RealSeconds(1);
  LeaveWithoutBattle();
}

void DualMatchMatchingPage::LeaveWithoutBattle() {
  Global::UIManager()->ShowError(GameSlice::eErrorCode::GAME_ROOM_NO_PLAYING);
  Leave();
}

void DualMatchMatchingPage::AskForOpponent() {
  // One question at a time: a tick that comes before the last answer does nothing. The flag is
  // cleared on an answer, and by Begin for a new visit.
  if (std::exchange(_isWaitingGameStartResultPacket, true)) return;
  const auto received = [this, visit = visit_](bool result, const std::shared_ptr<DualmatchChannelInfo>& found) {
    if (visit != visit_) return;
    _isWaitingGameStartResultPacket = false;
    if (!result) return Leave();
    // An answer without an opponent changes nothing more, and the next tick asks again.
    if (found && found->table) Meet(*found);
  };
  const auto failed = [this, visit = visit_](GameSlice::eErrorCode code, const std::exception_ptr&) {
    if (visit != visit_) return;
    Global::UIManager()->ShowError(code);
    Leave();
  };
  const auto ask = [=, this, visit = visit_] {
    // The request may have waited for a free connection, so the visit is checked once more before
    // it is sent.
    if (visit != visit_) return;
    // The first question of a visit starts the search and later ones ask how it stands. The flag
    // is set only at this point, so OnExitPage cancels no search that was never sent.
    const auto request = std::exchange(isSeeking_, true) ? &MatchRequests::RequestArenaDualMatchMatchupdateAsync
                                                         : &MatchRequests::RequestArenaDualMatchGameStartAsync;
    (Requests<MatchRequests>().*request)({this, received}, {this, failed});
  };
  Global::NetworkManager()->WhenFree({this, ask});
}

void DualMatchMatchingPage::Meet(const DualmatchChannelInfo& found) {
  if (!_dualMatchCombatProxy) return Leave();
  // Ends the asking in WaitForBattle and stops the counter in Update.
  _isMatchComplete = true;
  ShowSearch(false);
  if (_enemyPlayerPanel) _enemyPlayerPanel->Print(*found.table);
  if (const auto& character = found.table->m_t_character) {
    _otherCharacter.Show(_otherCharacterUISlot, *character, found.table);
  }
  // Joined after the opponent is on screen; the players of the room come back through
  // OnJoinCompleteForQuickJoin.
  _dualMatchCombatProxy->QuickJoin(found.room_index, found.room_proxy);
}

// ---- The room

void DualMatchMatchingPage::OnJoinCompleteForQuickJoin(std::int64_t, std::int64_t, const RoomMonsters&,
                                                       const RoomPlayers& players) {
  // Kept for EnterBattle, which won't start a duel with an empty list.
  _players = players;
}

// The opponent has changed his mind: nobody else comes.
void DualMatchMatchingPage::OnRoomExitCallback(std::int64_t, std::int64_t, int) { LeaveWithoutBattle(); }

// Whoever leaves from now on has lost, and the battle tells so.
void DualMatchMatchingPage::OnStartLoadingCallback(int host_network_scene_id,
                                                   const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>&) {
  // From here on a departure must not reach OnRoomExitCallback, which would take the player back
  // instead of into the battle.
  _dualMatchCombatProxy->ClearActionHandler();
  StartCustomCoroutine(EnterBattle(host_network_scene_id));
}

Task DualMatchMatchingPage::EnterBattle(int host_network_scene_id) {
  co_await Seconds(1);                                       // the players look at each other
  isFighting_ = _dualMatchCombatProxy && !_players.empty();  // the page is left while the battle starts
  // isFighting_ must be set before this call, since OnExitPage would otherwise end the session the
  // duel needs.
  if (isFighting_ && StartDuel(_dualMatchCombatProxy->room_index, _players, host_network_scene_id)) co_return;
  // The duel didn't start, so leaving has to clean up the session as usual.
  isFighting_ = false;
  Leave();
}
