/*
 * Shows a signed-in character's equipment, gems and bag as named samples, each a function without
 * arguments that the table at the end pairs with its name. Most of them sign in and change the
 * page through EnterPage, then add a widget over it or press a button by calling its handler. They
 * share the one player table and page manager behind Global, so what a sample changes in the
 * inventory has to be in place before the page or widget that shows it opens.
 */
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "player/DataExtension.h"
#include "protocol/PlayerState.h"
#include "screens/hero/EquipmentChangeWidget.h"
#include "screens/inventory/InventoryPage.h"
#include "tools/screens/SampleParty.h"
#include "ui/PageManager.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/data/CharacterManagementDataType.h"
#include "ui/data/ItemReinforcementTargetInfo.h"
#include "ui/items/MaterialElements.h"

// Equipment and items of a character of some weeks, who plays on the stand-in server.

namespace {

// Returns once the page has changed and no request to the server is running, so callers can look
// up the current page or add widgets right away. Signing in comes first because it fills the
// player's data for the page.
void EnterPage(std::string page, Value data) {
  SignInAtServer(2);
  PageManager& pages = *Global::PageManager();
  pages.TransitionWithData(std::move(page), std::move(data));
  RunUntil([&] { return !pages.IsChangingPage() && !Global::NetworkManager()->IsNotworkProcessing(); });
}

// The tab is a template argument, not a parameter, so that each instance is a plain function that
// fits the table of samples.
template <CharacterManagementType tab>
void ShowTab() {
  EnterPage("CharacterManagementPage", CharacterManagementDataType{tab});
}

void ShowWeapons() {
  ShowTab<CharacterManagementType::inven>();
  Global::PageManager()->AddWidget("Widgets/CharacterEquipmentManagementWidget", 2001);
}

// Needs the inventory that signing in fills, so call it after ShowTab. The list must hold at least
// one match, since its first entry is taken. The returned pointer keeps the row alive after the
// temporary list is gone.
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
  // Looked up by the same path under which ShowPresets added it.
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

// So many stacks in all, of what the game has.
template <int count>
void ShowBagOf() {
  SignInAtServer(2);
  auto& items = Global::DataManager()->GameDataTable()->m_t_inventory_List.Items();
  // What is left must not be empty when count is above 0, since the loop below takes a remainder
  // by its size.
  std::erase_if(items, [](const auto& item) { return item->item_id < 50000; });
  // A copy of the pointers, so the rows survive the clear below and can serve as patterns.
  const auto all = items;
  items.clear();
  for (std::size_t i = 0; i < count; ++i) {
    // Goes round the patterns: with 30 of them, the stack at i = 31 copies pattern 1. Each stack
    // is a row of its own, so that its new uid doesn't change another's.
    items.push_back(std::make_shared<Database::game::t_inventory>(*all[i % all.size()]));
    items.back()->item_uid = static_cast<std::int64_t>(i) + 1;
  }
  PageManager& pages = *Global::PageManager();
  pages.Transition("InventoryPage");
  RunUntil([&] { return !pages.IsChangingPage(); });
}

// One of them beside the one that is worn.
void ShowComparison() {
  ShowWeapons();
  const auto window = Global::PageManager()->GetWidget("Widgets/CharacterEquipmentManagementWidget");
  window->Host()->GetBelow<EquipmentItemElement>()->OnClick();
}

// So many weapons beside the one that is worn.
template <int count>
void ShowWeaponsOf() {
  ShowTab<CharacterManagementType::inven>();
  auto& items = Global::DataManager()->GameDataTable()->m_t_inventory_List.Items();
  // Held here before the list lets go of it, because the copies below are made from it.
  const auto weapon = Weapon();
  // Compares pointers, so just this row goes and other rows of the same item stay.
  std::erase(items, weapon);
  for (int i = 0; i < count; ++i) {
    items.push_back(std::make_shared<Database::game::t_inventory>(*weapon));
    items.back()->item_uid = 100'000 + i;
    // Grades run from 0 to 10 and then start again: i = 10 gives 10, i = 11 gives 0.
    items.back()->enchant_grade = i % 11;
  }
  Global::PageManager()->AddWidget("Widgets/CharacterEquipmentManagementWidget", 2001);
}

// Touches some stacks in the bag that somebody pays for.
void TouchGoods(const InventoryPage& page, int count) {
  for (const auto& element : page._inventoryList->Host()->GetAllBelow<InventoryListElement>()) {
    // The count is tested first, so no price is asked once enough are touched. Stacks with a price
    // of 0 are passed over without being counted, and if there are fewer goods than asked for,
    // fewer are touched.
    if (count == 0 || PriceOf(*page._inventoryList->Items().at(element->SeqNumber), 1) == 0) continue;
    element->Host()->Get<Button>()->Click();
    --count;
  }
}

void ShowSale() {
  ShowBag();
  const auto page = CastTo<InventoryPage>(Global::PageManager()->CurrentPage());
  // Set before the clicks, so that all of them are made in that state.
  page->SetMultiSelectState(true);
  TouchGoods(*page, 3);
}

void ShowSomeToSell() {
  ShowBag();
  const auto page = CastTo<InventoryPage>(Global::PageManager()->CurrentPage());
  TouchGoods(*page, 1);
  // Comes after the click, so a stack has been touched before the sale is asked for.
  page->_inventoryInfo->_sellButtonUIModule->OnClick();
}

void ShowTooltip() {
  ShowReinforcement<ItemReinforcementToggleType::enchant>();
  const auto widget = Global::PageManager()->GetWidget("Widgets/ItemReinforcementWidget");
  // The third material, so the widget must list at least three.
  widget->Host()->GetAllBelow<MaterialDynamicListElement>()[2]->OnTooltip();
}

const AddSamples samples{{"hero", ShowTab<CharacterManagementType::info>, true},
                         {"gear", ShowTab<CharacterManagementType::inven>, true},
                         {"gems", ShowTab<CharacterManagementType::attribGem>, true},
                         {"wear", ShowWeapons, true},
                         {"compare", ShowComparison, true},
                         {"enhance", ShowReinforcement<ItemReinforcementToggleType::enchant>, true},
                         {"sockets", ShowReinforcement<ItemReinforcementToggleType::socket>, true},
                         {"item-skill", ShowReinforcement<ItemReinforcementToggleType::skill>, true},
                         {"element-gems", ShowAttributeGems, true},
                         {"presets", ShowPresets, true},
                         {"skill-presets", ShowSkillPresets, true},
                         {"where-to-get", ShowPlaces, true},
                         {"found", ShowFound, true},
                         {"wear-none", ShowWeaponsOf<0>, true},
                         {"wear-200", ShowWeaponsOf<200>, true},
                         {"bag", ShowBag, true},
                         {"bag-empty", ShowBagOf<0>, true},
                         {"bag-one", ShowBagOf<1>, true},
                         {"bag-200", ShowBagOf<200>, true},
                         {"sell-many", ShowSale, true},
                         {"sell", ShowSomeToSell, true},
                         {"tooltip", ShowTooltip, true}};

}  // namespace
