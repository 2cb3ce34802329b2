#pragma once
#include "tables/MonsterAssaultTable.h"
#include "ui/Page.h"
#include "ui/icons/NpcStand.h"
#include "ui/rewards/RewardItemElement.h"

// After a won daily dungeon: what it has brought, and the way back or in again.
class ElementResultPage : public Page {
 public:
  Ref<CharacterUISlot> _npcSlotTransform;
  Ref<RewardItemUIModule> _rewardItemUIModule;
  Ref<ButtonUIModule> _confirm_ButtonUIModule, _retry_ButtonUIModule;
  Ref<Text> _limitText;

  Task OnEnterPage(Value battleResultData) override;
  static ComponentParts Parts();

 private:
  void Set();
  void SetClearReward();

  TBL::MonsterAssaultTable::DailyDungeon::Handle dungeon_;
  NpcStand npc_{this};
};
