#pragma once
#include <cstdint>

enum class DungeonContents : std::int32_t { MineAttack = 0, Daily = 1, LowRaid = 2 };

// What the dungeons' page is opened with: the content to show. Without it the page opens where the player left it.
class DungeonData {
 public:
  explicit DungeonData(DungeonContents dungeonContents) : _dungeonContents(dungeonContents) {}
  DungeonContents GetDungeonContents() const { return _dungeonContents; }

 private:
  DungeonContents _dungeonContents;
};
