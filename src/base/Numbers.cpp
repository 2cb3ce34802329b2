/*
 * Formats numbers by turning them into decimal digits first, so that rounding, grouping and
 * padding work on text and not on binary fractions. `Format` picks hexadecimal or the shortest
 * form itself; for the rest it makes a `Decimal`, `FormatDecimal` chooses by letter or pattern,
 * and `ToText` rounds and writes it out.
 */
#include "base/Numbers.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <limits>
#include <stdexcept>

namespace Numbers {

namespace {

// A number as decimal digits: 0.DIGITS times ten to the power of `point`. Zero has no digits.
struct Decimal {
  // 12.5 has the digits 125 and point 2; 0.05 has the digit 5 and point -1.
  bool isNegative;
  std::string digits;
  int point;

  void ToPercent() {
    // Zero keeps point 0, or it would be written with two digits before the point.
    if (!digits.empty()) point += 2;
  }

  void RoundTo(int decimals) {
    // How many digits stay. It is negative when the first digit lies more than one place behind
    // the last decimal, which is below a half and so never rounds up.
    const int kept = point + decimals;
    if (kept >= static_cast<int>(digits.size())) return;
    const bool up = kept >= 0 && digits[static_cast<std::size_t>(kept)] >= '5';
    digits.resize(static_cast<std::size_t>(std::max(kept, 0)));
    if (!up) return;
    // Carries through nines: 0.996 to 2 decimals keeps 99, which becomes 00, then 100 with point
    // 1, so 1.00. With no digits kept, 0.5 to 0 decimals becomes 1 the same way.
    for (std::size_t i = digits.size(); i-- > 0;) {
      if (digits[i]++ != '9') return;
      digits[i] = '0';
    }
    digits.insert(digits.begin(), '1');
    ++point;
  }

  char Digit(int place) const {  // 0 is the first one behind the point
    // Places before the point are negative, -1 being the units; beyond the known digits there are
    // zeros.
    const int i = point + place;
    return i >= 0 && i < static_cast<int>(digits.size()) ? digits[static_cast<std::size_t>(i)] : '0';
  }
};

Decimal ToDecimal(std::int64_t number) {
  if (number == 0) return {false, "", 0};
  std::string digits = Write(number);
  const bool isNegative = number < 0;
  // The sign is cut from the text, since the lowest 64-bit number has no positive counterpart to
  // negate it to.
  if (isNegative) digits.erase(0, 1);
  const int point = static_cast<int>(digits.size());
  return {isNegative, std::move(digits), point};
}

Decimal ToDecimal(double number, int precision) {
  if (number == 0) return {false, "", 0};
  const std::string text = fmt::format("{:.{}e}", std::abs(number), precision - 1);  // d.ddde+xx
  const std::size_t exponent = text.find('e');
  // With a precision of 3, 12.5 gives 1.25e+01: the digits are 125, and the exponent plus one is
  // the point, 2. The precision must be at least 2, or there is no point to skip.
  return {number < 0, text[0] + text.substr(2, exponent - 2), *Read<int>(text.substr(exponent + 1)) + 1};
}

// At least `wholeDigits` before the point; `decimals` behind it, of which those after `kept` go when they are zeros.
std::string ToText(Decimal number, int wholeDigits, int decimals, int kept, bool grouped) {
  number.RoundTo(decimals);
  std::string text;
  // Read after rounding, which may have added a digit in front.
  const int whole = std::max(number.point, wholeDigits);
  for (int place = -whole; place < 0; ++place) {
    text += number.Digit(place);
    // In 1234567 the commas follow places -7 and -4; the units get none.
    if (grouped && place != -1 && (-place - 1) % 3 == 0) text += ',';
  }
  while (decimals > kept && number.Digit(decimals - 1) == '0') --decimals;
  if (decimals > 0) text += '.';
  for (int place = 0; place < decimals; ++place) text += number.Digit(place);
  // What rounds to nothing loses its sign: -0.004 with 2 decimals is 0.00.
  const bool isZero = text.find_first_of("123456789") == std::string::npos;
  return number.isNegative && !isZero ? "-" + text : text;
}

std::string ByPattern(Decimal number, std::string_view pattern) {
  const std::size_t begin = std::min(pattern.find_first_of("0#"), pattern.size());
  const std::size_t end = std::min(pattern.find_first_not_of("0#,.", begin), pattern.size());
  const std::string_view places = pattern.substr(begin, end - begin);
  const std::size_t point = std::min(places.find('.'), places.size());
  const std::string_view whole = places.substr(0, point), fraction = places.substr(std::min(point + 1, places.size()));
  if (pattern.find('%') != std::string_view::npos) number.ToPercent();
  // "#,##0.0#" asks for at least 1 whole digit, commas, and 2 decimals of which 1 is kept, so
  // 1234.5 becomes 1,234.5.
  const auto zeros = static_cast<int>(std::ranges::count(whole, '0'));
  return std::string(pattern.substr(0, begin)) +
         ToText(std::move(number), zeros, static_cast<int>(fraction.size()),
                static_cast<int>(fraction.find_last_of('0') + 1), whole.find(',') != std::string_view::npos) +
         std::string(pattern.substr(end));
}

std::string FormatDecimal(Decimal number, std::string_view format) {
  const std::optional<int> precision = format.size() > 1 ? Read<int>(format.substr(1)) : std::nullopt;
  // What follows the first character isn't a number, as in "0.00", so this is a pattern. One like
  // "00" does read as a number and gets there by the default case below.
  if (format.size() > 1 && !precision) return ByPattern(std::move(number), format);
  const int decimals = std::clamp(precision.value_or(2), 0, 99);
  switch (format[0] | 0x20) {
    case 'd':
      return ToText(std::move(number), std::max(precision.value_or(1), 1), 0, 0, false);
    case 'f':
      return ToText(std::move(number), 1, decimals, decimals, false);
    case 'n':
      return ToText(std::move(number), 1, decimals, decimals, true);
    case 'p':
      number.ToPercent();
      return ToText(std::move(number), 1, decimals, decimals, true) + "%";
    default:
      return ByPattern(std::move(number), format);
  }
}

template <class Number>
std::string FormatFloating(Number number, std::string_view format) {
  if (format.empty() || !std::isfinite(number)) return Write(number);
  // 15 digits for a double, 7 for a float. 1.005 is stored slightly too small, but its 15 digits
  // end in zeros after the 5, so F2 gives 1.01.
  return FormatDecimal(ToDecimal(number, std::numeric_limits<Number>::digits10 + (sizeof(Number) == 4 ? 1 : 0)),
                       format);
}

}  // namespace

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  const std::size_t begin = text.find_first_not_of(blanks);
  if (begin == std::string_view::npos) return {};
  return text.substr(begin, text.find_last_not_of(blanks) + 1 - begin);
}

std::string Format(std::int64_t number, std::string_view format) {
  if (format.empty()) return Write(number);
  if ((format[0] | 0x20) == 'x') {
    const int digits = Read<int>(format.substr(1)).value_or(1);
    return format[0] == 'x' ? fmt::format("{:0{}x}", number, digits) : fmt::format("{:0{}X}", number, digits);
  }
  return FormatDecimal(ToDecimal(number), format);
}

std::string Format(double number, std::string_view format) { return FormatFloating(number, format); }
std::string Format(float number, std::string_view format) { return FormatFloating(number, format); }

}  // namespace Numbers
