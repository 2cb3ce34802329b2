/*
 * Registers the component types of the hero screens in one call, giving the base class as the
 * second type argument where one is named.
 */
#include "screens/ScreenTypes.h"
#include "screens/hero/CharacterEquipmentInfoWidget.h"
#include "screens/hero/CharacterEquipmentManagementWidget.h"
#include "screens/hero/CharacterManagementPage.h"
#include "screens/hero/CharacterStatInfoWidget.h"
#include "screens/hero/EquipmentChangeWidget.h"
#include "screens/hero/GemSettingWidget.h"
#include "screens/hero/ItemEnchantManagementWidget.h"
#include "screens/hero/ItemGetCompleteWidget.h"
#include "screens/hero/ItemReinforcementWidget.h"
#include "screens/hero/ItemSkillManagementWidget.h"

void RegisterHeroScreens() {
  RegisterComponent<CharacterManagementPage, Page>();
  RegisterComponent<CharacterStatInfoWidget, StatInfoWidget>();
  RegisterComponent<CharacterEquipmentInfoWidget, Widget>();
  // Where a base and a class derived from it are both in this list, the base comes first; new
  // entries should keep to that.
  RegisterComponent<CharacterEquipmentAttribGemWidget, CharacterEquipmentInfoWidget>();
  RegisterComponent<CharacterEquipmentManagementWidget, Widget>();
  RegisterComponent<EquipmentChangeUIModule>();
  RegisterComponent<EquipmentChangeWidget, Widget>();

  RegisterComponent<ItemReinforcementToggleElement>();
  RegisterComponent<ItemReinforcementWidget, Widget>();
  RegisterComponent<ItemEnchantManagementWidget, Widget>();
  // This class is abstract, and the two entries below name it as their base. Its Parts lists the
  // members they share, and EquippedItemGemWindowWidget declares no Parts of its own.
  RegisterComponent<GemSettingWidget, Widget>();
  RegisterComponent<EquippedItemGemWindowWidget, GemSettingWidget>();
  RegisterComponent<EquippedItemAttribGemWidget, GemSettingWidget>();
  RegisterComponent<ItemSkillManagementWidget, Widget>();
  RegisterComponent<ItemGetCompleteWidget, Widget>();
}
