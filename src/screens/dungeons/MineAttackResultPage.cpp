/*
 * Shows what a won mine battle has brought, and the floor's daily yield below it. Entering checks
 * the result, waits for the NPC to stand in its slot, fills the texts and rewards, and then runs
 * the base page's own entry. The rewards are drawn by the same two functions that the stage info
 * widget uses.
 */
#include "screens/dungeons/MineAttackResultPage.h"

#include "core/Global.h"
#include "network/BattleResultData.h"
#include "screens/dungeons/DungeonNpc.h"
#include "screens/dungeons/MineAttackStageInfoWidget.h"
#include "ui/PageManager.h"
#include "ui/data/DungeonData.h"

ComponentParts MineAttackResultPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MineAttackResultPage, _clearRewardItemUIModule, _profitRewardRewardItemUIModule, _mineAttackTitleText,
              _clearRewardTitleText, _confirm_ButtonUIModule, _npcSlotTransform);
  return {fields, {}};
}

Task MineAttackResultPage::OnEnterPage(Value battleResultData) {
  const auto result = ResultIn(battleResultData);
  // Set dereferences the floor row, so a result without one leads back to the page before.
  if (!result || !result->tbl_InfiniteDungeon) {
    Global::PageManager()->OnBackPage();
    co_return;
  }
  co_await npc_.Show(kDungeonNpc, _npcSlotTransform);
  Set(*result);
  co_await Page::OnEnterPage(battleResultData);
}

void MineAttackResultPage::Set(const BattleResultData& result) {
  const MineFloors::Floor& floor = *result.tbl_InfiniteDungeon;
  SetText(_mineAttackTitleText, floor.InfiniteDungeon_Title);
  // Whoever was driven out is no longer in the player's state.
  const bool wasInvaded = result.infinity_isInvasion && result.before_GameTables;
  // A null monster, whether from no invasion or from one the tables lack, makes this show the
  // reward for clearing.
  ShowMineReward(floor, wasInvaded ? MineFloors(*result.before_GameTables).MonsterOf(floor) : nullptr,
                 _clearRewardTitleText, _clearRewardItemUIModule);
  ShowMineProfit(floor, _profitRewardRewardItemUIModule);
  if (!_confirm_ButtonUIModule) return;
  const auto leave = [this] { OnPageTransitions("DungeonPage", DungeonData{DungeonContents::MineAttack}); };
  _confirm_ButtonUIModule->SetButtonAction(true, {this, leave});
}
