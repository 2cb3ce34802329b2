#pragma once
#include "engine/Event.h"

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

// The way to the phone's native side and back. Calls go to a static method of a class there; a desktop has none, and
// the call fails. Messages from there name an object and a method, and reach registered receivers only.
class NativeBridge {
 public:
  using Call =
      std::function<void(std::string_view className, std::string_view method, std::string_view text, int number)>;

  Call call = [](std::string_view className, std::string_view method, std::string_view, int) {
    Refuse(className, method);
  };

  void Receive(std::string object, std::string method, Callback<const std::string&> receiver);
  // From any thread; delivered on the game thread at the start of the next frame.
  void Send(std::string object, std::string method, std::string text);
  void Deliver();

 private:
  using Address = std::pair<std::string, std::string>;
  [[noreturn]] static void Refuse(std::string_view className, std::string_view method);

  std::map<Address, Callback<const std::string&>> receivers_;
  std::mutex mutex_;
  std::vector<std::pair<Address, std::string>> messages_;
};

NativeBridge& Native();

}  // namespace Engine
