/*
 * Connects a stage panel to its monster list, to the party window and to changes of the player's
 * data, running the registered refresh when one of the data types it depends on has changed.
 */
#include "screens/campaign/StageInfoWidget.h"

#include "core/Changes.h"
#include "core/Global.h"
#include "ui/PageManager.h"

#include <algorithm>

ComponentParts StageInfoWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(StageInfoWidget, _huntDescText, _rewardItemUIModule, _monsterInfoUIModule);
  static constexpr NamedOperation operations[] = {OPERATION(StageInfoWidget, OnPartyGroupSetting)};
  return {fields, operations};
}

void StageInfoWidget::SetMonsterInfoUI(std::span<const int> monsterIds) {
  if (_monsterInfoUIModule) _monsterInfoUIModule->Set(monsterIds);
}

void StageInfoWidget::OnPartyGroupSetting() {
  Global::PageManager()->AddWidget("Widgets/CompanionGroupSettingWindowWidget");
}

void StageInfoWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // Calling the copy keeps the running callback alive while it assigns a new one to
  // refreshAction_.
  const Callback<> refresh = refreshAction_;  // it registers the next one
  const bool isShown = HasAny(modifiedDataTypes, {"m_t_player", "m_t_companion_hunt_group", "m_t_character",
                                                  "m_t_inventory_List", "m_t_count_check_List"});
  if (isShown) refresh();
}
