#pragma once
#include "core/Global.h"

#include <functional>
#include <string>
#include <utility>

// Screens that only tell what they are asked for, by a word each. `Global::SetScreens(&screens)` puts them in place
// once the client is booted.
struct HeardScreens : Screens {
  explicit HeardScreens(std::function<void(const std::string&)> note) : note(std::move(note)) {}
  ~HeardScreens() override { Global::SetScreens(nullptr); }

  void ShowMessage(const std::string& text, const std::function<void()>& confirmed) override {
    message = text;
    note("message");
    if (confirmed) confirmed();
  }
  void ShowWaiting(bool isOn, const std::string&) override {
    if (hearsWaiting) note(isOn ? "wait" : "go on");
  }
  void Open(std::string_view widget, const Value&) override { note(std::string(widget)); }
  void GoToPage(std::string path, Value data) override {
    pageData = std::move(data);
    note(path);
  }
  void BackCurrentPage() override { note("back"); }
  void LoadLoginScene() override { note("login scene"); }

  std::function<void(const std::string&)> note;
  bool hearsWaiting = true;
  std::string message;  // the last one
  Value pageData;
};
