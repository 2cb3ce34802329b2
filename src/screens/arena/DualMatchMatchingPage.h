#pragma once
#include "screens/arena/DualMatchLeagueWidget.h"
#include "screens/arena/Fighter.h"
#include "screens/rooms/NetworkGameSessionPage.h"
#include "screens/rooms/RoomSessions.h"
#include "ui/data/ArenaData.h"

// Looks for an opponent, shows who comes, and leads both into their battle. Every other way out ends the search and the
// player's place in the room.
class DualMatchMatchingPage : public NetworkGameSessionPage {
 public:
  Ref<DualMatchPlayerMatchInfoPanel> _myPlayerPanel, _enemyPlayerPanel;
  Ref<SceneObject> _timerAndMsgObject, _cancelObject, _readyMessageObject, _searchImageObject;
  Ref<Text> _waitingTimeText, _waitingTimeTextOfLowerSecond;
  Ref<CharacterUISlot> _myCharacterUISlot, _otherCharacterUISlot;

  Task OnEnterPage(Value dualMatch) override;
  void OnExitPage() override;
  void Update() override;
  void OnCSChangeGameDataTable(const ChangedNames&) override {}  // no news come between the two
  void OnJoinCompleteForQuickJoin(std::int64_t room_index, std::int64_t owner_uid, const RoomMonsters& monsterInfoList,
                                  const RoomPlayers& players) override;
  void OnRoomExitCallback(std::int64_t room_index, std::int64_t player_uid, int network_scene_id) override;
  void OnStartLoadingCallback(int host_network_scene_id,
                              const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>& charactersHPList) override;
  static ComponentParts Parts();

 private:
  void Begin(const GeneralClassForUI::DualMatchForUI& dualMatch);
  void ShowSearch(bool isSearching);
  void PrintMyPlayer(int rank);
  Task WaitForBattle();
  void AskForOpponent();
  void Meet(const GameSlice::DualmatchChannelInfo& found);
  Task EnterBattle(int host_network_scene_id);
  void LeaveWithoutBattle();
  void Leave();

  Ref<DualMatchCombatProxy> _dualMatchCombatProxy;
  RoomPlayers _players;
  int visit_ = 0;  // an answer to an earlier one counts for nothing
  int _waitingTimeOfLowerSecond = 0;
  bool isSeeking_ = false;  // the server looks for somebody
  bool _isWaitingGameStartResultPacket = false;
  bool _isMatchComplete = false, isFighting_ = false;
  Fighter _myCharacter{this}, _otherCharacter{this};
};
