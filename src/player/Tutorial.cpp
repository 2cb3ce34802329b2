/*
 * Picks the first group in the list's own order that isn't cleared, passing over the battle's,
 * unless the setting skips tutorials; the pointer belongs to the player's tables and mustn't
 * outlive them.
 */
#include "player/Tutorial.h"

#include "core/GameManager.h"
#include "core/Global.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"

#include <algorithm>

const Database::game::t_tutorial_item* FindTutorial(const Database::game::GameTables& player) {
  constexpr int kTutorialBattle = 1;  // goes on only in that battle
  if (Global::GameManager()->Setting()->_tutorialSkip) return nullptr;
  const auto& items = player.m_t_tutorial->tutorial_list;
  const auto isOpen = [](const auto& item) { return !item->tutorial_clear && item->tutorial_id != kTutorialBattle; };
  const auto next = std::ranges::find_if(items, isOpen);
  return next == items.end() ? nullptr : next->get();
}
