/*
 * Runs one operation's rule directly on a fresh character and turns a Refusal into its error code.
 * Ask finds the rule by the operation's info, runs it and settles the player; on a Refusal it puts
 * the saved tables back.
 */
#pragma once
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"
#include "server/Rules.h"

#include <gtest/gtest.h>

// A new character on whom rules are tried, without a server.
class RuleTest : public testing::Test {
 protected:
  explicit RuleTest(int character = 1) { player.Begin(character, {}); }

  // What the operation answers; refused, it has changed nothing.
  template <class Op>
  GameSlice::eErrorCode Ask(typename Op::In in) {
    const auto rule = std::ranges::find(AllRules(), &Op::info, &Rule::operation);
    if (rule == AllRules().end()) throw std::logic_error(fmt::format("{} has no rule.", Op::info.name));
    // Used only for a Refusal: any other exception passes on to the test with the tables as they
    // are.
    const auto before = CopyTables(*tables);
    typename Op::Out out{};
    try {
      rule->run(player, &in, &out);
      player.Settle();
      return GameSlice::eErrorCode::SUCCESS;
    } catch (const Refusal& refusal) {
      *tables = *before;
      return refusal.code;
    }
  }

  static inline const GameData data{CONTENT_FOLDER "/tables"};
  Random random{1};
  std::shared_ptr<Database::game::GameTables> tables = CreateContainer<Database::game::GameTables>();
  // Declared last, since it is built from data, random and tables.
  Player player{data, random, *tables, DateTime(2026, 12, 23, 12)};
};
