#pragma once
#include "network/BattleResultData.h"
#include "ui/Page.h"
#include "ui/icons/NpcStand.h"
#include "ui/rewards/RewardItemElement.h"

// What a won raid has brought. The player soon is with the others again.
class LowRaidResultPage : public Page {
 public:
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<RewardItemUIModule> _rewardItemUIModule, _contribution_RewardItemUIModule, _join_RewardItemUIModule;
  Ref<ButtonUIModule> _confirm_ButtonUIModule;

  Task OnEnterPage(Value battleResultData) override;
  static ComponentParts Parts();

 private:
  void Set(const BattleResultData& result);
  Task GoOn();

  NpcStand npc_{this};
};
