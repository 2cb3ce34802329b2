/*
 * Looks up the price behind a tag and opens the cash popup with it, handing on the caller's action
 * to run on consent.
 */
#include "screens/shops/EntryOffer.h"

#include "core/Global.h"
#include "engine/Math.h"
#include "screens/shops/CashPopupWidget.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

void OfferEntries(std::string_view priceTag, int messageId, Callback<> buy) {
  constexpr int kTitle = 120123, kNoneLeft = 11000208;
  using UIExtension::TextExtension;
  const auto price = ToWhole<std::int64_t>(UIExtension::Table::GlobalWeight::Function::GetValue(priceTag, 0));
  // The lookup falls back to 0, so a tag without a value ends here like a price of 0: a message
  // and no popup.
  if (price <= 0) return Global::UIManager()->ShowToast(TextExtension::GetMessageText(kNoneLeft));
  Global::PageManager()->AddWidget(
      "Widgets/CashPopupWidget", CashPopupData{TextExtension::GetText(kTitle), TextExtension::GetMessageText(messageId),
                                               "", price, std::move(buy)});
}
