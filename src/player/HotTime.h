#pragma once
#include "base/DateTime.h"
#include "tables/EventSystemTable.h"

#include <optional>

// How much more a chapter of the campaign brings now: its row while a hot time runs, else null.
TBL::EventSystemTable::HotTimeReward::Handle FindHotTime(int chapterId);

// Until when a hot time for that type of event runs, at most until midnight; none while there is none. 200 stands for
// every type.
std::optional<DateTime> HotTimeEnd(int eventType);
