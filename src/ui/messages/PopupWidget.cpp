/*
 * Fills the message windows and decides when they close. A popup takes its own copy of the data it
 * is opened with, shows the panel for one or two buttons, and leads their clicks to one method
 * that runs the chosen action before closing. A toast counts its time down frame by frame, and the
 * notice for network waiting just sets its text.
 */
#include "ui/messages/PopupWidget.h"

#include "base/Numbers.h"
#include "engine/Time.h"

ComponentParts PopupWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(PopupWidget, ContentsText, OnebuttontypePanel, TwobuttontypePanel);
  return {fields, {}};
}

void PopupWidget::InitializeWidget(const Value& popupData) {
  Widget::InitializeWidget(popupData);
  const auto* const popup = popupData.Get<PopupData>();
  // A new object is made on each opening, even for equal data, since Answer tells messages apart
  // by this pointer. Data of another type gives a default PopupData, so the pointer is not null
  // from here on.
  popupdata_ = std::make_shared<PopupData>(popup ? *popup : PopupData());
  SetCustomButton(0, {this, &PopupWidget::OnClickConfirmButton});
  SetCustomButton(1, {this, &PopupWidget::OnClickConfirmButton});
  SetCustomButton(2, {this, &PopupWidget::OnClickCancelButton});
  // Sizes are told for a larger canvas than ours.
  constexpr float kShare = 0.75f;
  // A told size of 40 becomes 30.
  if (ContentsText) SetTextSize(ContentsText, static_cast<float>(popupdata_->fontsize) * kShare);
  SetText(ContentsText, popupdata_->Contents);
  SetActive(OnebuttontypePanel, popupdata_->eui == ePopup::OneBtn);
  SetActive(TwobuttontypePanel, popupdata_->eui != ePopup::OneBtn);
}

// Holds on to the answered message while its action runs, because the action may initialize this
// same widget again and so replace popupdata_. Without this hold the callback could be destroyed
// while it runs.
void PopupWidget::Answer(Callback<> PopupData::* action) {
  const std::shared_ptr<const PopupData> answered = popupdata_;
  (answered.get()->*action)();
  // A different pointer means that the action has put the next message into this widget, which
  // must then stay open.
  if (popupdata_ == answered && IsActive) OnRemoveSelf();
}

ComponentParts SellPopupWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(SellPopupWidget, _costtext);
  return {fields, {}};
}

void SellPopupWidget::SetCost(std::int64_t cost) { SetText(_costtext, Numbers::Format(cost, "n0")); }

ComponentParts ToastMessageWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(ToastMessageWidget, _text);
  static constexpr NamedOperation operations[] = {OPERATION(ToastMessageWidget, Onclick)};
  return {fields, operations};
}

void ToastMessageWidget::InitializeWidget(const Value& text) {
  displaytime_ = 3;
  // Anything but a string empties the text, so that no earlier message is shown again.
  SetText(_text, text.Is<std::string>() ? text.As<std::string>() : "");
  Widget::InitializeWidget(text);
}

void ToastMessageWidget::Update() {
  if (IsActive && displaytime_ > 0) {
    // May go below zero; the toast is then removed in the next Update, not in this one.
    displaytime_ -= Time().delta;
  } else {
    OnRemoveSelf();
  }
}

ComponentParts NetworkcommunicationWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(NetworkcommunicationWidget, _text);
  return {fields, {}};
}

void NetworkcommunicationWidget::InitializeWidget(const Value& text) {
  if (text.Is<std::string>()) SetText(_text, text.As<std::string>());
  Widget::InitializeWidget(text);
}
