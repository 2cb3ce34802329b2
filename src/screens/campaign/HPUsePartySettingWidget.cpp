/*
 * Adds the companions' remaining health to the campaign party editor. Tiles show it, a touch on a
 * companion without health is answered with a toast, and the automatic choice leaves such
 * companions out. All of this goes through one lookup in the arena challenge of the current game
 * tables, so what is shown and what can be picked agree.
 */
#include "screens/campaign/HPUsePartySettingWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Arena.h"
#include "protocol/Companions.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

// What is left of a companion's health; those without a record haven't fought.
static float GetHpRate(const Database::game::t_companion& companion) {
  const auto& challenge = Global::DataManager()->GameDataTable()->m_t_arena_challenge;
  // No challenge and no record for this companion both end in null, which counts as full health, a
  // rate of 1.
  const auto record = challenge ? FindRow(challenge->companion_info,
                                          &Database::game::t_challenge_companion::character_id, companion.character_id)
                                : nullptr;
  return record ? record->hp : 1;
}

static void ShowHp(const std::vector<Ref<PartySettingElement>>& tiles) {
  for (const auto& tile : tiles) {
    if (tile && tile->GetCompanionInfo()) tile->SetCurrentHP(GetHpRate(*tile->GetCompanionInfo()));
  }
}

void HPUsePartySettingWidget::SetSelectedPartySettingElements() {
  // The base goes first, because ShowHp reads the companions from the tiles that it has set.
  CampaignPartySettingWidget::SetSelectedPartySettingElements();
  ShowHp(_selected_partySettingElements);
}

std::vector<Ref<PartySettingElement>> HPUsePartySettingWidget::SetCompanionList(Companions companions) {
  auto tiles = CampaignPartySettingWidget::SetCompanionList(std::move(companions));
  ShowHp(tiles);
  return tiles;
}

void HPUsePartySettingWidget::BroadCastSelectCompanion(const Ref<PartySettingElement>& tile) {
  constexpr int kTooHurt = 11000214;
  const Companion& companion = tile->GetCompanionInfo();
  // This has to come before the base hears of the touch. A rate of 0 is refused while 0.01 is
  // still accepted, and a tile without a companion goes on to the base.
  if (companion && GetHpRate(*companion) <= 0) {
    return Global::UIManager()->ShowToast(UIExtension::TextExtension::GetMessageText(kTooHurt));
  }
  CampaignPartySettingWidget::BroadCastSelectCompanion(tile);
}

void HPUsePartySettingWidget::OnSetAutoSelectButtonUIModule() {
  Companions companions = OwnedCompanions();
  // The same limit as for a touch, so the automatic choice can't bring in someone whom the player
  // couldn't pick.
  std::erase_if(companions, [](const Companion& each) { return GetHpRate(*each) <= 0; });
  AutoSelect(std::move(companions));
}
