#pragma once
#include "tables/EventSystemTable.h"

// The schedule of the login event that is meant for the player: one for regular players, and one for those who come
// back after some days. Null where there is none.
TBL::EventSystemTable::EventScheduler::Handle FindLoginEvent();
