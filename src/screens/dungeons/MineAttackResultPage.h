#pragma once
#include "screens/dungeons/MineFloors.h"
#include "ui/Page.h"
#include "ui/icons/NpcStand.h"
#include "ui/rewards/RewardItemElement.h"

struct BattleResultData;

// After a won battle in the mine: what it has brought, and what the floor yields each day.
class MineAttackResultPage : public Page {
 public:
  Ref<RewardItemUIModule> _clearRewardItemUIModule, _profitRewardRewardItemUIModule;
  Ref<Text> _mineAttackTitleText, _clearRewardTitleText;
  Ref<ButtonUIModule> _confirm_ButtonUIModule;
  Ref<CharacterUISlot> _npcSlotTransform;

  Task OnEnterPage(Value battleResultData) override;
  static ComponentParts Parts();

 private:
  void Set(const BattleResultData& result);

  NpcStand npc_{this};
};
