/*
 * Fills the two separate trader pages and the lobby's notice of the hidden shop. Both pages set
 * themselves up through SettingPage before they wait for OfferPage::OnEnterPage. The notice
 * follows the hidden shop's data: it draws its countdown anew when that changes, and removes
 * itself once the shop is closed or the time has run out.
 */
#include "screens/shops/TraderPages.h"

#include "base/DayNumber.h"
#include "core/Changes.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/HiddenShop.h"
#include "protocol/PlayerState.h"
#include "protocol/ShopCatalogues.h"
#include "protocol/Shops.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/controls/Countdown.h"

using UIExtension::TextExtension;

// ---- The goods of the day

ComponentParts RandomShopPage::Parts() {
  static constexpr Member fields[] = MEMBERS(RandomShopPage, refleshButton);
  return {fields, {}};
}

Task RandomShopPage::OnEnterPage(Value data) {
  using namespace RandomShopCommon;
  _currentRefreshData = nullptr;
  SetCustomToggle(0, {this, [this](bool ison) { SetShopStoreType(ison, RANDOM_BOX); }});
  SetCustomToggle(1, {this, [this](bool ison) { SetShopStoreType(ison, DRESS_ROOM); }});
  // RANDOM_BOX is 1 and has toggle 0, DRESS_ROOM is 2 and has toggle 1. The handlers are set
  // before one is switched on.
  if (const CustomToggle* const shown = GetCustomToggle(category_ - 1)) SetToggle(shown->toggle, true);
  CheckRandomShop();
  co_await OfferPage::OnEnterPage(data);
}

void RandomShopPage::SetShopStoreType(bool ison, RandomShopCommon::CategoryType category) {
  // A toggle that goes off reports too, with false; only the one switched on decides the category.
  if (!ison) return;
  category_ = category;
  SettingPage();
}

// Both categories have the same goods. The next ones come at midnight.
void RandomShopPage::SettingPage() {
  constexpr int kNextGoods = 130107;
  if (offers) offers->Show(&kGoodsShop);
  SettingRefreshShop();
  // The deadline is one day after the stored reset day: a reset on the 5th counts down to the
  // start of the 6th.
  const DateTime day = FromDayNumber(Global::DataManager()->GameDataTable()->m_t_random_shop->reset_date);
  CountDown(timeText, day + TimeSpan(TimeSpan::kTicksPerDay), {}, TextExtension::GetText(kNextGoods) + " {0}");
}

void RandomShopPage::SettingRefreshShop() {
  constexpr int kNewGoods = 11000164;
  if (!refleshButton) return;
  // A copy of the shared pointer, which the handler below keeps. The cost so outlives the moment
  // when `done` clears the member.
  const auto cost = _currentRefreshData;
  const std::string price =
      cost ? StoreCommon::StoreUtil::GetRefreshShopPriceUIText(cost->refresh_price_type, cost->refresh_price) : "";
  // Without a cost the price is empty, so the && ends before cost is read. A cost of 0 turns the
  // button off as well.
  refleshButton->interactable = !price.empty() && cost->refresh_price != 0;
  refleshButton->onClick.RemoveAll();
  if (!refleshButton->interactable) return;
  // With the cost cleared first, SettingPage comes back through SettingRefreshShop and turns the
  // button off.
  const auto done = [this] {
    _currentRefreshData = nullptr;
    SettingPage();
  };
  const auto ask = [this, cost, price, done] {
    AskForRefresh(
        StringUtil::Format("{0}\n<color=#ff0000ff>{1}</color>", TextExtension::GetMessageText(kNewGoods), price),
        cost->refresh_price_type, cost->refresh_price, {this, done});
  };
  refleshButton->onClick.Add({this, ask});
}

// ---- The secret goods

Task HiddenShopPage::OnEnterPage(Value data) {
  SettingPage();
  co_await OfferPage::OnEnterPage(data);
}

void HiddenShopPage::SettingPage() {
  if (offers) offers->Show(&kHiddenShop);
  WatchHiddenShop();
}

ComponentParts HiddenShopNoticeWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(HiddenShopNoticeWidget, _buttonUIModule, _hiddenShopExpireText);
  return {fields, {}};
}

void HiddenShopNoticeWidget::InitializeWidget(const Value& data) {
  if (_buttonUIModule) {
    // The category goes over as a plain int because StorePage::OnEnterPage tests for exactly that
    // type and would pass over an enum value.
    const auto visit = [this] { OnPageTransition("StorePage", int{StoreCommon::Hidden}); };
    _buttonUIModule->SetButtonAction(true, {this, visit});
  }
  Widget::InitializeWidget(data);
  // Comes last, as it may remove the widget.
  ShowTimeLeft();
}

void HiddenShopNoticeWidget::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  if (HasAny(modifiedDataTypes, {"m_t_hidden_shop"})) ShowTimeLeft();
}

void HiddenShopNoticeWidget::ShowTimeLeft() {
  if (!IsHiddenShopOpen()) return OnRemoveSelf();
  CountDown(_hiddenShopExpireText, Global::DataManager()->GameDataTable()->m_t_hidden_shop->expire_date,
            {this, &HiddenShopNoticeWidget::OnRemoveSelf});
}
