#pragma once
#include "network/requests/ShopRequests.h"
#include "screens/shops/StoreList.h"
#include "ui/Widget.h"
#include "ui/controls/TabButtons.h"

// What is sold for gold, pearls and money at any time, a shelf at a time. The server is asked for the catalogue at each
// opening. Opened with the shelf to show, from 1.
class CatalogueWidget : public Widget {
 public:
  Ref<::StoreList> StoreList;
  std::vector<Ref<ButtonUIModule>> _toggleButtons;  // a shelf each

  void InitializeWidget(const Value& category) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { SettingWidget(category_); }
  void OnCSChangeCashShopDataTable(const ChangedNames&) override { SettingWidget(category_); }
  void SettingWidget(int category);  // keeps what is shown while there is no catalogue
  void OnPurchase(const StoreCommon::itemInfo& product);
  static ComponentParts Parts();

 protected:
  // Whose tab says that it isn't open. The shelf may be shown all the same: somebody who lacks pearls was led there.
  virtual bool IsLocked(int /*category*/) const { return false; }

 private:
  void BindTabs();
  void RequestCatalogue();
  void SetCashShopTable(GameSlice::eErrorCode code, const ShopRequests::Catalogue& tables);

  int category_ = 0;
};

namespace CashShopCommon {
enum CategoryType { NONE = 0, GLOD = 1, CASH = 2, STEMINA = 3, PACKAGE = 4 };
}
class CashShopWindowWidget : public CatalogueWidget {};

namespace WealthStoreCommon {
enum CategoryType { NONE = 0, GOLD = 1, JEWEL = 2, STEMINA = 3, PACKAGE = 4 };
}
// The one that screens lead to when something is missing. The trader's notice makes room for it.
class WealthStoreWidget : public CatalogueWidget {
 public:
  void InitializeWidget(const Value& category) override;
  using Widget::InitializeWidget;
  void OnDisabled() override;

 private:
  bool IsLocked(int category) const override {
    return category == WealthStoreCommon::JEWEL || category == WealthStoreCommon::PACKAGE;
  }
  Ref<SceneObject> hiddenShopAlarm_;
};
