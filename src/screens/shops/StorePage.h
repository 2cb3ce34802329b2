#pragma once
#include "screens/shops/OfferPage.h"

// The shop of the town: goods that change each day, and at times a trader with secret ones. Opened with the category to
// show.
class StorePage : public OfferPage {
 public:
  Ref<SceneObject> refreshGroup;
  Ref<Button> refleshButton;
  Ref<PriceTag> refleshPrice;

  Task OnEnterPage(Value category) override;
  void SetShopStoreType(StoreCommon::CategoryType category);
  static ComponentParts Parts();

 private:
  void SetCategory(StoreCommon::CategoryType category);
  void InitToggleBtn();
  void SettingPage() override;

  StoreCommon::CategoryType category_ = StoreCommon::Goods;  // kept from visit to visit
  int refreshPrice_ = 10;
};
