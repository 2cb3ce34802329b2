/*
 * Gathers the rules in a function-local list, which exists whichever file's AddRules is
 * constructed first.
 */
#include "server/Rules.h"

static std::vector<Rule>& Rules() {
  static std::vector<Rule> all;
  return all;
}

const std::vector<Rule>& AllRules() { return Rules(); }

AddRules::AddRules(std::initializer_list<Rule> rules) { Rules().insert(Rules().end(), rules.begin(), rules.end()); }
