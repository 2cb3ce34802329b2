/*
 * Plays the companion screens: the roster, level food, gear, skills and gems. The fixture hands
 * ComeFar to its base class, and the tests rely on the progress it gives, for example that Pelka
 * is there and Torrel isn't summoned. State() is shared by both sides: tests write levels, gold or
 * item counts into it before a widget opens, and read it again after the server has answered.
 * Widgets are opened by path and companion id, and opening a path again fills the same widget for
 * the next companion.
 */
#include "player/CompanionMangementUtility.h"
#include "player/DataExtension.h"
#include "protocol/Companions.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Skills.h"
#include "screens/companions/CompanionEquipmentWidget.h"
#include "screens/companions/CompanionJewelSettingWidget.h"
#include "screens/companions/CompanionLevelPotionWidget.h"
#include "screens/companions/CompanionManagementPage1.h"
#include "screens/companions/CompanionSkillManagementWidget.h"
#include "screens/companions/ComposeCompanionItemWidget.h"
#include "server/ComeFar.h"
#include "tests/screens/PlayedScreenTest.h"

namespace {

constexpr int kBosk = 101, kPelka = 102, kQuillan = 103, kSennet = 104, kTorrel = 105, kIlva = 106;

class CompanionsTest : public PlayedScreenTest {
 protected:
  CompanionsTest() : PlayedScreenTest({}, ComeFar) {}

  // Dereferences what it finds, so it is meant for companions the player already has.
  static Database::game::t_companion& Companion(int id) {
    return *DataExtension::Function::GetCompanionData(State(), id);
  }
  // The first stack of this item. at(0) throws when the player holds none, which ends the test
  // instead of reading past the list.
  static std::shared_ptr<Database::game::t_inventory> Held(int item) {
    return DataExtension::Function::GetInventoryDataList(State(), item).at(0);
  }
};

TEST_F(CompanionsTest, TheOwnOnesComeFirstAndTheStrongestOfThem) {
  Enter("CompanionManagementPage1");
  const auto page = CastTo<CompanionManagementPage1>(Pages().CurrentPage());
  const auto& roster = page->_companionThumnailList;
  // Reads the rows at the time of the call, so the same check works before and after a tab is
  // tapped.
  const auto listed = [&] {
    std::vector<int> ids;
    for (const auto& row : roster->GetCurrentCharacterListTables()) ids.push_back(row->character_id);
    return ids;
  };
  // The order isn't that of the ids: 102 stands before 101. Torrel, who isn't summoned, comes
  // after Quillan although that one ranks last of the four in front.
  EXPECT_EQ(listed(), (std::vector{kPelka, kBosk, kSennet, kQuillan, kTorrel, kIlva}));
  Tap(roster->_tapButtonUIModule[3]);
  EXPECT_EQ(listed(), (std::vector{kQuillan, kIlva}));
  // Changing the tab also moves the selection, here to the first of the rows that are left.
  EXPECT_EQ(roster->Target_character_id(), kQuillan);

  // The arrows of his panel lead through the same ones.
  Tap(roster->_InfoStateButtonUIModule);
  Settle();
  const auto& panel = page->_companionManagement;
  EXPECT_EQ(panel->_companionNameText->text, "Quillan");
  EXPECT_FALSE(panel->_DevAlarm->IsActiveSelf());
  // In the full list Quillan's neighbours are Sennet and Torrel. Reaching Ilva proves that the
  // arrow keeps to the filtered list.
  Tap(panel->_changeButtonUIModules[0]);
  EXPECT_EQ(panel->_companionNameText->text, "Ilva");
  EXPECT_TRUE(panel->_DevAlarm->IsActiveSelf());
}

TEST_F(CompanionsTest, FoodReachesAsFarAsTheCharactersOwnLevel) {
  constexpr int kMeal = 71003, kOwnLevel = 16;  // a meal is worth 10,000
  State().m_t_character->level = kOwnLevel;
  // held, level and exp are set before the widget opens. most is the highest number of meals the
  // slider allows, and 0 means that the slider stays hidden and state and toast say why.
  struct Case {
    int companion, held, level;
    std::int64_t exp;
    int most;
    const char *state, *toast;
  };
  const auto levels = TBL::LevelTable::Character::All();
  // The most experience that Pelka can have at the player's own level. The row must exist, since
  // the result of the search is dereferenced unchecked.
  const std::int64_t top = (*std::ranges::find_if(levels, [](const auto& row) {
                             return row->character_id == kPelka && row->Level == kOwnLevel;
                           }))->MaxExp;
  // The first case is limited by the two meals held. In the second, one meal leaves her at top -
  // 1, so another is allowed although most of it is lost, but no third. At top itself nothing is
  // allowed, and Torrel can't be fed before being summoned.
  for (const Case& test :
       {Case{kPelka, 2, 15, 300'000, 2, "", "none"}, Case{kPelka, 99, 16, top - 10'001, 2, "", "none"},
        Case{kPelka, 99, 16, top, 0, "Highest level for now", "A companion can't be above your own level."},
        Case{kTorrel, 2, 1, 0, 0, "Not summoned", "Summon this companion first."}}) {
    SCOPED_TRACE(fmt::format("{} {}", test.companion, test.exp));
    Held(kMeal)->count = test.held;
    // Torrel has no data that could be set, so only Pelka's is written.
    if (test.companion == kPelka) {
      Companion(kPelka).level = static_cast<std::int16_t>(test.level);
      Companion(kPelka).exp = test.exp;
    }
    const auto widget = Open<CompanionLevelPotionWidget>("Widgets/CompanionLevelPotionWidget", test.companion);
    Tap(widget->_levelPotionItem->Host()->Parent()->GetAllBelow<LevelPotionItem>().back());
    EXPECT_EQ(widget->_potionSliderPanel->IsActiveSelf(), test.most > 0);
    if (test.most > 0) {
      // Five taps are more than any maximum in the list, so the value has to stop at the limit by
      // itself.
      for (int i = 0; i < 5; ++i) Tap(widget->_sliderUIModule->_plusButtonUIModule);
      EXPECT_EQ(widget->_sliderUIModule->GetValue(), test.most);
    } else {
      EXPECT_EQ(widget->_stateText->text, test.state);
      Tap(widget->_potionButtonUIModule);
      Settle();
      EXPECT_EQ(Toast(), test.toast);
    }
    // Closes the widget, so the next case opens it with its own numbers.
    widget->OnRemoveSelf();
    Settle();
  }
}

TEST_F(CompanionsTest, ARefusedMealRaisesNobodyElse) {
  using Meal = GameSlice::GameServer::ItemExpPotionCompanion;
  game.On<Meal>([](const auto&) { return Meal::Out{}; });  // a failure
  const auto widget = Open<CompanionLevelPotionWidget>("Widgets/CompanionLevelPotionWidget", kQuillan);
  // The refused meal is left behind in a widget that is then filled for somebody else.
  TapAndWait(widget->_potionButtonUIModule);
  Open<CompanionLevelPotionWidget>("Widgets/CompanionLevelPotionWidget", kPelka);
  // The roster puts Pelka before Quillan as the stronger one. If the widget compared her level
  // with the one it remembers from him, it would show a rise that never happened.
  EXPECT_FALSE(widget->_characterExpGauge->_levelUpImage->IsActiveSelf());
}

TEST_F(CompanionsTest, WhatIsMadeIsWornAtOnce) {
  const auto gear = Open<CompanionEquipmentWidget>("Widgets/CompanionEquipmentWidget", kPelka);
  const auto items = gear->_promotionItemElement->Host()->Parent()->GetAllBelow<PromotionItemElement>();
  // Stops the test before items[3] is read from a shorter list.
  ASSERT_EQ(items.size(), 6u);
  Tap(items[3]);  // worn already
  Settle();
  const auto forge = Pages().GetWidget<ComposeCompanionItemWidget>("Widgets/ComposeCompanionItemWidget");
  ASSERT_TRUE(forge);
  EXPECT_TRUE(forge->_manufactureCompleteObject->IsActiveSelf());
  // Moves on from the piece that is worn to one that still has to be made, so the sign for a
  // finished piece goes out.
  Tap(forge->_changeButtonUIModules[0]);
  EXPECT_FALSE(forge->_manufactureCompleteObject->IsActiveSelf());
  Tap(forge->_ComposeButtonUIModule);
  // The making has begun, so the arrow must not exchange the piece under way.
  Tap(forge->_changeButtonUIModules[0]);  // that changes nothing any more
  WaitUntil([&] { return !forge->IsActive; });
  // The forge closes before the server has confirmed that the piece is worn, and the data below
  // changes with that answer.
  WaitForServer();
  // Four of six places are filled and the last two are still empty, which is why the promotion
  // button stays locked.
  EXPECT_TRUE(std::ranges::equal(Companion(kPelka).promotion_equip, std::vector{1, 1, 1, 1, 0, 0}));
  EXPECT_EQ(gear->_promotionButtonUIModule->_isrelease, false);
}

TEST_F(CompanionsTest, MissingGearIsNamedBeforeMissingGold) {
  // Now both gear and gold are missing, and the toast must name the gear.
  State().m_t_player->gold = 0;
  Tap(Open<CompanionEquipmentWidget>("Widgets/CompanionEquipmentWidget", kPelka)->_promotionButtonUIModule);
  Settle();
  EXPECT_EQ(Toast(), "Equip all six items first.");
}

TEST_F(CompanionsTest, ASkillRisesWithItsCompanion) {
  const auto widget = Open<CompanionSkillManagementWidget>("Widgets/CompanionSkillManagementWidget", kPelka);
  const auto skills = widget->_companionSkillElement->Host()->Parent()->GetAllBelow<CompanionSkillElement>();
  const auto& first = skills[0];
  const int id = first->GetSkillInfo()->Skill_ID;
  // Looks the level up at each call, so it gives the new value after an upgrade.
  const auto level = [id] { return CompanionSkillElement::LevelOf(kPelka, id); };
  TapAndWait(first->_skillUpgrade_buttonUIModule);
  EXPECT_EQ(level(), 2);
  TapAndWait(first->_skillUpgrade_Max_buttonUIModule);
  // The button for the maximum raises the skill up to the companion's level and no further, after
  // which the single step is locked too.
  EXPECT_EQ(level(), Companion(kPelka).level);
  EXPECT_FALSE(first->_skillUpgrade_buttonUIModule->_isrelease);

  // The rows are filled anew for the next companion. This one isn't there yet.
  EXPECT_TRUE(first->_skillUpgradeCostText->Host()->IsActiveSelf());
  // The widget is the same one, so first still points to a row that is in use. For a companion who
  // isn't there it shows no cost.
  Open<CompanionSkillManagementWidget>("Widgets/CompanionSkillManagementWidget", kTorrel);
  EXPECT_FALSE(first->_skillUpgradeCostText->Host()->IsActiveSelf());
}

TEST_F(CompanionsTest, AGemIsTakenOutBeforeAnother) {
  const auto widget = Open<CompanionJewelSettingWidget>("Widgets/CompanionJewelSettingWidget", kPelka);
  // Finds the first gem in the list anew at each call, since putting a gem in may change the rows.
  const auto touchGem = [&] { Tap(widget->_gemItemIvenElement->Host()->Parent()->GetBelow<GemItemIvenElement>()); };
  touchGem();
  TapAndWait(widget->_equip_ButtonUIModule);
  const auto gem = CompanionSocketElement::GemOf(kPelka);
  ASSERT_TRUE(gem);
  touchGem();
  // The socket is taken, so this brings up a message instead of a second gem.
  Tap(widget->_equip_ButtonUIModule);
  Settle();
  EXPECT_NE(Toast(), "none");
  const std::int64_t gold = State().m_t_player->gold;
  Tap(widget->_remove_ButtonUIModule);
  Settle();
  // Removal costs gold and is asked about first. The second button of the popup agrees to it.
  TapAndWait(Pages().GetWidget("Widgets/PopupWidget")->ButtonList[1]._buttonUIModule);
  EXPECT_FALSE(CompanionSocketElement::GemOf(kPelka));
  // The gem was kept from before the removal, because GemOf() finds nothing afterwards and the
  // price is still needed.
  EXPECT_EQ(State().m_t_player->gold, gold - gem->Removal_cost);
}

}  // namespace
