#pragma once
#include "base/DateTime.h"
#include "engine/Event.h"
#include "engine/widgets/Box.h"

#include <functional>

// Counts down by the server's clock on the object that it lies on, and calls an action once the moment has passed.
// While the object is hidden nothing happens; the action follows when it is seen again.
//
//   CountDown(timeText, shop.expire_date, {this, &HiddenShopPage::Close}, "Closes in {0}");
//   DayWindow::Show(gauge, label, opens, closes);
class Countdown : public Component {
 public:
  using Display = std::function<void(TimeSpan left)>;  // called for each second

  // Another start takes the place of the one before.
  static void Start(const Ref<Component>& widget, DateTime end, Display display, Callback<> over = {});
  static void Stop(const Ref<Component>& widget);

  void Update() override;
  static ComponentParts Parts() { return {}; }

 private:
  DateTime end_;
  Display display_;
  Callback<> over_;
  std::int64_t shown_ = -1;  // seconds
};

// As a clock in the label's text, "03:09" or "26:03:09", where the pattern has its {0}.
void CountDown(const Ref<Text>& label, DateTime end, Callback<> over = {}, std::string pattern = "{0}");

// The hours of the day in which something is open: how much of them has passed, and the hours and minutes left.
struct DayWindow {
  static void Show(const Ref<Image>& gauge, const Ref<Text>& label, DateTime open, DateTime close,
                   Callback<> over = {});
};
