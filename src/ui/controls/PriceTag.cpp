/*
 * Draws a price onto its own object: the colour goes into its Box, the icon into an Image and the
 * amount into a Text, and these last two are added if absent.
 */
#include "ui/controls/PriceTag.h"

#include "base/Numbers.h"
#include "player/HeldItems.h"
#include "tables/ItemTable.h"

void PriceTag::Show(int itemId, std::int64_t amount, std::optional<bool> isShort, bool isOld) {
  static constexpr Ui::Color kRed{255, 126, 105, 255}, kDeepRed{170, 26, 14, 255}, kGrey{136, 136, 136, 204};
  // Without a word from the caller, money is never held to be short, since only items are compared
  // with what the player holds.
  if (itemId != kMoney && !isShort) isShort = !HeldItems().CanPay(itemId, amount);
  const Ref<Box> box = Host()->Get<Box>();
  // Taken on the first call only; later it could be the red or grey of an earlier price.
  if (!usual_) usual_ = box->look.color;
  const Ui::Color red = usual_->top.r < 128 ? kDeepRed : kRed;  // dark letters lie on something bright
  // Being short goes before being old, so an old price that can't be paid is red.
  box->look.color = isShort.value_or(false) ? Ui::Fill{red, red} : isOld ? Ui::Fill{kGrey, kGrey} : *usual_;
  const auto item = itemId == kMoney ? nullptr : TBL::ItemTable::Item::Find(itemId);
  SetIcon(Host()->GetOrAdd<Image>(), item ? item->Icon_path : "");
  Host()->GetOrAdd<Text>()->Set((itemId == kMoney ? "$ " : "") + Numbers::Format(amount, "n0"));
}
