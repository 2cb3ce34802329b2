/*
 * Runs the action stored under a name; its wrapper returns false, without calling it, if the
 * arguments don't fit.
 */
#include "ui/lists/UIModuleAction.h"

#include "engine/Log.h"

#include <fmt/format.h>

void UIModuleAction::MessageCallback(std::string_view key, std::span<const Value> args) const {
  const auto found = actions_.find(key);
  if (found == actions_.end()) return LogError(fmt::format("key not found :{}", key));
  const auto action = found->second;  // it may connect others
  if (!action(args)) LogError("matching failure");
}
