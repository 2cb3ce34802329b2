#pragma once
#include "tables/EventSystemTable.h"

// How much more a chapter of the campaign brings now: its row while a hot time runs, else null.
TBL::EventSystemTable::HotTimeReward::Handle FindHotTime(int chapterId);
