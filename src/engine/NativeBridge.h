#pragma once
#include "engine/Event.h"

#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Engine {

// What goes to the native side and comes from there. std::monostate is nothing, and also a text that is none.
using NativeValue = std::variant<std::monostate, std::string, int, bool, double>;

// A call of a static method, or of one of the object that the static method `instance` gives.
struct NativeCall {
  std::string_view className;
  std::string_view method;
  std::vector<NativeValue> arguments = {};
  std::string_view instance = {};
};

// The way to the phone's native side and back. Calls go to a class there; a desktop has none, and the call fails.
// Messages from there name an object and a method, and reach registered receivers only.
class NativeBridge {
 public:
  // Returns when the method has. What goes wrong there is an exception here.
  std::function<NativeValue(const NativeCall&)> call = Refuse;

  void Receive(std::string object, std::string method, Callback<const std::string&> receiver);
  // From any thread; delivered on the game thread at the start of the next frame.
  void Send(std::string object, std::string method, std::string text);
  void Deliver();

 private:
  using Address = std::pair<std::string, std::string>;
  [[noreturn]] static NativeValue Refuse(const NativeCall& call);

  std::map<Address, Callback<const std::string&>> receivers_;
  std::mutex mutex_;
  std::vector<std::pair<Address, std::string>> messages_;
};

NativeBridge& Native();

}  // namespace Engine
