/*
 * Draws the town's shop for one of three categories and lets the player switch between them.
 * Entering the page and pressing a category button both run SetCategory, InitToggleBtn and
 * SettingPage in that order, because the last two read the category_ that the first one sets.
 * SettingPage is also handed to the purchase of new goods as its callback, so it has to bear being
 * run again on a page already shown.
 */
#include "screens/shops/StorePage.h"

#include "core/Global.h"
#include "player/HiddenShop.h"
#include "player/NotificationManager.h"
#include "player/badges/Rules.h"
#include "tables/Lookups.h"
#include "ui/Display.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/controls/Countdown.h"

using namespace StoreCommon;
using UIExtension::TextExtension;

ComponentParts StorePage::Parts() {
  static constexpr Member fields[] = MEMBERS(StorePage, refreshGroup, refleshButton, refleshPrice);
  return {fields, {}};
}

Task StorePage::OnEnterPage(Value category) {
  if (category.Is<int>()) category_ = static_cast<CategoryType>(category.As<int>());
  if (category_ == Hidden && !IsHiddenShopOpen()) category_ = Goods;  // the menu's way to the shop asks for him always
  // The value stays the same here; the call is for what SetCategory saves when the category is
  // Hidden. It comes before the Refresh below, which thus finds the visit already noted.
  SetCategory(category_);
  Global::NotificationManager()->Refresh(Set_new_hiddenStore);
  refreshPrice_ = static_cast<int>(UIExtension::Table::GlobalWeight::Function::GetValue(
      "RandomShopRefresh_Cost", static_cast<float>(refreshPrice_)));
  InitToggleBtn();
  SettingPage();  // the goods may change with the answer, but nobody sees those of the last visit's shop
  CheckRandomShop();
  co_await OfferPage::OnEnterPage(category);
}

// A shop for honour never opened, and the trader is there only at times.
void StorePage::InitToggleBtn() {
  constexpr int kNotOpen = 11000256;
  for (const CategoryType category : {Goods, Honor, Hidden}) {
    // The categories count from 1 and the buttons from 0, so Hidden, which is 3, has the button at
    // index 2.
    const CustomButton* const button = EntryOf(ButtonList, category - 1);
    if (!button || !button->_buttonUIModule) continue;
    const bool isOpen = category == Goods || (category == Hidden && IsHiddenShopOpen());
    if (isOpen) {
      button->Set({this, [this, category] { SetShopStoreType(category); }});
    } else {
      button->_buttonUIModule->Lock(TextExtension::GetMessageText(kNotOpen));
    }
    button->_buttonUIModule->SetChosen(category == category_);
  }
}

void StorePage::SetCategory(CategoryType category) {
  category_ = category;
  if (category != Hidden) return;
  Global::NotificationManager()->SaveNewContentsCondition(ContentsConditionsAttrib::new_hiddenStore, -1);
}

void StorePage::SetShopStoreType(CategoryType category) {
  SetCategory(category);
  InitToggleBtn();
  SettingPage();
}

void StorePage::SettingPage() {
  constexpr int kNewEachDay = 160136, kNewGoodsFor = 11000226, kGoldPrice = 1;
  // Honor gets no catalogue, as neither test matches it.
  if (offers) offers->Show(category_ == Goods ? &kGoodsShop : category_ == Hidden ? &kHiddenShop : nullptr);
  SetActive(refreshGroup, category_ != Hidden);
  if (refleshPrice) refleshPrice->Show(kGold, refreshPrice_);
  if (refleshButton) {
    // Only `this` is captured, so refreshPrice_ is read when the button is pressed.
    const auto ask = [this] {
      AskForRefresh(StringUtil::Format(TextExtension::GetMessageText(kNewGoodsFor), refreshPrice_), kGoldPrice,
                    refreshPrice_, {this, &StorePage::SettingPage});
    };
    refleshButton->interactable = category_ == Goods;
    // This runs at each change of category. Without the removal the handlers would add up, and one
    // press would ask several times.
    refleshButton->onClick.RemoveAll();
    refleshButton->onClick.Add({this, ask});
  }
  if (category_ == Hidden) return WatchHiddenShop();
  // A countdown may still be bound to this text from the hidden goods, and would write over the
  // fixed line set next.
  Countdown::Stop(timeText);
  SetText(timeText, TextExtension::GetText(kNewEachDay));
}
