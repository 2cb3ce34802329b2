/*
 * Splits a whole number into decimal digits and gives each its picture, which happens again only
 * when the number changes.
 */
#include "screens/battle/marks/ImageNumberWidget.h"

#include "ui/UIExtension.h"

ComponentParts ImageNumberWidget::Parts() {
  using Self = ImageNumberWidget;
  static constexpr Member fields[] =
      MEMBERS(Self, type, randomPositionSnap, numberImageResources, numberImages, prefixImageInfos);
  return {fields, {}};
}

void ImageNumberWidget::SetNumber(int number) {
  if (std::exchange(number_, number) != number) UpdateNumberSprite();
}

// More digits than there are pictures show their lower ones.
void ImageNumberWidget::UpdateNumberSprite() {
  int rest = number_;
  // 305 on four pictures gives 5, 0 and 3 and hides the fourth, as nothing is left by then. The
  // first is shown regardless, so that 0 has a digit.
  for (std::size_t place = 0; place < numberImages.size(); ++place, rest /= 10) {
    const auto digit = static_cast<std::size_t>(rest % 10);
    SetActive(numberImages[place], rest > 0 || place == 0);
    if (digit < numberImageResources.size()) {
      UIExtension::ImageExtension::SetSprite(numberImages[place], numberImageResources[digit]);
    }
  }
}
