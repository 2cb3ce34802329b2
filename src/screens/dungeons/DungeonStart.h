#pragma once
#include "tables/MonsterAssaultTable.h"
#include "ui/controls/ButtonUIModule.h"

// The ways into daily dungeons and into the mine, from their panels and once more from a battle's end.

// Locks the button where today has no entries left. The text tells how many there are.
void SetDailyStartButton(const Ref<ButtonUIModule>& button, const Ref<Text>& limitText, Callback<> start);
void SetMineStartButton(const Ref<ButtonUIModule>& button, Callback<> start);

// Asks the server, and goes to the battle, or calls `refused`. Does nothing without a dungeon.
void StartDailyDungeon(Component* asking, const TBL::MonsterAssaultTable::DailyDungeon::Handle& dungeon,
                       Callback<> refused = {});
void StartMineFloor(Component* asking, const TBL::MonsterAssaultTable::InfiniteDungeon::Handle& floor, bool isInvasion,
                    Callback<> refused = {});
