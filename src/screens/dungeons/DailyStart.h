#pragma once
#include "tables/MonsterAssaultTable.h"
#include "ui/controls/ButtonUIModule.h"

// The way into a daily dungeon, from its panel and once more from its result.

// Shows the entries that today still has, and locks the button where there are none.
void SetDailyStartButton(const Ref<ButtonUIModule>& button, const Ref<Text>& limitText, Callback<> start);

// Asks the server, and goes to the battle. Does nothing without a dungeon.
void StartDailyDungeon(Component* asking, const TBL::MonsterAssaultTable::DailyDungeon::Handle& dungeon);
