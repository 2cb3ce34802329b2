/*
 * Asks whether to pay a price and acts on the answer. Opening fills the texts from the data and
 * then binds the button, either to the caller's action or to an offer of pearls.
 */
#include "screens/shops/CashPopupWidget.h"

#include "base/Numbers.h"
#include "core/Global.h"
#include "player/HeldItems.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

ComponentParts CashPopupWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CashPopupWidget, _titleText, _contentsText, _subcontentsText, _cashCostText, _buttonUIModule);
  return {fields, {}};
}

void CashPopupWidget::InitializeWidget(const Value& cashPopupData) {
  const auto* const data = cashPopupData.Get<CashPopupData>();
  if (!data) return OnRemoveSelf();
  SetText(_titleText, data->title);
  SetText(_contentsText, data->contents);
  SetText(_subcontentsText, data->subContents);
  SetActive(_subcontentsText, !data->subContents.empty());
  SetText(_cashCostText, Numbers::Format(data->cost, "n0"));
  SetButtonUIModule(*data);
  Widget::InitializeWidget(cashPopupData);
}

void CashPopupWidget::SetButtonUIModule(const CashPopupData& data) {
  if (!_buttonUIModule) return;
  // The action is copied, since it runs at a later touch. The popup is removed first.
  const auto accept = [this, action = data.action] {
    OnRemoveSelf();
    action();
  };
  const auto offerShop = [this] { OfferWealth(Wealth::Pearls, {this, &CashPopupWidget::OnRemoveSelf}); };
  const bool isRich = HeldItems().CanPay(kCash, data.cost);
  // The second case holds for everybody, so it must stay last. With 200 held and a cost of 300, it
  // is the one bound.
  _buttonUIModule->BindFirst({{isRich, true, {this, accept}}, {true, false, {this, offerShop}}});
}
