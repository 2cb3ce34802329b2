#pragma once
#include "base/Value.h"

#include <functional>
#include <string>
#include <string_view>

// The way up to the screens for what lies below them: `Global::Screens()`. The page manager implements it. Where there
// are no screens nothing is shown, and the player goes nowhere.
class Screens {
 public:
  virtual ~Screens() = default;

  virtual void ShowMessage(const std::string& /*text*/, const std::function<void()>& /*confirmed*/ = {}) {}
  // An overlay that keeps the player from touching anything, with a text of its own or the usual one.
  virtual void ShowWaiting(bool /*isOn*/, const std::string& /*text*/ = {}) {}

  // Widgets by their paths. One that is open already gets the new data. While the page changes none is opened: whoever
  // shows popups is told afterwards (EventNotifyRefresh).
  virtual bool IsBusy() const { return true; }
  virtual bool IsOpen(std::string_view /*widget*/) const { return false; }
  virtual void Open(std::string_view /*widget*/, const Value& /*data*/) {}

  virtual std::string CurrentPageResourcePath() const { return ""; }
  virtual void GoToPage(std::string /*path*/, Value /*data*/) {}
  virtual void GoBack() {}           // leaves the present page
  virtual void BackCurrentPage() {}  // the present page's own step back
  virtual void LoadLoginScene() {}
};
