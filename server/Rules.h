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
using Rules = std::vector<Rule>;

// Each family is a table of its own.
Rules ItemRules();
Rules MailRules();
Rules CompanionRules();
Rules QuestRules();  // login rewards too
Rules ShopRules();
Rules StageRules();  // of the campaign
Rules DungeonRules();
Rules ExplorationRules();

// The login rewards that are due today.
List<int> LoginRewards(const Player& player);

// The player's changed state becomes part of the answer by itself; `out` is for what an operation tells besides.
//
//   On<ItemRemove>([](Player& player, const auto& in, auto& out) { ... })
template <class Op, class Function>
Rule On(Function function) {
  return {&Op::info, [function](Player& player, const void* in, void* out) {
            function(player, *static_cast<const typename Op::In*>(in), *static_cast<typename Op::Out*>(out));
          }};
}
