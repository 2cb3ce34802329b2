#pragma once
#include "screens/campaign/PartyLeader.h"
#include "screens/campaign/PartySettingWidget.h"

// The editor of the party for the campaign, led by the player's character. Only a full party is handed over.
class CampaignPartySettingWidget : public PartySettingWidget {
 public:
  Ref<PartyLeader> _partyLeader;

  void FinalizeWidget() override;
  static ComponentParts Parts();

 protected:
  void Set() override;
  void SetPartyBattlePowerText() override;
  void OnSelectCompleteButtonUIModule() override;
};
