#pragma once
#include "engine/widgets/Box.h"

#include <optional>

// What something costs, beside a text: a picture of what is paid with, and how much. Layouts style it with `price`.
//
//   priceTag->Show(kGold, 500);             red for whoever has less
//   priceTag->Show(PriceTag::kMoney, 5);    "$ 5"
class PriceTag : public Component {
 public:
  static constexpr int kMoney = 0;  // of the real world; else an item, such as kGold and kCash

  // Whoever knows already whether the player is short says it. The old price beside a reduced one is grey.
  void Show(int itemId, std::int64_t amount, std::optional<bool> isShort = {}, bool isOld = false);
  static ComponentParts Parts() { return {}; }

 private:
  std::optional<Ui::Fill> usual_;  // the layout's colour
};
