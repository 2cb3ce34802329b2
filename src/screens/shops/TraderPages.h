#pragma once
#include "screens/shops/OfferPage.h"

namespace Database::ad {
struct t_random_shop_refresh;
}

namespace RandomShopCommon {
enum CategoryType { NONE = 0, RANDOM_BOX = 1, DRESS_ROOM = 2 };
}

// The goods of the day on a page of their own, with the time until the next ones. Nothing leads there.
class RandomShopPage : public OfferPage {
 public:
  Ref<Button> refleshButton;
  // What new goods cost. Nobody tells it yet, and without it the button stays off.
  std::shared_ptr<Database::ad::t_random_shop_refresh> _currentRefreshData;

  Task OnEnterPage(Value data) override;
  void SetShopStoreType(bool ison, RandomShopCommon::CategoryType category);
  static ComponentParts Parts();

 private:
  void SettingPage() override;
  void SettingRefreshShop();

  RandomShopCommon::CategoryType category_ = RandomShopCommon::RANDOM_BOX;
};

// The secret goods on a page of their own. Nothing leads there.
class HiddenShopPage : public OfferPage {
 public:
  Task OnEnterPage(Value data) override;

 private:
  void SettingPage() override;
};

// Tells in the lobby that the trader is there, and leads to him.
class HiddenShopNoticeWidget : public Widget {
 public:
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<Text> _hiddenShopExpireText;

  void InitializeWidget(const Value& data) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 private:
  void ShowTimeLeft();
};
