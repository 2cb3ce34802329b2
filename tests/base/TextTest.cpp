/*
 * Checks how numbers, dates and UTF-8 are turned into text and back, mostly with tables of an
 * input and its expected output. The tests share no state, so they can run in any order. A wrong
 * row doesn't end its loop, because EXPECT reports a failure and lets the test go on.
 */
#include "base/DateTime.h"
#include "base/Numbers.h"
#include "base/Utf8.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <limits>

TEST(NumbersTest, FormatsFollowTheFormatText) {
  struct Case {
    double number;
    const char* format;
    const char* text;
  };
  const Case cases[] = {
      {3.14159, "F2", "3.14"},
      {1.005, "F2", "1.01"},
      {-0.004, "F2", "0.00"},
      {2.5, "f0", "3"},
      {1234567.891, "N0", "1,234,568"},
      {999999.5, "n0", "1,000,000"},
      {0, "N2", "0.00"},
      {-1234.5, "N1", "-1,234.5"},
      {0.1234, "P1", "12.3%"},
      {0.5, "0%", "50%"},
      {0, "P1", "0.0%"},
      {0, "0%", "0%"},
      {0.05, "00", "00"},
      {7, "000", "007"},
      {1234.5, "#,##0.00", "1,234.50"},
      {1.5, "0.##", "1.5"},
      {0, "#", ""},
      {1e20, "F0", "100000000000000000000"},
      {12, "Lv. 0!", "Lv. 12!"},
      {0.1, "", "0.1"},
  };
  for (const Case& test : cases) EXPECT_EQ(Numbers::Format(test.number, test.format), test.text) << test.format;
  EXPECT_EQ(Numbers::Format(std::int64_t{7}, "d2"), "07");
  EXPECT_EQ(Numbers::Format(std::int64_t{-7}, "D2"), "-07");
  EXPECT_EQ(Numbers::Format(std::int64_t{255}, "X4"), "00FF");
  EXPECT_EQ(Numbers::Format(std::int64_t{0}, "P0"), "0%");
  EXPECT_EQ(Numbers::Format(std::numeric_limits<std::int64_t>::min(), "N0"), "-9,223,372,036,854,775,808");
  EXPECT_EQ(Numbers::Format(0.7f, "F1"), "0.7");
  EXPECT_EQ(Numbers::Format(16777216.0f, "N0"), "16,777,220");  // the digits that a float holds
}

TEST(NumbersTest, ReadsWholeTextsOnly) {
  EXPECT_EQ(Numbers::Read<int>(" +17\r\n"), 17);
  EXPECT_EQ(Numbers::Read<float>("-1.5"), -1.5f);
  // The last text is a plain number but too large for a 32-bit int, so overflow counts as
  // unreadable too.
  for (const char* text : {"", " ", "1,5", "0x10", "12a", "+-3", "99999999999"})
    EXPECT_FALSE(Numbers::Read<int>(text)) << text;
}

TEST(DateTimeTest, DaysAndTicksAgree) {
  EXPECT_EQ(DateTime(1, 1, 1).Ticks(), 0);
  // 719162 days lie between the two dates, each of 864000000000 ticks of 100 ns.
  EXPECT_EQ(DateTime(1970, 1, 1).Ticks(), 621355968000000000);
  EXPECT_EQ(DateTime(9999, 12, 31, 23, 59, 59).Ticks(), 3155378975990000000);
  const DateTime time = DateTime(2016, 2, 29, 7, 8, 9) + TimeSpan(1234567);
  EXPECT_EQ(time.Year(), 2016);
  EXPECT_EQ(time.Month(), 2);
  EXPECT_EQ(time.Day(), 29);
  EXPECT_EQ(time.DayOfWeek(), 1);
  // The time ends in 0.1234567 s, and its digits are cut off: rounding to five would give 12346.
  EXPECT_EQ(time.ToText("yyyy-MM-dd HH:mm:ss.fffff"), "2016-02-29 07:08:09.12345");
  EXPECT_EQ((time + TimeSpan::Seconds(12 * 3600)).ToText("[h:mm] yyMMdd"), "[7:08] 160229");
  EXPECT_THROW(DateTime(2015, 2, 29), std::out_of_range);
  // 257 would pass as month 1 if it were narrowed to a byte before the check.
  EXPECT_THROW(DateTime(2015, 257, 1), std::out_of_range);
  EXPECT_THROW(DateTime(2015, 1, 1, 24), std::out_of_range);
  EXPECT_THROW(DateTime(2015, 1, 1, 0, 0, -1), std::out_of_range);
}

TEST(DateTimeTest, ASpanGivesPartsAndTotals) {
  const TimeSpan span = TimeSpan::Seconds(-(2 * 86400 + 3 * 3600 + 4 * 60 + 5.5));
  EXPECT_EQ(span.Days(), -2);
  EXPECT_EQ(span.Hours(), -3);
  EXPECT_EQ(span.Minutes(), -4);
  EXPECT_EQ(span.Seconds(), -5);
  EXPECT_EQ(span.Milliseconds(), -500);
  EXPECT_DOUBLE_EQ(span.TotalMinutes(), -(2 * 1440 + 184 + 5.5 / 60));
}

TEST(Utf8Test, MalformedTextIsFoundAndRepaired) {
  struct Case {
    const char* text;
    const char* repaired;
  };
  // E4 B8 begins a character properly, so it becomes one mark, while A0 can't follow ED, so there
  // each byte gets its own.
  const Case cases[] = {
      {"a\xC3\xA9\xE4\xB8\x80\xF0\x9F\x98\x80", "a\xC3\xA9\xE4\xB8\x80\xF0\x9F\x98\x80"},
      {"\x80", "\xEF\xBF\xBD"},                  // a continuation alone
      {"\xC0\x80", "\xEF\xBF\xBD\xEF\xBF\xBD"},  // an overlong form
      {"\xE4\xB8", "\xEF\xBF\xBD"},              // cut off
      {"\xE4\xB8z", "\xEF\xBF\xBDz"},
      {"\xED\xA0\x80", "\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD"},  // a surrogate
      {"\xF4\x90\x80\x80", "\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD\xEF\xBF\xBD"},
  };
  for (const Case& test : cases) {
    EXPECT_EQ(Utf8::Repair(test.text), test.repaired);
    EXPECT_EQ(Utf8::IsValid(test.text), test.text == std::string_view(test.repaired));
  }
  EXPECT_EQ(Utf8::ToUnits("\xF0\x9F\x98\x80"), u"\xD83D\xDE00");
  // The last unit is half of a pair without its other half.
  EXPECT_EQ(Utf8::FromUnits(u"a\xD83D\xDE00\xD83D"), "a\xF0\x9F\x98\x80\xEF\xBF\xBD");
}
