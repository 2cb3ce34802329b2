#pragma once

enum class DungeonContents { MineAttack = 0, Daily = 1, LowRaid = 2 };

// What "DungeonPage" opens with.
struct DungeonData {
  DungeonContents _dungeonContents = DungeonContents::Daily;
};
