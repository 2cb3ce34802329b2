#pragma once

// Who stands at the gate of all dungeons.
inline constexpr int kDungeonNpc = 6;
