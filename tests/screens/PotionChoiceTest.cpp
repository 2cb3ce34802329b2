/*
 * Tests the choice of potions for a battle without a server: two kinds go straight into the
 * signed-in player's bag, one of them already in use, and touches on the list and on the places
 * for chosen potions must change EquippedItems and the marks alike.
 */
#include "protocol/Items.h"
#include "protocol/Player.h"
#include "screens/battle/control/InGameItemSettingWidget.h"
#include "tests/ui/ScreenTest.h"

namespace {

TEST_F(ScreenTest, APlayerTakesTwoPotionsIntoBattle) {
  ReadTables({"MessageTable", "ItemTable", "ContentsManagerTable", "PageFlowTable"});
  auto& player = SignIn(3);
  constexpr int plain = 72001, strong = 72002;
  std::vector<std::shared_ptr<Database::game::t_inventory>> bag;
  for (const int id : {plain, strong}) {
    bag.push_back(std::make_shared<Database::game::t_inventory>());
    // The item's id serves as its uid too, which is unique here because each kind has one row.
    bag.back()->item_uid = bag.back()->item_id = id;
    bag.back()->count = 3;
  }
  player.m_t_inventory_List = bag;
  const auto chosen = std::make_shared<Database::game::t_item_use>();
  chosen->item_id = plain;
  player.m_t_character->item_use = std::vector{chosen};

  Pages().AddWidget("Widgets/InGameItemSettingWidget");
  Settle();
  const auto window = Pages().GetWidget<InGameItemSettingWidget>("Widgets/InGameItemSettingWidget");
  ASSERT_TRUE(window);
  const auto elementOf = [&window](int id) {
    for (const auto& element : window->Listed()) {
      if (element->ItemId() == id) return element;
    }
    return Ref<InGamePotionElement>();
  };
  ASSERT_TRUE(elementOf(plain) && elementOf(strong));
  EXPECT_TRUE(elementOf(plain)->_equipMark->IsActiveSelf());
  Tap(elementOf(plain));  // it is chosen already
  EXPECT_EQ(window->EquippedItems(), (std::vector{plain}));
  Tap(elementOf(strong));
  EXPECT_EQ(window->EquippedItems(), (std::vector{plain, strong}));
  // The first place holds the plain potion; a touch there takes it out, where one in the list
  // didn't.
  Tap(window->_equipped_InGamePotionElement[0]);
  EXPECT_EQ(window->EquippedItems(), (std::vector{strong}));
  EXPECT_FALSE(elementOf(plain)->_equipMark->IsActiveSelf());
}

}  // namespace
