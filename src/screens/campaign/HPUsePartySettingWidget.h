#pragma once
#include "screens/campaign/CampaignPartySettingWidget.h"

// The editor of a party whose companions keep their wounds from battle to battle. Who has no health left can't be
// picked, and places may stay empty.
class HPUsePartySettingWidget : public CampaignPartySettingWidget {
 protected:
  void SetSelectedPartySettingElements() override;
  std::vector<Ref<PartySettingElement>> SetCompanionList(Companions companions) override;
  void BroadCastSelectCompanion(const Ref<PartySettingElement>& tile) override;
  void OnSetAutoSelectButtonUIModule() override;
  void OnSelectCompleteButtonUIModule() override { Complete(); }
};
