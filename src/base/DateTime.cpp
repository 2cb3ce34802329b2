/*
 * Turns ticks into calendar dates, clock readings and text, and builds them from dates. Whole days
 * since 0001-01-01 go through std::chrono's calendar; the rest of a day is plain division. The
 * system clock and the C library count from 1970, so kTicksToEpoch shifts between the two. Now
 * takes the UTC moment and adds the device's offset, and the result doesn't record which of the
 * two it is.
 */
#include "base/DateTime.h"

#include <chrono>
#include <ctime>
#include <fmt/format.h>
#include <stdexcept>

namespace {

using Days = std::chrono::sys_days;

constexpr Days kFirstDay = std::chrono::year{1} / 1 / 1;
// 719,162 days, which makes 621,355,968,000,000,000 ticks, the same moment as kUnixEpoch.
constexpr std::int64_t kTicksToEpoch = (Days() - kFirstDay).count() * TimeSpan::kTicksPerDay;

std::chrono::year_month_day DateOf(DateTime time) {
  return kFirstDay + std::chrono::days(time.Ticks() / TimeSpan::kTicksPerDay);
}

}  // namespace

std::string TimeSpan::ToText() const {
  // The sign is written once and each part without its own: minus 36 hours give "-1.12:00:00".
  std::string text = ticks_ < 0 ? "-" : "";
  if (Days() != 0) text += fmt::format("{}.", std::abs(Days()));
  text += fmt::format("{:02}:{:02}:{:02}", std::abs(Hours()), std::abs(Minutes()), std::abs(Seconds()));
  const std::int64_t fraction = std::abs(ticks_ % kTicksPerSecond);
  return fraction == 0 ? text : text + fmt::format(".{:07}", fraction);
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second) {
  const auto isIn = [](int value, int low, int high) { return value >= low && value <= high; };
  const std::chrono::year_month_day date(std::chrono::year{year}, std::chrono::month(static_cast<unsigned>(month)),
                                         std::chrono::day(static_cast<unsigned>(day)));
  // The calendar's own types keep only the lowest bits of a month or day.
  if (!isIn(year, 1, 9999) || !isIn(month, 1, 12) || !isIn(day, 1, 31) || !date.ok()) {
    throw std::out_of_range(fmt::format("There is no day {}-{}-{}.", year, month, day));
  }
  // A leap second, written as 60, is refused as well.
  if (!isIn(hour, 0, 23) || !isIn(minute, 0, 59) || !isIn(second, 0, 59)) {
    throw std::out_of_range(fmt::format("There is no time {}:{}:{}.", hour, minute, second));
  }
  ticks_ = (Days(date) - kFirstDay).count() * TimeSpan::kTicksPerDay + hour * TimeSpan::kTicksPerHour +
           minute * TimeSpan::kTicksPerMinute + second * TimeSpan::kTicksPerSecond;
}

DateTime DateTime::UtcNow() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return DateTime(kTicksToEpoch + std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100);
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::ToLocal() const {
  const std::int64_t sinceEpoch = ticks_ - kTicksToEpoch;
  const auto seconds = static_cast<std::time_t>(sinceEpoch / TimeSpan::kTicksPerSecond);
  std::tm local{};
  if (!localtime_r(&seconds, &local)) return *this;
  // The offset is the one in force at this very moment, summer time included. Adding it to the
  // ticks keeps the fraction of the second; two hours east add 72,000,000,000.
  return DateTime(ticks_ + local.tm_gmtoff * TimeSpan::kTicksPerSecond);
}

int DateTime::Year() const { return static_cast<int>(DateOf(*this).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(DateOf(*this).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(DateOf(*this).day())); }

std::string DateTime::ToText(std::string_view pattern) const {
  const TimeSpan time = TimeOfDay();
  std::string text;
  for (std::size_t i = 0; i < pattern.size();) {
    // A run of one repeated character is one field, and its length is the least number of digits:
    // for March "MM" gives 03 and "M" gives 3, but for December "M" still gives 12.
    const std::size_t end = std::min(pattern.find_first_not_of(pattern[i], i), pattern.size());
    const auto length = static_cast<int>(end - i);
    const auto number = [&text, length](int value) { text += fmt::format("{:0{}}", value, length); };
    switch (pattern[i]) {
      case 'y':
        number(length <= 2 ? Year() % 100 : Year());
        break;
      case 'M':
        number(Month());
        break;
      case 'd':
        number(Day());
        break;
      case 'H':
        number(time.Hours());
        break;
      case 'h':
        // Hours 0 and 12 both show as 12, and 13 becomes (13 + 11) % 12 + 1 = 1.
        number((time.Hours() + 11) % 12 + 1);
        break;
      case 'm':
        number(time.Minutes());
        break;
      case 's':
        number(time.Seconds());
        break;
      case 'f':
        // Padded to seven digits and then cut, not rounded: 1,234,567 ticks give 123 for "fff".
        text += fmt::format("{:07}", ticks_ % TimeSpan::kTicksPerSecond).substr(0, end - i);
        break;
      default:
        text.append(pattern, i, end - i);
    }
    i = end;
  }
  return text;
}
