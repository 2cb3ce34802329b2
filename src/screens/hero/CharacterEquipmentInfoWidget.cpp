/*
 * Shows what the player's character wears, his combat power, and a button for each preset. Set
 * redraws it all from the game data table, both at opening and at each change of that table.
 * Touching a place opens the managing screen for its item type; touching a preset sends a request.
 */
#include "screens/hero/CharacterEquipmentInfoWidget.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "protocol/Characters.h"
#include "screens/hero/CharacterManagementPage.h"
#include "ui/ScreenLinks.h"
#include "ui/UIManager.h"

ComponentParts CharacterEquipmentInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterEquipmentInfoWidget, _characterEquipmentToggleElements, _battlePowerText);
  return {fields, {}};
}

void CharacterEquipmentInfoWidget::InitializeWidget(const Value& gameTables) {
  Set();
  Widget::InitializeWidget(gameTables);
}

void CharacterEquipmentInfoWidget::Set() {
  const int worn = Global::DataManager()->GameDataTable()->m_t_character->equip_group_uid;
  // The index of a button is also its preset number, which is compared with `equip_group_uid` and
  // sent in the request.
  for (int i = 0; i < std::ssize(ButtonList); ++i) {
    SetCustomButton(i, {this, [this, i] { OnChangeEquipGroup(i); }});
    ButtonList[static_cast<std::size_t>(i)]._buttonUIModule->SetChosen(i == worn);
  }
  CharacterEquipmentToggleElement::ShowAll(_characterEquipmentToggleElements, -1,
                                           {this, &CharacterEquipmentInfoWidget::OnEquipmentInfo});
  SetText(_battlePowerText, Numbers::Format(std::int64_t{DataExtension::GetPlayerCombatPower()}, "n0"));
}

void CharacterEquipmentInfoWidget::OnEquipmentInfo(Tolvane::Item::eEquipmentType, int itemType) {
  // ManagingWidget is virtual, so the gem version opens another window by overriding that alone.
  OpenScreen(ManagingWidget(), itemType);
}

// The preset already worn sends nothing. The chosen mark is not moved here: Set places it once the
// table holds the new preset.
void CharacterEquipmentInfoWidget::OnChangeEquipGroup(int preset) {
  if (preset == Global::DataManager()->GameDataTable()->m_t_character->equip_group_uid) return;
  Requests<ItemRequests>().RequestItemEquipGroupChange(static_cast<std::int16_t>(preset), {this, RefreshWornModel},
                                                       ShowFailure());
}
