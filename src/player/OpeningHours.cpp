/*
 * Compares the server's clock with constants from the tuning table to tell what is open and for
 * how long. Daily windows go through FindOpen, which returns the first pair of hours around the
 * present time; the companion week is counted back to its last check. If a constant is missing,
 * the content counts as closed.
 */
#include "player/OpeningHours.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "protocol/PlayerState.h"
#include "protocol/Stages.h"
#include "tables/Lookups.h"

#include <array>
#include <span>

namespace {

struct Hours {
  std::string_view open, close;  // names of constants that hold HHmm
};

DateTime Now() { return Global::NetworkManager()->Now(); }

std::optional<int> Constant(std::string_view tag) {
  const auto row = UIExtension::Table::GlobalWeight::Function::GetGlobalWeightTableWithTag(tag);
  return row ? std::optional(static_cast<int>(row->value)) : std::nullopt;
}

DateTime At(DateTime day, int hourAndMinute) {
  // The hours are cut to two digits, so a day in front of them does no harm: 112130 gives 21 * 60
  // + 30 = 1290 minutes.
  const int minutes = hourAndMinute / 100 % 100 * 60 + hourAndMinute % 100;
  return day.Date() + TimeSpan(minutes * TimeSpan::kTicksPerMinute);
}

// In whole minutes; both ends are outside.
std::optional<OpeningWindow> FindOpen(std::span<const Hours> windows) {
  const DateTime now = Now();
  // The clock is brought into the form of the constants, so 21:05 becomes 2105 and plain
  // comparison works.
  const int time = now.TimeOfDay().Hours() * 100 + now.TimeOfDay().Minutes();
  for (const Hours& hours : windows) {
    const std::optional<int> open = Constant(hours.open), close = Constant(hours.close);
    // With an opening at 2100, 21:00 is still closed and 21:01 is open. A window has to lie within
    // one day, since no time is both after 2300 and before 100.
    if (open && close && time > *open % 10'000 && time < *close % 10'000) {
      return OpeningWindow{At(now, *open), At(now, *close)};
    }
  }
  return std::nullopt;
}

}  // namespace

// Outside release builds the window has only default times, so a caller may rely on its presence
// there, but not on its hours.
std::optional<OpeningWindow> IsLowRaidOpen() {
  constexpr Hours hours[] = {{"MonsterDen_OpenTime1", "MonsterDen_CloseTime1"},
                             {"MonsterDen_OpenTime2", "MonsterDen_CloseTime2"}};
  // Developers may go there at any time.
  if (Global::GameManager()->Setting()->buildConfig != BuildConfig::RELEASE) return OpeningWindow{};
  return FindOpen(hours);
}

std::optional<OpeningWindow> IsDualMatchOpen() {
  constexpr Hours hours[] = {{"DuelMatch_OpenTime1", "DuelMatch_CloseTime1"},
                             {"DuelMatch_OpenTime2", "DuelMatch_CloseTime2"}};
  return FindOpen(hours);
}

std::optional<OpeningWindow> IsCompanionMatchOpen() {
  constexpr Hours hours[] = {{"CompanionBattle_OpenTime", "CompanionBattle_CloseTime"}};
  return FindOpen(hours);
}

std::optional<OpeningWindow> IsCompanionMatchWeekOpen() {
  constexpr int kSunday = 11;
  const std::optional<int> check = Constant("CompanionBattle_CheckTime");  // day, hour and minute
  if (!check) return std::nullopt;
  const DateTime now = Now();
  const TimeSpan day(TimeSpan::kTicksPerDay), week(7 * TimeSpan::kTicksPerDay);
  // Days count from 0 for Sunday. A check of 120500 means Monday at 05:00, and on a Sunday (0 - 1
  // + 7) % 7 = 6 days have passed since. Adding 7 keeps the remainder from being negative.
  const int daysSince = (now.DayOfWeek() - (*check / 10'000 - kSunday) + 7) % 7;
  DateTime open = At(now, *check % 10'000) - TimeSpan(daysSince * day.Ticks());
  // This happens only on the day of the check before its hour: on Monday at 04:00 the current week
  // began seven days earlier.
  if (open > now) open = open - week;
  return OpeningWindow{open, open + week};
}

bool GetHuntMissionPlayable() {
  const auto limit = Constant("HuntMission_CompleteCount");
  const auto& mission = Global::DataManager()->GameDataTable()->m_t_hunt_mission;
  // Without the constant or the player's mission record, no mission counts as playable.
  return limit && mission && mission->complete_count < *limit;
}

GameDay GameIsDayTime() {
  constexpr int kHours = 3;
  const DateTime now = Now();
  // Even phases are day. At 04:10 the phase is 1, so it is night until 06:00; the last phase, 7,
  // ends at midnight, where day begins again.
  const int phase = now.TimeOfDay().Hours() / kHours;
  return {phase % 2 == 0, now.Date() + TimeSpan((phase + 1) * kHours * TimeSpan::kTicksPerHour)};
}
