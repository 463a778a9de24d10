#include "core/numbers/number_forms.h"

#include <algorithm>
#include <ctime>
#include <span>

#include "core/text/strings.h"
#include "core/time/time_text.h"

namespace quorvex {
namespace {

std::string Join(std::span<const DigitGroup> groups) {
  std::string digits;
  for (const DigitGroup& group : groups) digits += group.digits;
  return digits;
}

std::string WithoutZeros(std::string digits) {
  digits.erase(0, std::min(digits.find_first_not_of('0'), digits.size() - 1));
  return digits;
}

/// A run of "#" in a template, which is a place for digits.
struct Places {
  std::size_t start;
  std::size_t size;
};

std::vector<Places> FindPlaces(std::string_view form) {
  std::vector<Places> places;
  for (std::size_t i = 0; i < form.size(); ++i) {
    if (form[i] != '#') continue;
    if (places.empty() || places.back().start + places.back().size != i) places.push_back({i, 0});
    ++places.back().size;
  }
  return places;
}

std::size_t CountOf(const std::vector<Places>& places) {
  std::size_t count = 0;
  for (const Places& place : places) count += place.size;
  return count;
}

/// Cuts digits into parts for a template's places. When there are too few, whole places stay empty:
/// those in front ("555-1234") or, if only that fits, those behind ("90210"). When there are too
/// many, the last place takes the rest.
std::vector<std::string> CutToPlaces(std::string digits, const std::vector<Places>& places) {
  std::vector<std::string> parts(places.size());
  const std::size_t filled = CountOf(places);
  if (digits.size() < filled) {
    std::size_t front = 0;
    std::size_t back = 0;
    bool fits_front = false;
    bool fits_back = false;
    for (std::size_t i = 0; i < places.size(); ++i) {
      fits_front |= (front += places[i].size) == digits.size();
      fits_back |= (back += places[places.size() - 1 - i].size) == digits.size();
    }
    if (fits_front && !fits_back) {
      for (std::size_t i = 0; !digits.empty(); ++i) {
        parts[i] = digits.substr(0, places[i].size);
        digits.erase(0, places[i].size);
      }
      return parts;
    }
  }
  if (digits.size() > filled) {
    for (std::size_t i = 0; i + 1 < places.size(); ++i) {
      parts[i] = digits.substr(0, places[i].size);
      digits.erase(0, places[i].size);
    }
    parts.back() = digits;
    return parts;
  }
  for (std::size_t i = places.size(); i-- > 0;) {
    const std::size_t size = std::min(places[i].size, digits.size());
    parts[i] = digits.substr(digits.size() - size);
    digits.resize(digits.size() - size);
  }
  return parts;
}

bool IsBetween(std::string_view digits, int first, int last) {
  const int value = StringToInt(digits);
  return value >= first && value <= last;
}

bool IsDay(std::string_view digits) { return digits.size() <= 2 && IsBetween(digits, 1, 31); }

}  // namespace

std::string FillTemplate(std::string_view form, const std::vector<DigitGroup>& groups,
                         bool overflow_in_front) {
  const std::vector<Places> places = FindPlaces(form);
  if (places.empty()) return Join(groups);
  const bool one_by_one = groups.size() == places.size() &&
                          std::equal(groups.begin(), groups.end(), places.begin(),
                                     [](const DigitGroup& group, const Places& place) {
                                       return group.digits.size() <= place.size;
                                     });
  std::vector<std::string> parts;
  std::string text;
  if (one_by_one) {
    for (const DigitGroup& group : groups) parts.push_back(group.digits);
  } else {
    std::string digits = Join(groups);
    if (const std::size_t count = CountOf(places); overflow_in_front && digits.size() > count) {
      text = digits.substr(0, digits.size() - count);
      digits.erase(0, text.size());
    }
    parts = CutToPlaces(std::move(digits), places);
  }
  const auto is_filled = [](const std::string& part) { return !part.empty(); };
  const std::size_t first = std::find_if(parts.begin(), parts.end(), is_filled) - parts.begin();
  const std::size_t last = parts.rend() - std::find_if(parts.rbegin(), parts.rend(), is_filled) - 1;
  if (first >= parts.size()) return {};

  // Text before the first place belongs to that place and is left out with it; so is text behind
  // the last.
  if (first == 0) text += form.substr(0, places[0].start);
  for (std::size_t i = first; i <= last; ++i) {
    if (i > first) {
      const std::size_t end = places[i - 1].start + places[i - 1].size;
      text += form.substr(end, places[i].start - end);
    }
    text += parts[i];
  }
  if (last + 1 == places.size()) text += form.substr(places[last].start + places[last].size);
  return text;
}

std::string RomanNumeral(unsigned value) {
  constexpr struct {
    unsigned value;
    std::string_view text;
  } kNumerals[] = {{1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"},
                   {90, "XC"},  {50, "L"},   {40, "XL"}, {10, "X"},   {9, "IX"},
                   {5, "V"},    {4, "IV"},   {1, "I"}};
  std::string text;
  for (const auto& numeral : kNumerals) {
    for (; value >= numeral.value; value -= numeral.value) text += numeral.text;
  }
  return text;
}

std::string ClockTime(const std::vector<DigitGroup>& groups, const NumberRules& rules) {
  std::string digits = Join(groups);
  // "nine five" is 9:05, but the single digits 1 and 1 are an 11.
  const bool is_hour = groups.size() == 2 && !groups[0].from_words && !groups[1].from_words &&
                       StringToInt(digits) <= 12;
  if (!is_hour && groups.size() == 2 && groups[0].digits.size() <= 2 &&
      groups[1].digits.size() == 1) {
    digits = groups[0].digits + '0' + groups[1].digits;
  }
  if (digits.empty() || digits.size() > 6) return {};
  std::string seconds;
  if (digits.size() > 4) {
    seconds = digits.substr(digits.size() - 2);
    digits.resize(digits.size() - 2);
  }
  std::string minutes = "00";
  if (digits.size() > 2) {
    minutes = digits.substr(digits.size() - 2);
    digits.resize(digits.size() - 2);
  }
  if (StringToInt(digits) > 24 || StringToInt(minutes) > 59 || StringToInt(seconds) > 59) return {};
  const std::string full = digits + rules.time_symbol + minutes;
  if (!seconds.empty()) return full + rules.time_symbol + seconds;
  const bool is_military = StringToInt(digits) > 12 || digits.starts_with('0');
  if (minutes != "00" || is_military) return full;
  switch (rules.hour_format) {
    case 1:
      return digits;
    case 2:
      return digits + " o'clock";
    case 3:
      return full + " o'clock";
    default:
      return full;
  }
}

DayAndYear SplitDayAndYear(const std::vector<DigitGroup>& groups) {
  constexpr std::size_t kYear = 4;
  if (groups.empty()) return {};
  const std::string all = Join(groups);
  const auto is_like_first = [&](const DigitGroup& group) {
    return group.from_words == groups[0].from_words;
  };
  const auto end_of_first = std::ranges::find_if_not(groups, is_like_first);
  // "twenty nineteen" is the year 2019, not the 20th and a 19. Nobody writes half of a year in
  // digits: "20 twelve men".
  const bool is_mixed = end_of_first != groups.end();
  if (all.size() == kYear && !is_mixed && IsBetween(all, 1900, 2049)) return {"", all};
  if (all.size() > kYear && IsBetween(all.substr(all.size() - kYear), 1500, 2099)) {
    const std::string year = all.substr(all.size() - kYear);
    std::string day = all.substr(0, all.size() - kYear);
    const bool cuts_word = groups[0].from_words && groups[0].digits.size() > day.size();
    // The "twenty" of "twenty two thousand four" was read as part of 22004. 12019 has no day.
    if (cuts_word) day = year[0] == '2' && day != "1" ? day + '0' : "";
    if (IsDay(day)) return {WithoutZeros(day), year};
  }
  // The digits of "31" may each have a stroke of their own.
  std::size_t end = groups[0].from_words ? 1 : end_of_first - groups.begin();
  while (end > 1 && !IsDay(Join(std::span(groups).first(end)))) --end;
  const std::string day = Join(std::span(groups).first(end));
  if (!IsDay(day)) return {"", all};
  return {WithoutZeros(day), Join(std::span(groups).subspan(end))};
}

std::string DateWithMonth(const std::vector<DigitGroup>& groups) {
  std::string month;
  DayAndYear date;
  if (groups.size() > 1 && groups[0].digits.size() <= 2) {
    month = groups[0].digits;
    date = SplitDayAndYear({groups.begin() + 1, groups.end()});
  } else {
    // Nobody paused between the numbers, so their count decides: from seven digits on the year has
    // four. Day and month get two each if there are enough.
    std::string digits = Join(groups);
    if (digits.size() < 2 || digits.size() > 8) return {};
    const std::size_t year = digits.size() >= 7 ? 4 : digits.size() >= 5 ? 2 : 0;
    date.year = digits.substr(digits.size() - year);
    digits.resize(digits.size() - year);
    const std::size_t day = digits.size() > 2 ? 2 : 1;
    date.day = WithoutZeros(digits.substr(digits.size() - day));
    month = digits.substr(0, digits.size() - day);
  }
  std::tm time{};
  time.tm_mday = 1;
  time.tm_mon = StringToInt(month) - 1;
  const int day = StringToInt(date.day);
  if (time.tm_mon < 0 || time.tm_mon > 11 || day < 1 || day > 31) return {};
  std::string text = FormatDateTimeText("%B", time) + ' ' + date.day;
  if (date.year.size() == 2) date.year.insert(date.year.begin(), '\'');
  return date.year.empty() ? text : text + ", " + date.year;
}

}  // namespace quorvex
