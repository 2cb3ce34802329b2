/*
 * Registers the component classes of the smithy's screens in one call. The second type argument,
 * where there is one, is the class that the component extends, as with SmithyPage and Page;
 * SmithyManufactureListElement, which extends Component directly, has none.
 */
#include "screens/ScreenTypes.h"
#include "screens/smithy/SmithyExtractWidget.h"
#include "screens/smithy/SmithyManufactureWidget.h"
#include "screens/smithy/SmithyPage.h"

void RegisterSmithyScreens() {
  RegisterComponent<SmithyPage, Page>();
  RegisterComponent<SmithyManufactureEntranceWidget, Widget>();
  RegisterComponent<SmithyExtractEntranceWidget, Widget>();
  RegisterComponent<SmithyManufactureWidget, Widget>();
  RegisterComponent<SmithyManufactureListElement>();
  RegisterComponent<SmithyManufactureItem>();
  RegisterComponent<SmithyManufactureItemInfo>();
  RegisterComponent<SmithyExtractWidget, Widget>();
  RegisterComponent<SmithyExtractIvenItemListUI, DynamicListGrid>();
  RegisterComponent<SmithyExtractIvenItemListElement, DynamicListElement>();
  RegisterComponent<SmithyExtractMaterialItems>();
  RegisterComponent<SmithyExtractFX>();
}
