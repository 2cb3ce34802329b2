/*
 * Tests the shops' pages, the trader's notice and visits, and the banner of the hot time. The
 * fixture signs a player in with known money and a clock that moves only by SetTime; each test
 * then puts goods into the tables or tells the server what to answer. A purchase goes from the
 * list to its tooltip, perhaps through a question, to the server, and back into the tables that
 * the page shows. Asked and Message tell what was sent and what the player reads.
 */
#include "network/NetworkManager.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Shops.h"
#include "rpc/encoding/Exceptions.h"
#include "screens/shops/CatalogueWidget.h"
#include "screens/shops/EventMarks.h"
#include "screens/shops/StorePage.h"
#include "screens/shops/TraderPages.h"
#include "screens/shops/TraderVisits.h"
#include "server/StandInServer.h"
#include "tests/ui/ScreenTest.h"

#include <future>

using namespace Database::game;
using namespace GameSlice::GameServer;

namespace {

// Shops of a server that answers what a test says.
class ShopsTest : public ScreenTest {
 protected:
  ShopsTest() {
    ReadTables({"MessageTable", "ItemTable", "GlobalWeightTable", "PageFlowTable", "ContentsManagerTable",
                "EventSystemTable"});
    world.thisDevice.uptime = [] { return 0.0; };  // the server's clock stands
    SetTime(0);
    Global::NetworkManager()->NetworkHostSetting("127.0.0.1", server.port());
    auto& player = SignIn(9);
    player.m_t_player = std::make_shared<t_player>();
    // The prices below are set against this money: 1000 gold, and 20 + 30 = 50 pearls, as the
    // bonus counts too.
    player.m_t_player->gold = 1000;
    player.m_t_player->cash = 20, player.m_t_player->bonus_cash = 30;
    player.m_t_random_shop = std::make_shared<t_random_shop>();
    player.m_t_hidden_shop = std::make_shared<t_hidden_shop>();
    // 3605 seconds are one hour and five seconds, which the page must show as 01:00:05 when the
    // clock stands at Start.
    player.m_t_hidden_shop->expire_date = Start() + TimeSpan::Seconds(3605);
    player.m_t_hidden_shop->item_list = std::vector{Offer<t_hidden_shop_random_item>(1, 2, 50)};
  }
  static DateTime Start() { return {2026, 12, 24}; }
  static void SetTime(int second) { Global::NetworkManager()->SetNow((Start() + TimeSpan::Seconds(second)).Ticks()); }
  template <class Record>
  static std::shared_ptr<Record> Offer(int id, int priceType, int price, int bargain = 0, bool isBought = false) {
    const auto offer = std::make_shared<Record>();
    offer->id = id, offer->item_id = 72001, offer->count = 5;
    offer->price_type = priceType, offer->price = price, offer->bargain_price = bargain, offer->is_buy = isBought;
    return offer;
  }
  void Wait() {
    // Gives up after 2000 frames without a failure of its own; what a test expects afterwards has
    // to show that no answer came.
    for (int frame = 0; frame < 2000 && Global::NetworkManager()->IsNotworkProcessing(); ++frame) {
      world.RunFrame(0.001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    Settle(5);
  }
  Ref<StorePage> EnterStore(StoreCommon::CategoryType category) {
    Pages().TransitionWithData("StorePage", int{category});
    Settle();
    Wait();
    return CastTo<StorePage>(Pages().CurrentPage());
  }
  static std::string Message() {
    const auto popup = Pages().GetWidget<PopupWidget>("Widgets/PopupWidget");
    // A window that exists but isn't active counts as no message.
    return popup && popup->IsActive ? popup->ContentsText->text : "none";
  }
  std::string Asked() {
    std::string names;
    // TakeCalls also empties the server's list, so each call here tells only what was asked since
    // the last one.
    for (const ReceivedCall& call : server.TakeCalls()) names += std::string(call.operation->name) + " ";
    return names;
  }

  StandInServer server;
};

TEST_F(ShopsTest, GoldGoesAtOnceAndPearlsAfterAQuestion) {
  struct Case {
    int priceType, price, bargain;
    bool isBought;
    const char *message, *asked;
  };
  constexpr const char *none = "none", *tooPoor = "You don't have enough. Visit the shop?";
  // Type 1 is gold, type 2 pearls. Exactly enough is enough: 1000 gold and 50 pearls pass, 1001
  // and 51 don't. A bargain price other than 0 replaces the price, so 1500 at 900 can be paid, and
  // 60 at 45 is asked for as 45. The third case needs its 900 gold after a purchase for 1000, so
  // the server's answer here must leave the gold alone.
  constexpr Case cases[] = {{1, 1000, 0, false, none, "RandomShopBuy "},
                            {1, 1001, 0, false, tooPoor, ""},
                            {1, 1500, 900, false, none, "RandomShopBuy "},
                            {2, 50, 0, false, "Buy this for 50 pearls?", ""},
                            {2, 51, 0, false, tooPoor, ""},
                            {2, 60, 45, false, "Buy this for 45 pearls?", ""},
                            {1, 10, 0, true, none, ""},
                            {7, 10, 0, false, none, ""}};
  auto& goods = Global::DataManager()->GameDataTable()->m_t_random_shop->item_list;
  const Ref<StorePage> store = EnterStore(StoreCommon::Goods);
  ASSERT_TRUE(store);
  for (const Case& test : cases) {
    // Writes into the player's own tables; the page takes the new goods up with SetShopStoreType.
    goods = std::vector{Offer<t_random_shop_random_item>(7, test.priceType, test.price, test.bargain, test.isBought)};
    store->SetShopStoreType(StoreCommon::Goods);
    // Forgets what entering the page or the case before has asked.
    server.TakeCalls();
    store->offers->StoreList->Touch(0);
    // Goods that are bought, or whose price type is 7, open no tooltip, so there is nothing to
    // click.
    EXPECT_EQ(store->offers->tooltip->IsActiveSelf(), !test.isBought && test.priceType != 7);
    if (store->offers->tooltip->IsActiveSelf()) store->offers->tooltip_PurchaseButton->Click();
    EXPECT_EQ(Message(), test.message);
    Wait();
    EXPECT_EQ(Asked(), test.asked) << test.price;
    // A question left open would be read as the message of the next case.
    if (const auto popup = Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")) popup->OnRemoveSelf();
  }
}

// The server has sold it, and the player sees that before he can ask again.
TEST_F(ShopsTest, APurchaseWhoseAnswerIsLostIsMadeOnce) {
  using Item = t_random_shop_random_item;
  Global::DataManager()->GameDataTable()->m_t_random_shop->item_list = std::vector{Offer<Item>(7, 1, 100)};
  Global::NetworkManager()->HasLoginCharacter = true;
  const Ref<StorePage> store = EnterStore(StoreCommon::Goods);
  ASSERT_TRUE(store);
  server.On<RandomShopBuy>([](const auto&) -> RandomShopBuy::Out { throw Rpc::UnknownException(); });
  // After the lost answer the client asks this, and the tables that come back show the goods as
  // bought.
  server.On<AlarmItemRemove>([](const auto&) {
    auto out = StandInServer::Success<AlarmItemRemove>();
    out.game_tables = std::make_shared<GameTables>();
    const auto shop = out.game_tables->m_t_random_shop = std::make_shared<t_random_shop>();
    // Marks the shop as changed, so that the merge into the player's tables takes it over.
    shop->eflag = InternalBase::eDirtyFlag::CHANGE;
    shop->item_list = std::vector{Offer<Item>(7, 1, 100, 0, true)};
    return out;
  });
  server.TakeCalls();
  store->offers->StoreList->Touch(0);
  store->offers->tooltip_PurchaseButton->Click();
  Wait();
  // One purchase and one look at the tables: the purchase itself must not be sent a second time.
  EXPECT_EQ(Asked(), "RandomShopBuy AlarmItemRemove ");
  EXPECT_EQ(Toast(), "The connection was lost. Connecting again.");
  EXPECT_EQ(Message(), "none");
  EXPECT_TRUE(store->offers->StoreList->Offers()[0].is_buy);

  // Nor is he told to pay for new goods again.
  Global::DataManager()->GameDataTable()->m_t_player->gold = 5000;
  server.On<RandomShopReset>([](const auto&) -> RandomShopReset::Out { throw Rpc::UnknownException(); });
  store->refleshButton->Click();
  Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")->OnClickConfirmButton();
  Wait();
  EXPECT_EQ(Asked(), "RandomShopReset AlarmItemRemove ");
  EXPECT_EQ(Message(), "none");
}

TEST_F(ShopsTest, TheTradersEndIsToldOnceAndLeadsBack) {
  const Ref<StorePage> store = EnterStore(StoreCommon::Hidden);
  ASSERT_TRUE(store);
  EXPECT_EQ(store->timeText->text, "Time left : 01:00:05");
  // One second after the trader's time of 3605 seconds has run out.
  SetTime(3606);
  Settle(5);
  EXPECT_EQ(Message(), "This isn't open now.");
  Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")->OnRemoveSelf();
  Settle(5);
  EXPECT_EQ(Message(), "none");
  EXPECT_EQ(EnterStore(StoreCommon::Hidden)->offers->StoreList->Count(), 0) << "without him there are the usual goods";
}

TEST_F(ShopsTest, TheNoticeOfATraderWhomTheServerSendsAwayGoes) {
  constexpr const char* kNotice = "Widgets/HiddenShopNoticeWidget";
  Pages().AddWidget(kNotice);
  Settle();
  EXPECT_TRUE(Pages().IsOpen(kNotice));
  const auto delta = std::make_shared<GameTables>();
  delta->m_t_hidden_shop = std::make_shared<t_hidden_shop>();
  // A record that is marked as changed but has neither goods nor a date tells that the trader is
  // gone.
  delta->m_t_hidden_shop->eflag = InternalBase::eDirtyFlag::CHANGE;
  Global::DataManager()->MergeGameDataTable(delta);
  // No frame runs in between: the merge itself has to close the notice.
  EXPECT_FALSE(Pages().IsOpen(kNotice));
}

// The device's back button works while a request runs.
TEST_F(ShopsTest, WhoeverLeavesBeforeTheAnswerIsntLedBackAgain) {
  std::promise<void> hasLeft;
  // Holds the answer back until the test has left the page. Should the test end early, the promise
  // is destroyed, which also ends the wait, so the server's thread isn't stuck. A shared future
  // can be copied along with the handler and waited on more than once.
  server.On<RandomShopCheck>([isFree = hasLeft.get_future().share()](const auto&) {
    isFree.wait();
    return RandomShopCheck::Out{};  // a failure
  });
  Pages().TransitionWithData("StorePage", int{StoreCommon::Hidden});
  Settle();
  // The goods known already are shown while the server is still being asked.
  EXPECT_EQ(CastTo<StorePage>(Pages().CurrentPage())->offers->StoreList->Count(), 1);
  Pages().OnBackButtonAction();
  Settle();
  // The answer must still be due here, or the failure below wouldn't reach a player who has left.
  ASSERT_TRUE(Global::NetworkManager()->IsNotworkProcessing());
  hasLeft.set_value();
  Wait();
  EXPECT_EQ(Message(), "none");
}

TEST_F(ShopsTest, TheGoodsOfTheDayCountDownToMidnight) {
  auto& shop = *Global::DataManager()->GameDataTable()->m_t_random_shop;
  // The date is written as year, month and day in one number, and is the day of Start.
  shop.reset_date = 20261224;
  shop.item_list = std::vector{Offer<t_random_shop_random_item>(1, 1, 50), Offer<t_random_shop_random_item>(2, 2, 50)};
  // Seven seconds after midnight, so 24:00:00 - 7 s leaves 23:59:53.
  SetTime(7);
  Pages().Transition("RandomShopPage");
  Settle();
  Wait();
  const auto page = CastTo<RandomShopPage>(Pages().CurrentPage());
  ASSERT_TRUE(page);
  EXPECT_EQ(page->offers->StoreList->Count(), 2);
  EXPECT_EQ(page->timeText->text, "Next goods in 23:59:53");
  EXPECT_FALSE(page->refleshButton->interactable);

  // Once new ones have a price, it is asked for in its own money.
  page->_currentRefreshData = std::make_shared<Database::ad::t_random_shop_refresh>();
  // 51 pearls are one more than he has, while his 1000 gold would do; the refusal shows that the
  // pearls were counted.
  page->_currentRefreshData->refresh_price_type = 2, page->_currentRefreshData->refresh_price = 51;
  page->SetShopStoreType(true, RandomShopCommon::DRESS_ROOM);
  page->refleshButton->Click();
  Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")->OnClickConfirmButton();
  EXPECT_EQ(Message(), "You don't have enough. Visit the shop?");
}

// The lock of its tab only refuses a touch.
TEST_F(ShopsTest, WhoeverLacksPearlsSeesThemOnTheirLockedShelf) {
  server.On<CashShopList>([](const auto&) {
    auto out = StandInServer::Success<CashShopList>();
    // With this code the answer brings a whole catalogue, which replaces the one the client has.
    out.ret = GameSlice::eErrorCode::GAME_SHOP_INIT;
    out.cash_shop_tables = std::make_shared<Database::ad::CashShopTables>();
    // One product for the first shelf and two for the second, so the counts below tell which shelf
    // is shown.
    for (const int category : {1, 2, 2}) {
      const auto product = std::make_shared<Database::ad::t_cash_shop>();
      // The size is taken before the product is added, which gives the ids 1, 2 and 3.
      product->id = static_cast<int>(out.cash_shop_tables->m_t_cash_shop_List.size()) + 1;
      product->category = category, product->item_id = 110, product->price_type = 100, product->price = 5;
      out.cash_shop_tables->m_t_cash_shop_List.Items().push_back(product);
    }
    return out;
  });
  // Opens the window right at category 2, whose tab is locked; its two products must be there all
  // the same.
  Pages().AddWidget("Widgets/WealthStoreWidget", 2);
  Settle(3);
  Wait();
  const auto store = Pages().GetWidget<WealthStoreWidget>("Widgets/WealthStoreWidget");
  ASSERT_TRUE(store);
  EXPECT_EQ(store->StoreList->Count(), 2);
  Tap(store->_toggleButtons[0]);
  EXPECT_EQ(store->StoreList->Count(), 1);
  Tap(store->_toggleButtons[1]);
  EXPECT_EQ(Toast(), "This shop isn't open yet.");
  // The refused touch leaves the first shelf and its single product in view.
  EXPECT_EQ(store->StoreList->Count(), 1);

  // What isn't sold any more goes, be it everything.
  server.On<CashShopBuy>([](const auto&) {
    auto out = StandInServer::Success<CashShopBuy>();
    out.ret = GameSlice::eErrorCode::GAME_SHOP_INIT;
    // An empty catalogue must clear the list too, and not be taken for an answer without news.
    out.cash_shop_tables = std::make_shared<Database::ad::CashShopTables>();
    return out;
  });
  store->StoreList->Buy(0);
  Pages().GetWidget<PopupWidget>("Widgets/PopupWidget")->OnClickConfirmButton();
  Wait();
  EXPECT_EQ(store->StoreList->Count(), 0);
}

TEST_F(ShopsTest, ATradersVisitIsAnnouncedOnce) {
  std::string heard;
  const auto visit = std::make_shared<VisitHiddenShopTrader>(
      "visit", [&](std::string_view command, EventJob&) { heard += std::string(command) + " "; });
  EventScheduler scheduler;
  scheduler.AddEventJob(visit);
  scheduler.ExecuteAllJob(1);
  EXPECT_EQ(heard, "START_EVENT_JOB ");
  // The timer's end is a second ago already, so the next run announces the visit; the two runs
  // after it must stay silent.
  visit->StartTimer(DateTime::Now() - TimeSpan::Seconds(1));
  for (int frame = 0; frame < 3; ++frame) scheduler.ExecuteAllJob(1);
  EXPECT_EQ(heard, "START_EVENT_JOB VISIT_HIDDEN_SHOP_TRADER ");
}

TEST_F(ShopsTest, TheHotTimeBannerCountsDownToMidnight) {
  const auto module =
      UI().Screens.Load("HotTimeEventModule", ScreenMaker::MakeRoom("Canvas", nullptr))->Get<HotTimeEventModule>();
  SetTime(3600);  // a Thursday
  module->CheckHotTime(200);
  EXPECT_TRUE(module->_Obj->IsActiveSelf());
  // At 01:00:00 this is one second less than the 23 hours to midnight: the count ends at 23:59:59.
  EXPECT_EQ(module->_remainTimeText->text, "22:59:59");
  Tap(module->_buttonUIModule);
  EXPECT_TRUE(module->_msgPopup->IsActiveInScene());
  module->CheckHotTime(0);  // a chapter that it doesn't concern
  EXPECT_FALSE(module->_Obj->IsActiveSelf());
  // 25 hours after Start it is Friday, 01:00, and the same chapter has no hot time then.
  SetTime(25 * 3600);
  module->CheckHotTime(200);
  EXPECT_FALSE(module->_Obj->IsActiveSelf());
}

}  // namespace
