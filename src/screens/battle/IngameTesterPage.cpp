/*
 * Waits until both the global and the level object exist, then starts the level unless its manager
 * is already there.
 */
#include "screens/battle/IngameTesterPage.h"

#ifndef NDEBUG
#include "battle/level/Level.h"
#include "core/Global.h"

Task IngameTesterPage::InitializeIngameTester() {
  co_await Until([] { return Global::Instance() && Level::Instance(); });
  if (Level::IngameManager()) co_return;  // the level has begun by itself
  Global::OnLevelStart();
  Level::Instance()->InitializeManagers();
}
#endif
