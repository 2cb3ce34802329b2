#pragma once
#include <cstdint>
#include <vector>

// The game server marks items that are new to the player. Those that the player has seen are collected here, until it
// has taken their marks away.
class ItemAlarms {
 public:
  void AddNewItemNotify(std::int64_t itemuid);
  void SendConfirmedItemList();

 protected:
  std::vector<std::int64_t> notifiedItemUIDList_;  // each once
};
