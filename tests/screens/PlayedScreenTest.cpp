/*
 * Readies the default player of the screen tests: stages won through 20205, and 1000 of kCashItem.
 */
#include "tests/screens/PlayedScreenTest.h"

#include "server/ComeFar.h"

void PlayedScreenTest::Prepare(Player& player) {
  constexpr int kLastStage = 20205;
  WinStages(player, kLastStage);
  player.Give(kCashItem, 1000);
}
