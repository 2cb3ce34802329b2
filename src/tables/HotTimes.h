#pragma once
#include <cstddef>
#include <optional>

class DateTime;

namespace TBL::EventSystemTable {
struct EventScheduler;
struct HotTimeReward;
}  // namespace TBL::EventSystemTable

// Whether an event is open at that moment: its days, and among them those of the week.
bool IsOpen(const TBL::EventSystemTable::EventScheduler& schedule, DateTime now);

// At hot times the stages of some chapters bring more. The server grants it and the client shows it, by the same rows.

inline constexpr int kHotTimeSchedule = 5100;

// Which of its windows the moment lies in, on a day on which it is open.
std::optional<std::size_t> FindWindow(const TBL::EventSystemTable::EventScheduler& schedule, DateTime now);

// Whether a chapter's row counts at that moment.
bool IsHotTime(const TBL::EventSystemTable::EventScheduler& schedule,
               const TBL::EventSystemTable::HotTimeReward& reward, DateTime now);

// What becomes of an amount, without its fraction.
int AtHotTime(int amount, float ratio);
