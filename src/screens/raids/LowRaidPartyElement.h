#pragma once
#include "screens/campaign/PartyMemberEdit.h"

// A place in a raid's room: somebody with the companions who come along, or nobody.
class LowRaidPartyElement : public Component {
 public:
  using Player = std::shared_ptr<GameSlice::DisplayGameTables>;

  Ref<SceneObject> _emptyUserObject, _userObject;
  Ref<SceneObject> _hostMarkObject, _readyMarkObject, _readyCompleteMarkObject;
  std::vector<Ref<CompanionIcon>> _companionIcons;  // the character, then three companions
  Ref<Text> _nameText, _levelText, _combatPowerText;
  Ref<ButtonUIModule> _ban_ButtonUIModule;
  Ref<SceneObject> _reConnectObj;

  // The place shares the record, and `SetReady` changes it.
  void Set(const Player& displayGameTables, std::int64_t hostUId, Callback<const Player&> banPlayerAction);
  void Clear() { Set(nullptr, 0, {}); }
  std::int64_t GetUID() const;  // 0 for nobody
  void SetReady(bool isready);
  void Set_reConnectObj(bool ison) { SetActive(_reConnectObj, ison); }
  static ComponentParts Parts();

 private:
  void SetIcons();
  void Set_MarkObject();
  void Set_ban_ButtonUIModule(Callback<const Player&> banPlayerAction);

  Player _displayGameTables;
  std::int64_t _host_uid = 0;
};

// Changes the companions whom the player brings to the room that he is in.
class LowRaidPartyMemberEdit : public PartyMemberEdit {
 protected:
  void Save(const std::vector<int>& groupMemberids) override;
};
