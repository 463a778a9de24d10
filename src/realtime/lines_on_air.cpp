#include "realtime/lines_on_air.h"

#include <algorithm>
#include <fstream>
#include <system_error>

#include "core/files/files.h"
#include "core/text/strings.h"
#include "document/job/day_on_air.h"

namespace quorvex {

namespace {

constexpr std::size_t kMostDays = 30;
/// Stands in the file before the lines of a day, in the place of an hour.
constexpr std::uint32_t kDay = 0xFFu << 24;
/// No line is as late. What replaces nothing there stands at the end.
constexpr std::uint32_t kBehindAll = 24u << 24;

std::uint32_t ReadTime(std::string_view bytes) {
  std::uint32_t time = 0;
  for (const char byte : bytes.substr(0, 4)) time = time << 8 | static_cast<unsigned char>(byte);
  return time;
}

std::string TimeText(std::uint32_t time) {
  return {static_cast<char>(time >> 24), static_cast<char>(time >> 16 & 0xFF),
          static_cast<char>(time >> 8 & 0xFF), static_cast<char>(time & 0xFF)};
}

/// One frame later.
std::uint32_t NextTime(std::uint32_t time) {
  if ((++time & 0xFF) >= 30) time = (time & ~0xFFu) + 0x100;
  if ((time >> 8 & 0xFF) >= 60) time = (time & ~0xFFFFu) + 0x10000;
  if ((time >> 16 & 0xFF) >= 60) time = (time & ~0xFFFFFFu) + 0x1000000;
  return time;
}

/// Today as a number: 270131.
int GetDay() {
  std::string day = DescribeDayOnAir().substr(2);
  std::erase(day, '-');
  return StringToInt(day);
}

}  // namespace

void LinesOnAir::Open(const std::filesystem::path& file) {
  file_ = file;
  days_.clear();
  std::string content;
  if (!ReadWholeFile(file_, content)) return;  // there is none yet
  // A full disk may have taken half a time.
  std::error_code ignored;
  if (content.size() % 4 != 0) std::filesystem::resize_file(file_, content.size() / 4 * 4, ignored);
  for (std::size_t at = 0; at + 4 <= content.size(); at += 4) {
    const Time time = ReadTime(std::string_view(content).substr(at));
    if (time >= kDay) {
      days_.emplace_back(static_cast<int>(time - kDay), std::set<Time>());
    } else if (!days_.empty()) {
      days_.back().second.insert(time);
    }
  }
}

void LinesOnAir::BeginDay() {
  const int today = GetDay();
  if (!days_.empty() && days_.back().first == today) return;
  days_.emplace_back(today, std::set<Time>());
  if (days_.size() <= kMostDays) return Write({kDay + static_cast<Time>(today)});
  days_.erase(days_.begin());
  std::vector<Time> all;
  for (const auto& [day, lines] : days_) {
    all.push_back(kDay + static_cast<Time>(day));
    all.insert(all.end(), lines.begin(), lines.end());
  }
  if (!file_.empty()) DeleteFileForced(file_);
  Write(all);
}

std::string LinesOnAir::GetTimeFor(std::string_view time) const {
  return TimeText(FindFree(ReadTime(time)));
}

std::string LinesOnAir::Add(std::string_view time) {
  const Time free = FindFree(ReadTime(time));
  if (!days_.empty() && days_.back().second.insert(free).second) Write({free});
  return TimeText(free);
}

std::vector<LinesOnAir::Range> LinesOnAir::FindParts(const Range& range) const {
  const Time from = ReadTime(range.from);
  const Time to = ReadTime(range.to);
  if (!HoldsEarlierDays() || from > kBehindAll) return {range};
  // The lines at both ends have got the next free times, too.
  const Time begin = FindFree(from);
  const Time end = std::max(FindFree(to), NextTime(begin));
  const std::set<Time>& today = days_.back().second;
  std::vector<std::pair<Time, Time>> parts;
  for (auto line = today.lower_bound(begin); line != today.end() && *line < end; ++line) {
    if (parts.empty() || IsOfEarlierDay(parts.back().second, *line)) {
      parts.emplace_back(*line, *line);
    }
    parts.back().second = NextTime(*line);
  }
  if (parts.empty()) {
    const Time place = today.lower_bound(begin) == today.end() ? kBehindAll : begin;
    parts.emplace_back(place, NextTime(place));
  }
  std::vector<Range> ranges;
  for (const auto& [first, behind] : parts) ranges.push_back({TimeText(first), TimeText(behind)});
  return ranges;
}

bool LinesOnAir::IsOfEarlierDay(Time from, Time to) const {
  for (std::size_t i = 0; i + 1 < days_.size(); ++i) {
    const auto line = days_[i].second.lower_bound(from);
    if (line != days_[i].second.end() && *line < to) return true;
  }
  return false;
}

LinesOnAir::Time LinesOnAir::FindFree(Time time) const {
  while (time < kBehindAll && IsOfEarlierDay(time, time + 1)) time = NextTime(time);
  return time;
}

/// A failure does little harm: after the program's next start, corrections may take lines of an
/// earlier day along.
void LinesOnAir::Write(const std::vector<Time>& times) const {
  if (file_.empty()) return;
  std::ofstream file(file_, std::ios::binary | std::ios::app);
  for (const Time time : times) file << TimeText(time);
}

}  // namespace quorvex
