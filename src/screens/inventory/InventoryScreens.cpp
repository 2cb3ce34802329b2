/*
 * Makes the components of the inventory screens known by type, in one call; some name a second
 * type beside their own, as InventoryPage does with Page, its base class.
 */
#include "screens/ScreenTypes.h"
#include "screens/inventory/InvenIndividualSalesWidget.h"
#include "screens/inventory/InventoryPage.h"

void RegisterInventoryScreens() {
  RegisterComponent<InvenTypeButton>();
  RegisterComponent<InventoryListElement, DynamicListElement>();
  RegisterComponent<InventoryList, DynamicListGrid>();
  RegisterComponent<InventoryInfo>();
  RegisterComponent<InventoryMultiSelectPanel>();
  RegisterComponent<InventoryPage, Page>();
  RegisterComponent<InvenIndividualSalesWidget, Widget>();
}
