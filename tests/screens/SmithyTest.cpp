/*
 * Drives the smithy and skill screens with simulated clicks and checks what they show. Tests put
 * inventory, gold and designs straight into the shared game state, then tell the open screen which
 * table changed, since it is this call that makes it look again. The smithy tests follow a choice
 * from list to panel to button and toast. Two others tap a button whose request is refused and
 * check that the screen keeps its earlier state.
 */
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "screens/skills/SkillManagementWidget.h"
#include "screens/smithy/SmithyExtractWidget.h"
#include "screens/smithy/SmithyManufactureWidget.h"
#include "tests/screens/PlayedScreenTest.h"

using GeneralClassForUI::ItemForUI;

namespace {

class SmithyTest : public PlayedScreenTest {
 protected:
  // Fills in just the fields the tests vary and leaves the others at their defaults. Tests tell
  // stacks apart by uid, so two pieces may share an id.
  static std::shared_ptr<Database::game::t_inventory> Piece(int uid, int id, int count, int grade = 0) {
    const auto item = std::make_shared<Database::game::t_inventory>();
    item->item_uid = uid;
    item->item_id = id;
    item->count = count;
    item->enchant_grade = grade;
    return item;
  }
};

TEST_F(SmithyTest, ThePanelTellsWhatIsStillMissing) {
  constexpr int kMaul = 10102, kHammer = 10101, kTimber = 70203, kFire = 290010, kDesign = 70601;
  const auto forge = Open<SmithyManufactureWidget>(
      "Widgets/SmithyManufactureWidget", SmithyManufactureData(Tolvane::Item::eEquipmentType::Weapon, kMaul, true));
  const SmithyManufactureItemInfo& panel = *forge->_manufactureItemInfo;
  // The maul is taken by its position in the first list element, so the assertion below stops the
  // test if the order of the list differs.
  const Ref<SmithyManufactureItem> maul =
      forge->Host()->GetAllBelow<SmithyManufactureListElement>()[0]->_manufactureItemList[1];
  ASSERT_EQ(maul->ItemRecord()->Item_ID, kMaul);
  EXPECT_TRUE(panel._sectionWhenShowObject->IsActiveSelf());  // it was asked for
  struct Case {
    int design;  // 0 none, 1 held, 2 opened
    // A grade of -1 leaves the hammer out of the inventory altogether, which the panel must call
    // "Missing" instead of not enhanced enough.
    int grade, timber, gold;
    // The null ofHammer belongs to cases that end before it is compared. A toast of "none" means
    // that the button must be released, so no toast is expected.
    const char *ofHammer, *toast;
  };
  // The last two cases mark the edge of the price: 7'999 gold is refused and 8'000 is enough. With
  // a hammer of grade 4 the text counts +4/+5, while too little timber leaves the hammer's text
  // empty.
  for (const Case& test :
       {Case{0, 5, 99, 99'999, nullptr, ""}, Case{1, 5, 99, 99'999, nullptr, ""},
        Case{2, 4, 99, 99'999, "Not enhanced enough\n+4/+5", "You don't have enough for this."},
        Case{2, -1, 99, 99'999, "Missing", "You don't have enough for this."},
        Case{2, 5, 1, 99'999, "", "You don't have enough for this."},
        Case{2, 5, 99, 7'999, "", "You don't have enough gold."}, Case{2, 5, 99, 8'000, "", "none"}}) {
    SCOPED_TRACE(fmt::format("{} {} {} {}", test.design, test.grade, test.timber, test.gold));
    std::vector items{Piece(1, kTimber, test.timber), Piece(2, kFire, 99)};
    if (test.grade >= 0) items.push_back(Piece(3, kHammer, 1, test.grade));
    State().m_t_inventory_List = items;
    State().m_t_player->gold = test.gold;
    const auto design = std::make_shared<Database::game::t_design_scroll>();
    design->item_id = kDesign;
    design->is_open = test.design == 2;
    State().m_t_design_scroll_List =
        test.design == 0 ? std::vector<std::shared_ptr<Database::game::t_design_scroll>>() : std::vector{design};
    // Comes after all the assignments, because the screen reads the state when told. It also hides
    // the details of the earlier choice, so each case has to pick the maul again.
    forge->OnCSChangeGameDataTable({"m_t_inventory_List"});
    EXPECT_FALSE(panel._sectionWhenShowObject->IsActiveSelf());
    maul->_buttonUIModule->OnClick();
    EXPECT_EQ(panel._designScrollSectionObject->IsActiveSelf(), test.design != 2);
    EXPECT_EQ(panel._designScrollNoHaveObject->IsActiveSelf(), test.design == 0);
    // Without an opened design the panel shows the design section, and the material texts and the
    // button are not compared.
    if (test.design != 2) continue;
    EXPECT_EQ(panel._largeDisableTextOfMaterial->text, test.ofHammer);
    EXPECT_EQ(panel._manufactureBtn->_isrelease, test.toast == std::string_view("none"));
    if (panel._manufactureBtn->_isrelease) continue;
    panel._manufactureBtn->OnClick();
    Settle();
    EXPECT_EQ(Toast(), test.toast);
  }
}

TEST_F(SmithyTest, APickIsTakenBackByItsOwnStack) {
  constexpr int kRuby = 301001;
  const auto extraction = Open<SmithyExtractWidget>("Widgets/SmithyExtractWidget", {});
  SmithyExtractMaterialItems& picks = *extraction->_materialItems;
  const auto pick = [](int uid, int count) {
    ItemForUI item;
    item.SetFromIventoryInfo(Piece(uid, kRuby, count));
    return item;
  };
  const int yield = TBL::ItemTable::Item::Find(kRuby)->Extract_Quantity;
  const auto fire = [&] { return picks._essenceCountTextList[0]->text; };
  EXPECT_TRUE(picks.AddItem(pick(1, 5)));
  EXPECT_TRUE(picks.AddItem(pick(2, 3)));
  // Both stacks hold the same item, so only the uid can tell them apart. Removal by item id could
  // take the first stack and leave 3 instead of 5.
  picks.RemoveItem(pick(2, 3));
  EXPECT_EQ(fire(), fmt::format("x{}", 5 * yield));
  // Stack 1 is still picked, so uids 2 to 10 bring the picks to exactly ten and uid 11 is one too
  // many.
  for (int uid = 2; uid <= 10; ++uid) EXPECT_TRUE(picks.AddItem(pick(uid, 1)));
  EXPECT_FALSE(picks.AddItem(pick(11, 1)));
  Settle();
  EXPECT_EQ(Toast(), "You can pick at most 10 items.");
}

TEST_F(SmithyTest, WhatIsWornStaysPickedWhenItIsRefused) {
  const auto extraction = Open<SmithyExtractWidget>("Widgets/SmithyExtractWidget", {});
  const auto things = extraction->Host()->GetAllBelow<SmithyExtractIvenItemListElement>();
  const auto cuff =
      *std::ranges::find_if(things, [](const auto& thing) { return thing->Host()->Name() == "Leather Cuff"; });
  Tap(cuff);
  TapAndWait(extraction->_materialItems->_extractBtn);
  // The toggle still being active shows that the refusal did not clear the pick, and the released
  // button lets the player try again.
  EXPECT_TRUE(cuff->_toggleBtn->IsActiveSelf());
  EXPECT_TRUE(extraction->_materialItems->_extractBtn->_isrelease);
}

TEST_F(SmithyTest, WhenTheLastThingOfAnEssenceIsGoneAllAreListed) {
  State().m_t_inventory_List = std::vector{Piece(1, 301001, 1), Piece(2, 302001, 1)};
  const auto extraction =
      Open<SmithyExtractWidget>("Widgets/SmithyExtractWidget", SmithyExtractData(eEssenceType::Fire));
  EXPECT_TRUE(extraction->_essenceTypeBtnList[1]->_button->on);
  // Only the fire item goes. The filter must fall back to button 0, which lists all, so the
  // remaining item keeps the empty notice hidden.
  State().m_t_inventory_List = std::vector{Piece(2, 302001, 1)};
  extraction->OnCSChangeGameDataTable({"m_t_inventory_List"});
  EXPECT_TRUE(extraction->_essenceTypeBtnList[0]->_button->on);
  EXPECT_FALSE(extraction->_noItemNotify->IsActiveSelf());
  State().m_t_inventory_List = {};
  extraction->OnCSChangeGameDataTable({"m_t_inventory_List"});
  EXPECT_TRUE(extraction->_noItemNotify->IsActiveSelf());
}

TEST_F(SmithyTest, ASetOfSkillsThatIsRefusedIsntShownAsTheOneInUse) {
  const auto skills = Open<SkillManagementWidget>("Widgets/SkillManagementWidget", {});
  const auto isOn = [&](int set) { return skills->ButtonList[set]._buttonUIModule->_button->on; };
  // The answer is left at its defaults, which the screen has to treat as a refusal. The handler
  // must be in place before the tap sends the request.
  game.On<GameSlice::GameServer::CharacterSkillGroupChange>(
      [](const auto&) { return GameSlice::GameServer::CharacterSkillGroupChange::Out{}; });  // a failure
  TapAndWait(skills->ButtonList[1]._buttonUIModule);
  EXPECT_TRUE(isOn(0));
  EXPECT_FALSE(isOn(1));
}

}  // namespace
