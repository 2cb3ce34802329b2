#pragma once
#include "screens/campaign/PartySettingWidget.h"

// A companion that may be away: then it can't be picked.
class ExpeditionPartySettingElement : public PartySettingElement {
 public:
  void OnButtonUIModule(bool isrelease, Callback<> action) override;
};

// The editor of an exploration's party, with as many places as the area has.
class ExpeditionPartySettingWidget : public PartySettingWidget {
 public:
  // Whether the companion is on an exploration, or back from it and not yet received.
  static bool GetLocalMissonProgressing(int characterid);

 protected:
  void OnSetAutoSelectButtonUIModule() override;
};
