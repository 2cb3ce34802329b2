/*
 * Runs countdowns through one component per object, which compares the end with the server's clock
 * at each Update. Start fills it in, the display is called when the number of whole seconds
 * changes, and the action once the end has passed. The helpers below supply displays for a clock
 * text and for a gauge with its time left.
 */
#include "ui/controls/Countdown.h"

#include "core/Global.h"
#include "network/NetworkManager.h"
#include "ui/UIExtension.h"

void Countdown::Start(const Ref<Component>& widget, DateTime end, Display display, Callback<> over) {
  if (!widget) return;
  const Ref<Countdown> countdown = widget->Host()->GetOrAdd<Countdown>();
  countdown->end_ = end;
  // The former action has to go before Update, which would run it if the new end has already
  // passed.
  countdown->over_ = {};
  countdown->display_ = std::move(display);
  // Seconds never fall below 0, so -1 makes the first Update call the display.
  countdown->shown_ = -1;
  countdown->Update();
  countdown->over_ = std::move(over);  // never within this call: its screen is being filled
}

void Countdown::Stop(const Ref<Component>& widget) {
  const Ref<Countdown> countdown = widget ? widget->Host()->Get<Countdown>() : nullptr;
  // The component stays on the object, with nothing left to call.
  if (countdown) countdown->display_ = {}, countdown->over_ = {};
}

void Countdown::Update() {
  const TimeSpan left = end_ - Global::NetworkManager()->Now();
  const std::int64_t seconds = std::max<std::int64_t>(0, left.Ticks() / TimeSpan::kTicksPerSecond);
  if (display_ && std::exchange(shown_, seconds) != seconds) display_(TimeSpan(seconds * TimeSpan::kTicksPerSecond));
  // Emptied before the call, so the action runs once and may start a new countdown on the same
  // object.
  if (left.Ticks() < 0) std::exchange(over_, {})();
}

void CountDown(const Ref<Text>& label, DateTime end, Callback<> over, std::string pattern) {
  const auto display = [label, pattern = std::move(pattern)](TimeSpan left) {
    SetText(label, StringUtil::Format(pattern, UIExtension::ClockText(left, false)));
  };
  Countdown::Start(label, end, display, std::move(over));
}

void DayWindow::Show(const Ref<Image>& gauge, const Ref<Text>& label, DateTime open, DateTime close, Callback<> over) {
  const auto display = [=, whole = close - open](TimeSpan left) {
    constexpr int kMinutesLeft = 160325, kHoursLeft = 160228;
    using UIExtension::TextExtension;
    // With 2 of 8 hours left the gauge is filled to 1 - 2/8 = 0.75. A window without length would
    // divide by zero.
    if (gauge && whole.Ticks() > 0)
      gauge->fillAmount = static_cast<float>(1 - left.TotalSeconds() / whole.TotalSeconds());
    SetText(label, left.Hours() < 1 ? TextExtension::GetText(kMinutesLeft, left.Minutes())
                                    : TextExtension::GetText(kHoursLeft, left.Hours(), left.Minutes()));
  };
  Countdown::Start(label ? Ref<Component>(label) : Ref<Component>(gauge), close, display, std::move(over));
}
