#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/DataExtension.h"
#include "protocol/PlayerState.h"
#include "screens/equipment/EquipmentChangeWidget.h"
#include "screens/inventory/InventoryPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/data/CharacterManagementDataType.h"
#include "ui/data/ItemReinforcementTargetInfo.h"
#include "ui/items/MaterialElements.h"

// Equipment and items of a character of some weeks, who plays on the stand-in server.

namespace {

void EnterPage(std::string page, Value data) {
  SignInAtServer(2);
  PageManager& pages = *Global::PageManager();
  pages.TransitionWithData(std::move(page), std::move(data));
  RunUntil([&] { return !pages.IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); });
}

template <CharacterManagementType tab>
void ShowTab() {
  EnterPage("CharacterManagementPage", CharacterManagementDataType{tab});
}

void ShowWeapons() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/CharacterEquipmentManagementWidget", 2001);
}

std::shared_ptr<Database::game::t_inventory> Weapon() {
  const auto& player = *Global::DataManager()->GameDataTable();
  return DataExtension::Function::GetInventoryDataList(player, 20102)[0];
}

template <ItemReinforcementToggleType tab>
void ShowReinforcement() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/ItemReinforcementWidget", ItemReinforcementTargetInfo(tab, *Weapon()));
}

void ShowAttributeGems() {
  ShowTab<CharacterManagementType::attribGem>();
  Global::PageManager()->AddWidget("Widgets/EquippedItemAttribGemWidget", 2001);
}

void ShowPresets() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/EquipmentChangeWidget");
}

void ShowSkillPresets() {
  ShowPresets();
  const auto widget = Global::PageManager()->GetWidget<EquipmentChangeWidget>("Widgets/EquipmentChangeWidget");
  widget->_skillButtonUIModule->OnClick();
}

void ShowPlaces() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/AcquisitionPathWidget",
                                   AcquisitionPathData(71002, 30, AcquisitionLinkState::CharacterEquipment));
}

void ShowFound() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget(
      "Widgets/ItemGetCompleteWidget",
      TrackingItemData{.itemid = 71001, .targetcount = 5, .acquisitionLinkState = AcquisitionLinkState::Smithy});
}

void ShowBag() { EnterPage("InventoryPage", {}); }

void ShowSale() {
  ShowBag();
  const auto page = CastTo<InventoryPage>(Global::PageManager()->CurrentPage());
  page->SetMultiSelectState(true);
  for (const int place : {1, 4, 5}) {
    page->_inventoryList->Host()
        ->GetAllBelow<InventoryListElement>()[static_cast<std::size_t>(place)]
        ->Host()
        ->Get<Button>()
        ->Click();
  }
}

void ShowSomeToSell() {
  ShowBag();
  CastTo<InventoryPage>(Global::PageManager()->CurrentPage())->_inventoryInfo->_sellButtonUIModule->OnClick();
}

void ShowTooltip() {
  ShowReinforcement<ItemReinforcementToggleType::enchant>();
  const auto widget = Global::PageManager()->GetWidget("Widgets/ItemReinforcementWidget");
  widget->Host()->GetAllBelow<MaterialDynamicListElement>()[2]->OnTooltip();
}

const AddSamples samples{{"hero", ShowTab<CharacterManagementType::info>, true},
                         {"gear", ShowTab<CharacterManagementType::inven>, true},
                         {"gems", ShowTab<CharacterManagementType::attribGem>, true},
                         {"wear", ShowWeapons, true},
                         {"enhance", ShowReinforcement<ItemReinforcementToggleType::enchant>, true},
                         {"sockets", ShowReinforcement<ItemReinforcementToggleType::socket>, true},
                         {"item-skill", ShowReinforcement<ItemReinforcementToggleType::skill>, true},
                         {"element-gems", ShowAttributeGems, true},
                         {"presets", ShowPresets, true},
                         {"skill-presets", ShowSkillPresets, true},
                         {"where-to-get", ShowPlaces, true},
                         {"found", ShowFound, true},
                         {"bag", ShowBag, true},
                         {"sell-many", ShowSale, true},
                         {"sell", ShowSomeToSell, true},
                         {"tooltip", ShowTooltip, true}};

}  // namespace
