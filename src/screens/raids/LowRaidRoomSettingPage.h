#pragma once
#include "screens/raids/LowRaidPartyElement.h"
#include "screens/raids/LowRaidStageInfoWidget.h"
#include "screens/rooms/NetworkGameSessionPage.h"
#include "screens/rooms/RoomSessions.h"

class LowRaidRoomSettingData;

// The room in which a party gathers for a den. Its owner starts the battle, once everybody else is ready. Every way out
// but that one leaves the party. Entered without data, it shows the room that the battle came from.
class LowRaidRoomSettingPage : public NetworkGameSessionPage {
 public:
  using Player = LowRaidPartyElement::Player;

  Ref<LowRaidSettingInfoWidget> _lowRaidSettingInfoWidget;
  Ref<ButtonUIModule> _ready_ButtonUIModule, _start_ButtonUIModule, _invite_ButtonUIModule;
  Ref<SceneObject> _partyObject;  // hidden until the room has told who is here
  std::vector<Ref<LowRaidPartyElement>> _lowRaidPartyElements;
  Ref<Text> _titleText;
  Ref<SceneObject> _roomStateToggleObj, _roomStateMessageObj;
  Ref<ButtonUIModule> _private_room_ButtonUIModule, _public_room_ButtonUIModule;
  Ref<Text> _roomStateMessageText;

  Task OnEnterPage(Value lowRaidRoomSettingData) override;
  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;

  void OnJoinComplete(std::int64_t room_index, std::int64_t owner_uid, const RoomMonsters& monsterInfoList,
                      const RoomPlayers& players) override;
  void OnJoinCallback(const Player& player) override;
  void OnReadyCallback(std::int64_t player_uid, bool isready) override;
  void OnChannelLeaveCallback(std::int64_t room_index, std::int64_t player_uid, const std::string& player_name,
                              int network_scene_id) override;
  void OnRoomExitCallback(std::int64_t room_index, std::int64_t player_uid, int network_scene_id) override;
  void OnChangeOwnerCallback(std::int64_t Owner_uid) override;
  void OnChangeGameTable(std::int64_t room_index, const Player& player_info) override;
  void OnRoomOpenState(bool room_openstate) override;
  void OnStartLoadingCallback(int host_network_scene_id,
                              const List<std::shared_ptr<GameSlice::MultiPlayerInfo>>& charactersHPList) override;
  static ComponentParts Parts();

 private:
  bool JoinRoom(const LowRaidRoomSettingData* data);
  void SetLowRaidInformation();
  void ExitPage();
  void SetBackButton();
  void Set_Hud_PageShortCut_button();

  void SetPlayers();
  void SetTitle();
  void SetButtons();
  void Set_start_ButtonUIModule();
  void Set_ready_ButtonUIModule();
  void Set_invite_ButtonUIModule();
  void SetRoomOpenState();
  void RequestMonsterAssaultDenPartyBan(const Player& player);
  void RequestMonsterAssaultDenStartLoding(int host_network_scene_id, bool asksAgain);
  void ReceiveMonsterAssaultDenStartLoding(bool result, int host_network_scene_id);

  bool IsOwner() const;
  Player PlayerOf(std::int64_t uid) const;                   // none for who isn't here
  Ref<LowRaidPartyElement> PlaceOf(std::int64_t uid) const;  // of nobody: the first free one
  void ShowIn(const Ref<LowRaidPartyElement>& place, const Player& player);

  Ref<LowRaidSessionProxy> _lowRaidSessionProxy;
  RoomPlayers _players;
  RoomMonsters _monsterInfoList;
  std::int64_t _owner_uid = -1;
  bool _IsForceQuit = true;  // leaving the page leaves the party
};
