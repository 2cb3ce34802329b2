#pragma once

// A mode of the arena, as a panel of its page. It asks the server for what it shows, and appears with the answer.
struct ArenaEntrance {
  virtual ~ArenaEntrance() = default;
  virtual void RequestAndPrintAll() = 0;

 protected:
  // Whether the player is still at the arena. Answers that come later count for nothing.
  static bool IsThere();
  static void GoBack();  // where there is nothing to show
};
