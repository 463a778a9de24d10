#include "core/time/moment_text.h"

#include <algorithm>

#include "core/time/time_text.h"

namespace quorvex {
namespace {

constexpr std::size_t kLongest = 128;
constexpr int kNoon = 12;

}  // namespace

std::string_view GetEndingOfDay(int day) {
  if (day == 1 || day == 21 || day == 31) return "st";
  if (day == 2 || day == 22) return "nd";
  return day == 3 || day == 23 ? "rd" : "th";
}

std::string FormatMoment(std::string_view format, const std::tm& moment, std::string_view am,
                         std::string_view pm) {
  const std::string_view half_of_day = moment.tm_hour < kNoon ? am : pm;
  std::string filled;
  while (!format.empty()) {
    const std::string_view field = format.substr(0, format.front() == '%' ? 2 : 1);
    format.remove_prefix(field.size());
    if (field == "%o") {
      filled += GetEndingOfDay(moment.tm_mday);
    } else {
      filled += field == "%p" && !half_of_day.empty() ? half_of_day : field;
    }
  }
  std::string text = FormatDateTimeText(filled, moment);
  return text.size() > kLongest ? std::string() : text;
}

}  // namespace quorvex
