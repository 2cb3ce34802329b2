/*
 * Tries out equipment, enchanting, gems, sales, the places where an item is found, and the shared
 * storage, with an account that has come far enough to own the items. Most tests open a widget on
 * an owned item, touch its buttons and compare the player's tables before and after. Some write
 * counts, gold or limits straight into those tables, and where a widget is already open it has to
 * be told of the change by hand. Others touch twice or close a window while something is under
 * way, to see that nothing is sent or spent twice.
 */
#include "battle/character/CharacterManager.h"
#include "player/Item.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/campaign/CampaignExplorationSettingWidget.h"
#include "screens/hero/CharacterEquipmentManagementWidget.h"
#include "screens/hero/CharacterManagementPage.h"
#include "screens/hero/GemSettingWidget.h"
#include "screens/hero/ItemEnchantManagementWidget.h"
#include "screens/hero/ItemGetCompleteWidget.h"
#include "screens/hero/ItemReinforcementWidget.h"
#include "screens/inventory/InvenIndividualSalesWidget.h"
#include "screens/inventory/InventoryPage.h"
#include "screens/inventory/Warehouse.h"
#include "server/ComeFar.h"
#include "tests/screens/PlayedScreenTest.h"
#include "ui/StatRows.h"
#include "ui/items/AcquisitionPathWidget.h"

using namespace Database::game;

namespace {

class ItemsTest : public PlayedScreenTest {
 protected:
  ItemsTest() : PlayedScreenTest({}, ComeFar) {}

  // Looks the item up at each call, so after an answer it gives the present record. With several
  // stacks of one id it is the first, and without any it is null.
  static OwnedItem Owned(int id) {
    const auto items = DataExtension::Function::GetInventoryDataList(State(), id);
    return items.empty() ? nullptr : items[0];
  }
  static constexpr int kWeapons = 1001, kBetter = 10102, kTimber = 70203;
};

TEST_F(ItemsTest, AQuickLookAtAnotherTabStaysOnThePage) {
  using enum CharacterManagementType;
  for (const char* const folder : {"Motions", "Characters/Tanker"})
    AddContentFolder(CONTENT_FOLDER "/resources", folder);
  Pages().TransitionWithData("CharacterManagementPage", CharacterManagementDataType{skill});
  Settle(40);
  const auto tabs = CastTo<CharacterManagementPage>(Pages().CurrentPage())->_buttonUIModules;
  Tap(tabs[0]);
  WaitUntil([] { return Pages().IsOpen("Widgets/CharacterStatInfoWidget"); });
  // The first tab is left as soon as its window is open. The 100 frames after it give whatever is
  // still loading time to come in, and none of it may lead away from the page.
  Tap(tabs[1]);
  Settle(100);
  EXPECT_EQ(Pages().CurrentPageResourcePath(), "CharacterManagementPage");
}

TEST_F(ItemsTest, AWeaponIsComparedAndPutOn) {
  const auto widget = Open<CharacterEquipmentManagementWidget>("Widgets/CharacterEquipmentManagementWidget", kWeapons);
  // The first row of the list has to be the better weapon, as its id is checked once it is worn.
  const auto better = widget->_large_equipmentInvenList._obj->GetBelow<EquipmentItemElement>();
  TapAndWait(better);
  const auto& window = widget->_SelectedEquipmentItemInfo;
  ASSERT_TRUE(window->IsActive());
  // Something is already worn in this place, so the window shows the comparison as well.
  EXPECT_TRUE(window->_itemAbilityCompareAbilityState._obj->IsActiveSelf());
  TapAndWait(window->GetItemInforceButton(4));
  EXPECT_EQ(FindWorn(kWeapons)->item_id, kBetter);
  EXPECT_FALSE(window->IsActive());
  // The list is still there with a visible first row after the exchange.
  EXPECT_EQ(widget->_large_equipmentInvenList._obj->GetBelow<EquipmentItemElement>()->Host()->IsActiveSelf(), true);
}

TEST_F(ItemsTest, ThePanelCountsAllThatABraceletProtectsFrom) {
  constexpr int kCriticalResistance = 160386;
  // The rows are worked out from the character's status and not from a screen. The row is used
  // unchecked, so it has to be there even before its value is compared.
  const auto rows = StatRows::OfPlayer(*CharacterManager::GetPlayerStatusManager(*State().m_t_character));
  EXPECT_EQ(std::ranges::find(rows, kCriticalResistance, &StatRows::Row::title)->value, 5);
}

TEST_F(ItemsTest, TheEnchantButtonSaysWhatIsMissing) {
  const OwnedItem weapon = Owned(kBetter);
  const auto widget = Open<ItemReinforcementWidget>(
      "Widgets/ItemReinforcementWidget", ItemReinforcementTargetInfo(ItemReinforcementToggleType::enchant, *weapon));
  const auto tab = CastTo<ItemEnchantManagementWidget>(widget->_itemEnchantManagementWidget);
  // Sets the stock and the gold without the server. The tab has to hear of the change before the
  // touch, or it would judge by the old numbers.
  const auto touch = [&](int timber, std::int64_t gold) {
    Owned(kTimber)->count = timber;
    State().m_t_player->gold = gold;
    tab->OnCSChangeGameDataTable({});
    Tap(tab->_buttonUIModule);
  };
  // The price is 4 timbers and 1200 gold. Here one timber is missing, in the next touch one gold,
  // and the last one has exactly enough.
  touch(3, 5000);
  EXPECT_EQ(Toast(), "You don't have enough.");
  touch(4, 1199);
  EXPECT_TRUE(Pages().IsOpen("Widgets/PopupWidget")) << "the way to the shop";
  // Closes the question, which would otherwise lie over the button for the next touch.
  Pages().OnBackButtonAction();

  // A tab that is closed while the hammer swings asks for nothing.
  touch(4, 1200);
  tab->FinalizeWidget();
  // The request goes out when the hammer has come down, so the 60 frames give it time to be sent
  // if closing the tab hadn't stopped it.
  for (int frame = 0; frame < 60; ++frame) world.RunFrame(0.02);
  EXPECT_FALSE(Global::NetworkManager()->IsNotworkProcessing());
  EXPECT_EQ(Owned(kBetter)->enchant_grade, 0);
}

TEST_F(ItemsTest, ASecondTouchWhileTheHammerSwingsEnchantsNothing) {
  const auto widget =
      Open<ItemReinforcementWidget>("Widgets/ItemReinforcementWidget",
                                    ItemReinforcementTargetInfo(ItemReinforcementToggleType::enchant, *Owned(kBetter)));
  const auto tab = CastTo<ItemEnchantManagementWidget>(widget->_itemEnchantManagementWidget);
  Tap(tab->_buttonUIModule);
  // Such news refreshes the tab in the middle of the swing, and may not make the button ready
  // again.
  tab->OnCSChangeGameDataTable({});  // something else has come from the server
  Tap(tab->_buttonUIModule);
  WaitUntil([] { return Owned(kBetter)->enchant_grade > 0; });
  // The first enchantment has arrived. A second one that was sent by mistake would still be on its
  // way, so the grade is compared after these waits.
  Settle();
  WaitForServer();
  EXPECT_EQ(Owned(kBetter)->enchant_grade, 1);
}

TEST_F(ItemsTest, TheTopBarComesAboveTheReinforcementAndGoesBack) {
  Enter("LobbyPage");
  const auto layer = [] { return Pages().GetWidget("Widgets/HudWidget")->Canvas->sortingOrder; };
  const int before = layer();
  const auto widget =
      Open<ItemReinforcementWidget>("Widgets/ItemReinforcementWidget",
                                    ItemReinforcementTargetInfo(ItemReinforcementToggleType::enchant, *Owned(kBetter)));
  // The bar is raised above the window so that it stays in sight, and its old layer has to return
  // when the window goes.
  EXPECT_GT(layer(), widget->Canvas->sortingOrder);
  widget->OnRemoveSelf();
  EXPECT_EQ(layer(), before);
  EXPECT_TRUE(Pages().GetWidget("Widgets/HudWidget")->IsActive);
}

TEST_F(ItemsTest, AGemGoesIntoTheFirstEmptySocketAndComesOutAgain) {
  const OwnedItem weapon = Owned(kBetter);
  const auto widget = Open<ItemReinforcementWidget>(
      "Widgets/ItemReinforcementWidget", ItemReinforcementTargetInfo(ItemReinforcementToggleType::socket, *weapon));
  const auto tab = CastTo<EquippedItemGemWindowWidget>(widget->_equippedItemGemWindowWidget);
  // Index 1 is the first socket that is free on this weapon. The id there is 0 while it is empty.
  const auto gem = [] { return Owned(kBetter)->gem_sockets[1]->equip_item_id; };
  TapAndWait(tab->GemitemEquipButton);
  EXPECT_NE(gem(), 0);
  const auto socket = tab->_socketItemElementObj->Host()->Parent()->GetBelow<SocketItemElement>();
  Tap(socket->RemoveButton);
  // Taking a gem out asks first; the second button agrees.
  TapAndWait(Pages().GetWidget("Widgets/PopupWidget")->ButtonList[1]._buttonUIModule);
  EXPECT_EQ(gem(), 0);

  // A second touch takes another of the gem that was chosen, not the first of the list.
  const auto chosen = tab->GemItemIvenElement->Host()->Parent()->GetAllBelow<GemItemIvenElement>()[1];
  Tap(chosen);
  for (int i = 0; i < 2; ++i) TapAndWait(tab->GemitemEquipButton);
  // The two touches filled sockets 1 and 2 in turn, and equal ids show that both took the chosen
  // kind.
  EXPECT_EQ(Owned(kBetter)->gem_sockets[2]->equip_item_id, gem());
}

TEST_F(ItemsTest, ManyStacksAreSoldForOnePrice) {
  Enter("InventoryPage");
  const auto page = CastTo<InventoryPage>(Pages().CurrentPage());
  ASSERT_TRUE(page->_inventoryInfo->Host()->IsActiveSelf());
  Tap(page->_multiSelectButtonUIModule);
  EXPECT_FALSE(page->_inventoryInfo->Host()->IsActiveSelf());
  Tap(page->_inventoryMultiSelectPanel->_sellButtonUIModule);
  // With nothing chosen the button answers with a toast, and no question about a price appears.
  EXPECT_EQ(Toast(), "Nothing is chosen.");
  std::int64_t price = 0;
  std::vector<std::int64_t> chosen;
  // The list is changed before the mode is set, so the choice begins on the tiles that are touched
  // below.
  page->SetInventoryList(eInventoryType::ATTRIBUTE);
  page->SetMultiSelectState(true);
  // Places 0 and 3 remain, since the second touch on place 2 takes it back. That makes the two
  // items expected below.
  for (const std::size_t place : {0, 2, 3, 2}) {  // the third one is touched twice
    // The tiles are fetched again for each touch, as a touch may have rebuilt the list.
    const auto tile = page->_inventoryList->Host()->GetAllBelow<InventoryListElement>()[place];
    Tap(tile);
  }
  const auto& panel = *page->_inventoryMultiSelectPanel;
  ASSERT_EQ(panel._inventoryList->Items().size(), 2u);
  // Price and uids are noted before the sale, which empties the panel. Whole stacks are sold, so
  // the full count goes into the price.
  for (const OwnedItem& item : panel._inventoryList->Items()) {
    price += PriceOf(*item, item->count);
    chosen.push_back(item->item_uid);
  }
  const std::int64_t gold = State().m_t_player->gold;
  Tap(panel._sellButtonUIModule);
  Settle();
  TapAndWait(Pages().GetWidget("Widgets/SellPopupWidget")->ButtonList[1]._buttonUIModule);
  EXPECT_EQ(State().m_t_player->gold, gold + price);
  for (const std::int64_t uid : chosen) EXPECT_FALSE(DataExtension::Function::GetInventoryData(State(), uid));
  EXPECT_TRUE(panel._emptyNotify->IsActiveSelf());
}

TEST_F(ItemsTest, AStackIsSoldInPartAndNeverForANegativePrice) {
  const OwnedItem timber = Owned(kTimber);
  const auto widget = Open<InvenIndividualSalesWidget>("Widgets/InvenIndividualSalesWidget", timber);
  EXPECT_EQ(widget->_selectCounttext->text, "1");
  Tap(widget->_sliderUIModule->_plusButtonUIModule);
  EXPECT_EQ(widget->_selectCounttext->text, "2");
  // A copy of the number, because the record itself may change with the answer.
  const int before = timber->count;
  TapAndWait(widget->_sellButtonUIModule);
  EXPECT_EQ(Owned(kTimber)->count, before - 2);
  EXPECT_FALSE(widget->IsActive);

  // Whose answer is lost isn't told that it failed: he would sell as many again.
  using GameSlice::GameServer::ItemSell;
  game.On<ItemSell>([](const auto&) -> ItemSell::Out { throw Rpc::UnknownException(); });
  // The widget at this path is reused, which is why the reference from the first opening still
  // serves.
  Open<InvenIndividualSalesWidget>("Widgets/InvenIndividualSalesWidget", Owned(kTimber));
  TapAndWait(widget->_sellButtonUIModule);
  EXPECT_FALSE(widget->IsActive);
  // No message of failure, though the request threw: the sale may well have gone through.
  EXPECT_FALSE(Pages().IsOpen("Widgets/PopupWidget"));

  t_inventory heap;
  heap.item_id = kTimber;
  heap.count = 100'000;
  // The largest signed 16-bit number. 100,000 squeezed into 16 bits would come out as -31,072, and
  // the price would turn negative with it.
  EXPECT_EQ(CountToSell(heap), 32'767);
}

TEST_F(ItemsTest, PlacesLeadOnUnlessTheyAreClosed) {
  const auto widget = Open<AcquisitionPathWidget>(
      "Widgets/AcquisitionPathWidget", AcquisitionPathData(kTimber, 1000, AcquisitionLinkState::CharacterEquipment));
  EXPECT_EQ(widget->_itemNameText->text,
            fmt::format("Old Timber (<color=red>{}</color>/1,000)", Owned(kTimber)->count));
  struct Case {
    int type, value;
    std::string title, page;  // no page: the player stays where he is
  };
  // The type says what kind of place it is, the value which one. The 10102 here is a part of the
  // campaign and has nothing to do with kBetter. The last case names a place that doesn't exist:
  // its title stays bare and its button leads nowhere.
  const Case cases[] = {{4, 10102, "Campaign: Smoke over the stalls", "CampaignPage"},
                        {9, 1, "Exploration: Mussel banks", "CampaignPage"},
                        {10, 0, "Daily dungeon", "DungeonPage"},
                        {13, 0, "Arena rewards", ""},
                        {4, 99999, "Campaign: ", ""}};
  for (const Case& each : cases) {
    // Back to the lobby before each case, so that a link that leads nowhere can be told from one
    // that left the player on the page before.
    Enter("LobbyPage");
    const auto list = Open<AcquisitionPathWidget>(
        "Widgets/AcquisitionPathWidget", AcquisitionPathData(kTimber, 1000, AcquisitionLinkState::CharacterEquipment));
    const auto place = list->_acquisitionPathListElement->Host()->Parent()->GetBelow<AcquisitionPathListElement>();
    // Gives the first row a place of the test's choice instead of one that belongs to the item.
    place->Set(AcquisitionPathData(kTimber, 1000, AcquisitionLinkState::CharacterEquipment), each.type, each.value);
    EXPECT_EQ(place->_contentstext->text, each.title);
    TapAndWait(place->_linkButtonUIModule);
    EXPECT_EQ(Pages().CurrentPageResourcePath(), each.page.empty() ? "LobbyPage" : each.page) << each.title;
    // The item is kept in view on the way to the campaign, explorations included, and not
    // elsewhere.
    EXPECT_EQ(Global::NotificationManager()->TrackedItem() != nullptr, each.page == "CampaignPage") << each.title;
    if (each.type == 9) EXPECT_TRUE(OnPage<CampaignExplorationSettingWidget>()->Host()->IsActiveInScene());
  }
}

TEST_F(ItemsTest, TheSharedStorageGrowsInSteps) {
  using WareHouseContainer::WarehouseCommon;
  // 0 stands for no further step, whether the last one is reached or the storage is unknown.
  const auto next = [] {
    const auto step = WarehouseCommon::GetNextSharingTable();
    return step ? step->Index : 0;
  };
  // A reference to the manager's own data, so the changes below reach WarehouseCommon.
  auto& storage = Global::DataManager()->SharingStorageTable;
  const auto steps = TBL::SharingStorageTable::SharingStorage::All();
  // The step is recognised by the present limit: with the quantity of step 1 that is the current
  // one, and step 2 comes next.
  storage.table->m_t_sharing_limit->max = steps[1]->Quantity;
  EXPECT_EQ(WarehouseCommon::GetCurrentSharingTable(), steps[1]);
  EXPECT_EQ(next(), steps[2]->Index);
  storage.table->m_t_sharing_limit->max = steps.back()->Quantity;
  EXPECT_EQ(next(), 0);
  // Without a next step there is no price to pay, and so no expansion.
  EXPECT_FALSE(WarehouseCommon::CheckPriceSharingInvenExpansion());
  storage.table = nullptr;
  EXPECT_EQ(next(), 0) << "nothing is known of it";
}

}  // namespace
