#pragma once
#include "ui/UIManager.h"
#include "ui/Widget.h"

// A message with one or two buttons. The button's action runs first, and may open the next message in its place.
class PopupWidget : public Widget {
 public:
  Ref<Text> ContentsText;
  Ref<SceneObject> OnebuttontypePanel, TwobuttontypePanel;  // buttons 0; 1 to confirm and 2 to cancel

  void InitializeWidget(const Value& popupData) override;
  void OnClickConfirmButton() { Answer(&PopupData::OkButtonAction); }
  void OnClickCancelButton() { Answer(&PopupData::CancelButtonAction); }
  static ComponentParts Parts();

 private:
  void Answer(Callback<> PopupData::* action);

  std::shared_ptr<const PopupData> popupdata_;
};

class SellPopupWidget : public PopupWidget {
 public:
  Ref<Text> _costtext;

  void SetCost(std::int64_t cost);
  static ComponentParts Parts();
};

// Shows a text for three seconds, or until it is touched.
class ToastMessageWidget : public Widget {
 public:
  Ref<Text> _text;

  void InitializeWidget(const Value& text) override;
  void Onclick() { OnRemoveSelf(); }
  void Update() override;
  static ComponentParts Parts();

 private:
  float displaytime_ = 0;
};

// Covers the screen while the server is asked.
class NetworkcommunicationWidget : public Widget {
 public:
  Ref<Text> _text;

  void InitializeWidget(const Value& text) override;
  static ComponentParts Parts();
};
