#pragma once
#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

// A length of time in ticks of 100 ns, negative ones included.
class TimeSpan {
 public:
  static constexpr std::int64_t kTicksPerMillisecond = 10'000;
  static constexpr std::int64_t kTicksPerSecond = 1000 * kTicksPerMillisecond;
  static constexpr std::int64_t kTicksPerMinute = 60 * kTicksPerSecond;
  static constexpr std::int64_t kTicksPerHour = 60 * kTicksPerMinute;
  static constexpr std::int64_t kTicksPerDay = 24 * kTicksPerHour;

  constexpr TimeSpan() = default;
  constexpr explicit TimeSpan(std::int64_t ticks) : ticks_(ticks) {}
  static constexpr TimeSpan Seconds(double seconds) {
    return TimeSpan(static_cast<std::int64_t>(seconds * static_cast<double>(kTicksPerSecond)));
  }

  constexpr std::int64_t Ticks() const { return ticks_; }

  // Its parts, as a clock shows them.
  constexpr int Days() const { return static_cast<int>(ticks_ / kTicksPerDay); }
  constexpr int Hours() const { return static_cast<int>(ticks_ / kTicksPerHour % 24); }
  constexpr int Minutes() const { return static_cast<int>(ticks_ / kTicksPerMinute % 60); }
  constexpr int Seconds() const { return static_cast<int>(ticks_ / kTicksPerSecond % 60); }
  constexpr int Milliseconds() const { return static_cast<int>(ticks_ / kTicksPerMillisecond % 1000); }

  // The whole of it in one unit.
  constexpr double TotalDays() const { return In(kTicksPerDay); }
  constexpr double TotalHours() const { return In(kTicksPerHour); }
  constexpr double TotalMinutes() const { return In(kTicksPerMinute); }
  constexpr double TotalSeconds() const { return In(kTicksPerSecond); }

  // "-1.02:03:04.5000000": days and the second's fraction only where there are any.
  std::string ToText() const;

  constexpr auto operator<=>(const TimeSpan&) const = default;
  friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) { return TimeSpan(a.ticks_ + b.ticks_); }
  friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) { return TimeSpan(a.ticks_ - b.ticks_); }

 private:
  constexpr double In(std::int64_t unit) const { return static_cast<double>(ticks_) / static_cast<double>(unit); }

  std::int64_t ticks_ = 0;
};

// A moment in ticks of 100 ns since 0001-01-01, compared by ticks alone: whoever mixes local and world time knows why.
class DateTime {
 public:
  constexpr DateTime() = default;
  constexpr explicit DateTime(std::int64_t ticks) : ticks_(ticks) {}
  // Throws std::out_of_range for a day or time that doesn't exist.
  DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0);

  static DateTime Now();  // as the device's clock shows it
  static DateTime UtcNow();

  constexpr std::int64_t Ticks() const { return ticks_; }
  int Year() const;
  int Month() const;                                                                             // from 1
  int Day() const;                                                                               // from 1
  int DayOfWeek() const { return static_cast<int>((ticks_ / TimeSpan::kTicksPerDay + 1) % 7); }  // Sunday is 0
  int DayNumber() const { return Year() * 10'000 + Month() * 100 + Day(); }  // as records name a day: yyyyMMdd
  TimeSpan TimeOfDay() const { return TimeSpan(ticks_ % TimeSpan::kTicksPerDay); }
  DateTime Date() const { return DateTime(ticks_ - TimeOfDay().Ticks()); }

  // From world time to the device's local time.
  DateTime ToLocal() const;

  // By a pattern of yyyy yy MM M dd d HH H hh h mm m ss s and f for each digit of the second's fraction. Everything
  // else stands for itself.
  std::string ToText(std::string_view pattern = "yyyy-MM-dd HH:mm:ss") const;

  constexpr auto operator<=>(const DateTime&) const = default;
  friend constexpr DateTime operator+(DateTime a, TimeSpan b) { return DateTime(a.ticks_ + b.Ticks()); }
  friend constexpr DateTime operator-(DateTime a, TimeSpan b) { return DateTime(a.ticks_ - b.Ticks()); }
  friend constexpr TimeSpan operator-(DateTime a, DateTime b) { return TimeSpan(a.ticks_ - b.ticks_); }

 private:
  std::int64_t ticks_ = 0;
};

inline constexpr DateTime kUnixEpoch(621'355'968'000'000'000);  // 1970-01-01
