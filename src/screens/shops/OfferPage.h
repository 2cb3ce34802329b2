#pragma once
#include "screens/shops/OfferPanel.h"
#include "ui/Page.h"

// A page that shows the goods of a shop, until it is left or the trader is gone.
class OfferPage : public Page {
 public:
  Ref<OfferPanel> offers;
  Ref<Text> timeText;  // until the trader leaves, or the next goods come

  void OnExitPage() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();

 protected:
  virtual void SettingPage() {}
  // Asks the server for today's goods, and sets the page up with them.
  void CheckRandomShop();
  // Counts down until the trader leaves. Once he is gone the player is told so, and goes back.
  void WatchHiddenShop();
  // Has the server bring in new goods, for gold (1) or pearls (2).
  void AskForRefresh(std::string question, int priceType, int price, Callback<> done);

 private:
  void GoBackWith(GameSlice::eErrorCode code);
  bool isClosing_ = false;
};
