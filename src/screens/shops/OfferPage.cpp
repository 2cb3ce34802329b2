/*
 * Gives shop pages their shared behaviour: counting down to the trader's departure, bringing in
 * new goods and leading the player back when the shop is shut. A derived page does its drawing in
 * SettingPage, which runs again after a change of the player's data while the page is in front,
 * and after a successful check with the server. OnExitPage stops the countdown and lets the trader
 * go.
 */
#include "screens/shops/OfferPage.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ShopRequests.h"
#include "player/HiddenShop.h"
#include "protocol/PlayerState.h"
#include "protocol/Shops.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/controls/Countdown.h"

using GameSlice::eErrorCode;

ComponentParts OfferPage::Parts() {
  static constexpr Member fields[] = MEMBERS(OfferPage, offers, timeText);
  return {fields, {}};
}

void OfferPage::OnExitPage() {
  Countdown::Stop(timeText);
  if (offers) offers->Leave();
  // Without this, GoBackWith would do nothing the next time the page is open.
  isClosing_ = false;
  Page::OnExitPage();
}

void OfferPage::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (Global::PageManager()->CurrentPage() == this) SettingPage();
  Page::OnCSChangeGameDataTable(modifiedDataTypes);
}

void OfferPage::GoBackWith(eErrorCode code) {
  // The first call wins: more data changes while the message is up would otherwise bring a second
  // message and a second step back.
  if (std::exchange(isClosing_, true)) return;
  Global::UIManager()->ShowError(code, {this, [] { Global::PageManager()->OnBackPage(); }});
}

// Whoever has left before the answer isn't led back a second time.
void OfferPage::CheckRandomShop() {
  const auto received = [this](eErrorCode code, const auto&, bool isOpen) {
    if (!GetActive()) return;
    isOpen ? SettingPage() : GoBackWith(code);
  };
  const auto failed = [this](eErrorCode code, const std::exception_ptr&) {
    if (GetActive()) GoBackWith(code);
  };
  Requests<ShopRequests>().RequestRandomShopCheck({this, received}, {this, failed});
}

void OfferPage::WatchHiddenShop() {
  constexpr int kTimeLeft = 130239;
  const auto& player = *Global::DataManager()->GameDataTable();
  const eErrorCode state = HiddenShopState(player);
  if (state != eErrorCode::SUCCESS) return GoBackWith(state);
  // When the time is up the same method runs again, and the state it then finds decides between a
  // new countdown and the way back.
  CountDown(timeText, player.m_t_hidden_shop->expire_date, {this, &OfferPage::WatchHiddenShop},
            UIExtension::TextExtension::GetText(kTimeLeft) + " : {0}");
}

// Where the answer was lost, the goods show what became of it.
void OfferPage::AskForRefresh(std::string question, int priceType, int price, Callback<> done) {
  const auto received = [this, done](eErrorCode code, const auto&, bool isDone) {
    if (!isDone && !Global::NetworkManager()->IsAnswerLost()) return Global::UIManager()->ShowError(code);
    if (GetActive()) done();
  };
  const auto refresh = [this, priceType, price, received] {
    // Tested once the player has agreed, not when the question appears, so that it counts what he
    // holds by then.
    const bool canPay = HeldItems().CanPay(priceType == 1 ? kGold : kCash, price);
    if (!canPay) return Global::UIManager()->OfferShop(offers->richShop, priceType);  // its shelf has that number
    Requests<ShopRequests>().RequestRandomShopReset({this, received}, ShowFailure());
  };
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, std::move(question), {this, refresh});
}
