#pragma once
#include "screens/campaign/PartySettingWidget.h"

// The editor of the party that fights in the companions' league. The first one leads it.
class CompanionMatchPartySettingWidget : public PartySettingWidget {
 public:
  std::vector<Ref<ButtonUIModule>> _leaderToggle;  // below each place: marks the leader

  static ComponentParts Parts();

 protected:
  void Set() override;
  void OnSelectCompleteButtonUIModule() override;

 private:
  void ShowLeader();
};
