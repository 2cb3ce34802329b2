#include "screens/ScreenTypes.h"
#include "screens/equipment/CharacterEquipmentInfoWidget.h"
#include "screens/equipment/CharacterEquipmentManagementWidget.h"
#include "screens/equipment/CharacterManagementPage.h"
#include "screens/equipment/CharacterStatInfoWidget.h"

void RegisterEquipmentScreens() {
  RegisterComponent<CharacterManagementPage, Page>();
  RegisterComponent<CharacterStatInfoWidget, StatInfoWidget>();
  RegisterComponent<CharacterEquipmentInfoWidget, Widget>();
  RegisterComponent<CharacterEquipmentAttribGemWidget, CharacterEquipmentInfoWidget>();
  RegisterComponent<CharacterEquipmentManagementWidget, Widget>();
}
