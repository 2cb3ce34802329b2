#pragma once
#include "protocol/Operation.h"
#include "server/Player.h"

#include <functional>

// What an operation does to the player who is signed in, as far as it does anything: all others succeed and change
// nothing. A Refusal is answered instead, and then nothing has happened.
struct Rule {
  const ::Operation* operation;
  std::function<void(Player&, const void* in, void* out)> run;
};

const std::vector<Rule>& AllRules();

// A family's file ends with its list, and nobody else names it: `const AddRules rules{On<ItemSell>(...), ...};`
struct AddRules {
  AddRules(std::initializer_list<Rule> rules);
};

// The login rewards that are due today.
List<int> LoginRewards(const Player& player);
// Whoever was away for long has rewards of his own, until he has taken one.
void WelcomeBack(Player& player);
// After a won stage the trader with secret goods may come for a while.
void MeetHiddenTrader(Player& player);

// The player's changed state becomes part of the answer by itself; `out` is for what an operation tells besides.
//
//   On<ItemRemove>([](Player& player, const auto& in, auto& out) { ... })
template <class Op, class Function>
Rule On(Function function) {
  return {&Op::info, [function](Player& player, const void* in, void* out) {
            function(player, *static_cast<const typename Op::In*>(in), *static_cast<typename Op::Out*>(out));
          }};
}
