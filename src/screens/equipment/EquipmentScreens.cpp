/*
 * Registers the component types of the equipment screens in one call. Some are registered with a
 * second type: a general one such as Widget, or another screen of this group.
 */
#include "screens/ScreenTypes.h"
#include "screens/equipment/CharacterEquipmentInfoWidget.h"
#include "screens/equipment/CharacterEquipmentManagementWidget.h"
#include "screens/equipment/CharacterManagementPage.h"
#include "screens/equipment/CharacterStatInfoWidget.h"
#include "screens/equipment/EquipmentChangeWidget.h"
#include "screens/equipment/GemSettingWidget.h"
#include "screens/equipment/ItemEnchantManagementWidget.h"
#include "screens/equipment/ItemGetCompleteWidget.h"
#include "screens/equipment/ItemReinforcementWidget.h"
#include "screens/equipment/ItemSkillManagementWidget.h"

void RegisterEquipmentScreens() {
  RegisterComponent<CharacterManagementPage, Page>();
  RegisterComponent<CharacterStatInfoWidget, StatInfoWidget>();
  RegisterComponent<CharacterEquipmentInfoWidget, Widget>();
  // The second type here is one that was registered just before. The two gem widgets further down
  // follow GemSettingWidget in the same way, so a new entry that builds on another belongs below
  // it.
  RegisterComponent<CharacterEquipmentAttribGemWidget, CharacterEquipmentInfoWidget>();
  RegisterComponent<CharacterEquipmentManagementWidget, Widget>();
  RegisterComponent<EquipmentChangeUIModule>();
  RegisterComponent<EquipmentChangeWidget, Widget>();

  // Registered without a second type, as EquipmentChangeUIModule is.
  RegisterComponent<ItemReinforcementToggleElement>();
  RegisterComponent<ItemReinforcementWidget, Widget>();
  RegisterComponent<ItemEnchantManagementWidget, Widget>();
  RegisterComponent<GemSettingWidget, Widget>();
  RegisterComponent<EquippedItemGemWindowWidget, GemSettingWidget>();
  RegisterComponent<EquippedItemAttribGemWidget, GemSettingWidget>();
  RegisterComponent<ItemSkillManagementWidget, Widget>();
  RegisterComponent<ItemGetCompleteWidget, Widget>();
}
