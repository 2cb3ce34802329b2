#pragma once
#include <functional>
#include <memory>
#include <vector>

namespace Tolvane::Input {

// What a key does when it goes down and when it goes up; both are needed.
struct EventHandlerData {
  int keyCode;
  std::function<void()> preseed;
  std::function<void()> released;
};

// Key bindings, called in the order of their adding. Its owner calls Update once a frame.
class KeyCodeHandler {
 public:
  // The same binding counts once.
  void AddEvent(std::shared_ptr<const EventHandlerData> data);
  void Update() const;

 private:
  std::vector<std::shared_ptr<const EventHandlerData>> handler_;
};

}  // namespace Tolvane::Input
