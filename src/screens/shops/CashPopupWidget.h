#pragma once
#include "ui/Widget.h"

// What "Widgets/CashPopupWidget" is opened with.
struct CashPopupData {
  std::string title, contents, subContents;
  std::int64_t cost = 0;
  Callback<> action;
};

// Asks before cash is spent. Whoever hasn't enough is led to the shop.
class CashPopupWidget : public Widget {
 public:
  Ref<Text> _titleText, _contentsText, _subcontentsText, _cashCostText;
  Ref<ButtonUIModule> _buttonUIModule;

  void InitializeWidget(const Value& cashPopupData) override;
  using Widget::InitializeWidget;
  static ComponentParts Parts();

 private:
  void SetButtonUIModule(const CashPopupData& data);
};
