#pragma once
#include "base/Value.h"
#include "engine/Event.h"

#include <map>
#include <span>
#include <string>
#include <string_view>

// The actions of a panel that the elements of its list call by name, with values of any type:
//
//   moduleAction.ConnectAction("OnSell", Callback<int>(this, &ShopList::OnSell));
//   ... in an element:  OnMessageCallback("OnSell", {{price_}});
class UIModuleAction {
 public:
  // The first action of a name stays.
  template <class... Arguments>
  void ConnectAction(std::string key, Callback<Arguments...> action) {
    actions_.try_emplace(std::move(key), [action = std::move(action)](std::span<const Value> given) {
      return Pass<Arguments...>(action, given, std::index_sequence_for<Arguments...>());
    });
  }
  bool CheckAction(std::string_view key) const { return actions_.contains(key); }
  // The error log tells of an unknown name, and of arguments of other types than the action's.
  void MessageCallback(std::string_view key, std::span<const Value> args) const;
  void Clear() { actions_.clear(); }

 private:
  template <class... Arguments, std::size_t... index>
  static bool Pass(const Callback<Arguments...>& action, std::span<const Value> given, std::index_sequence<index...>) {
    if (given.size() != sizeof...(Arguments)) return false;
    if (!(given[index].template Is<std::remove_cvref_t<Arguments>>() && ...)) return false;
    action(given[index].template As<std::remove_cvref_t<Arguments>>()...);
    return true;
  }

  std::map<std::string, std::function<bool(std::span<const Value>)>, std::less<>> actions_;
};
