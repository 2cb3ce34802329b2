/*
 * Works out how many entries are left today from a tuning value and the count recorded for the
 * content type.
 */
#include "ui/DailyEntries.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Math.h"
#include "network/NetworkManager.h"
#include "protocol/Containers.h"
#include "protocol/ContentTypes.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "tables/Lookups.h"

DailyEntries DailyEntries::Get(std::string_view weightTag, GameSlice::eContentType contentType) {
  using Database::game::t_count_check;
  const int max = ToWhole<int>(UIExtension::Table::GlobalWeight::Function::GetValue(weightTag, 0));
  const auto record = FindRow(Global::DataManager()->GameDataTable()->m_t_count_check_List, &t_count_check::type,
                              static_cast<int>(contentType));
  // The record's key is the day it was counted on, so an older count is ignored.
  const bool isOfToday = record && record->key == Global::NetworkManager()->Now().DayNumber();
  // With 5 a day, a count of 2 leaves 3, and a count of 7 leaves 0 instead of -2.
  return {std::max(0, max - (isOfToday ? record->count : 0)), max};
}

std::string DailyEntries::Text() const { return fmt::format("{}/{}", left, max); }
