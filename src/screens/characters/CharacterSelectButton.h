#pragma once
#include "protocol/Accounts.h"
#include "ui/controls/ButtonUIModule.h"

// A slot of the account: its character, or an empty place for one.
class CharacterSelectButton : public ButtonUIModule {
 public:
  Ref<SceneObject> NotCreatedFlagObj;

  // With `IsLockAction` a slot that holds a character is locked, and a click asks before the action runs.
  using Info = std::shared_ptr<GameSlice::DisplayGameServerInfo>;
  void Set(int characterid, Info entry, bool IsLockAction, Callback<> action);
  const Info& GetDisplayGameServerInfo() const { return displayGameServerInfo_; }
  int GetCharacterId() const { return characterid_; }
  static ComponentParts Parts();

 private:
  Info displayGameServerInfo_;
  int characterid_ = 0;
};
