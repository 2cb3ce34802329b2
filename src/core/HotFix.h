#pragma once
#include "engine/Object.h"

#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

// Methods that a script can replace while the client runs, so that a fix comes with the next download. Such a method
// has a slot, and asks it first:
//
//   HOTFIX_SLOT(AssetBundleManager, 1, GetDownloadFileSize)
//   float AssetBundleManager::GetDownloadFileSize(std::string_view bundleName) const {
//     if (slot1GetDownloadFileSize) return slot1GetDownloadFileSize.Call<float>(this, bundleName);
//
// These methods have one: the public ones of the managers in core, of the bundle loader and of the patch scene that are
// neither tasks nor written in their header, and whose parameters and result a script can have. That is numbers, texts
// and truth.
//
// A script fills and empties slots:  hotfix("AssetBundleManager", "__HotFix1_GetDownloadFileSize", function(self, name)
// return 0 end). What a function gets of the client's objects it can only hand back.
namespace Tolvane::HotFix {

using ScriptValue = std::variant<std::monostate, bool, std::int64_t, double, std::string, const void*>;

class Slot {
 public:
  // `name` is "__HotFix", the number of the overload counted from 0, "_" and the method's name.
  Slot(std::string_view className, std::string_view name);

  explicit operator bool() const { return function_ >= 0; }

  // An error of the script is logged with its line, and the result is the default.
  template <class Result, class... Arguments>
  Result Call(const Arguments&... arguments) const {
    const ScriptValue values[] = {ToScript(arguments)..., {}};
    const ScriptValue result = Run({values, sizeof...(arguments)});
    if constexpr (!std::is_void_v<Result>) return FromScript<Result>(result);
  }

 private:
  friend class HotFixManager;

  template <class T>
  static ScriptValue ToScript(const T& value) {
    if constexpr (std::same_as<T, bool>) {
      return value;
    } else if constexpr (std::is_floating_point_v<T>) {
      return static_cast<double>(value);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
      return static_cast<std::int64_t>(value);
    } else if constexpr (std::convertible_to<T, std::string_view>) {
      return std::string(std::string_view(value));
    } else {
      return static_cast<const void*>(value);
    }
  }
  template <class T>
  static T FromScript(const ScriptValue& value) {
    if constexpr (std::same_as<T, bool>) {
      const bool* truth = std::get_if<bool>(&value);
      return truth && *truth;
    } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
      if (const auto* whole = std::get_if<std::int64_t>(&value)) return static_cast<T>(*whole);
      const double* number = std::get_if<double>(&value);
      return number ? static_cast<T>(*number) : T();
    } else {
      const std::string* text = std::get_if<std::string>(&value);
      return text ? T(*text) : T();
    }
  }
  ScriptValue Run(std::span<const ScriptValue> arguments) const;

  std::string_view className_;
  std::string_view name_;
  int function_ = -1;  // the script's; below 0 for none
};

#define HOTFIX_SLOT(Class, overload, Method) \
  static Tolvane::HotFix::Slot slot##overload##Method(#Class, "__HotFix" #overload "_" #Method);

struct Script {
  std::string name;
  std::string text;
};

// Runs the scripts, all in one environment that lasts as long as this. It has Lua's own tables, texts and sums, and
// reaches nothing of the device.
class HotFixManager {
 public:
  HotFixManager();
  ~HotFixManager();  // empties all slots
  HotFixManager(const HotFixManager&) = delete;

  // In this order. An error ends it: the log tells the script and the line, and the result is false.
  bool Init(std::span<const Script> assets);

 private:
  static int FillSlot(void* state);
};

}  // namespace Tolvane::HotFix
