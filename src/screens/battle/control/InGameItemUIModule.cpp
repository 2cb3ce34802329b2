/*
 * Draws one element for each potion stored for the character and opens the widget in which they
 * are chosen. Set builds the row from the game data, both when the module is enabled and when the
 * character's data change, so a new choice appears once it has reached that data.
 */
#include "screens/battle/control/InGameItemUIModule.h"

#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "protocol/Characters.h"
#include "protocol/Items.h"
#include "protocol/PlayerState.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts InGameItemUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(InGameItemUIModule, _buttonUIModule, _inGamePotionElement);
  return {fields, {}};
}

// Gives an empty list while there is no character data. Free slots, with an id of 0, are left out,
// so positions aren't kept: 0, 7 gives just 7.
std::vector<int> InGameItemUIModule::ChosenItems() {
  std::vector<int> items;
  const auto& player = Global::DataManager()->GameDataTable();
  if (!player || !player->m_t_character) return items;
  for (const auto& use : player->m_t_character->item_use) {
    if (use && use->item_id > 0) items.push_back(use->item_id);
  }
  return items;
}

void InGameItemUIModule::OnEnabled() {
  EventHanlder::OnEnabled();
  Set();
}

void InGameItemUIModule::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // The choice is part of the character's data, so other changes don't need a new row.
  if (HasAny(modifiedDataTypes, {"m_t_character"})) Set();
}

void InGameItemUIModule::Set() {
  if (_buttonUIModule) {
    _buttonUIModule->SetButtonAction(true, {this, &InGameItemUIModule::OnInGameItemSettingWidget});
  }
  if (!_inGamePotionElement) return Global::LogManager()->AddLog(LOG_TYPE::ERROR, "no element");
  const std::vector<int> items = ChosenItems();
  const auto row = Global::UIManager()->GetListElementArray(_inGamePotionElement, static_cast<int>(items.size()));
  // These elements only display, so they get no action.
  for (std::size_t i = 0; i < row.size(); ++i) row[i]->Set(items[i], {});
}

void InGameItemUIModule::OnInGameItemSettingWidget() {
  Global::PageManager()->AddWidget("Widgets/InGameItemSettingWidget");
}
