#pragma once

#include <cstdint>
#include <filesystem>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace quorvex {

/// The times with which viewers were told their lines. Those that stay connected overnight keep the
/// lines of earlier days, and a correction names only times of day. So each new line gets one that
/// no earlier day has, and corrections leave out what lies between those of today.
///
/// Times have four bytes, as viewers get them: hour, minute, second and frame.
class LinesOnAir {
 public:
  /// Keeps the times in this file, which may hold those of earlier days. Without this call they go
  /// with the program.
  void Open(const std::filesystem::path& file);
  /// To be called when a session begins, and when one that was left running overnight begins a day.
  void BeginDay();

  /// Whether viewers may have lines of earlier days.
  bool HoldsEarlierDays() const { return days_.size() > 1; }
  /// The time that a line of today gets: this one, or the next that is free.
  std::string GetTimeFor(std::string_view time) const;
  /// Notes such a line, and returns its time.
  std::string Add(std::string_view time);

  struct Range {
    std::string from, to;  ///< `to` is the first time behind it
  };
  /// The parts of a range that hold lines of today and none of earlier days. On the first day it's
  /// the range itself.
  std::vector<Range> FindParts(const Range& range) const;

 private:
  using Time = std::uint32_t;  ///< the four bytes as a number

  bool IsOfEarlierDay(Time from, Time to) const;
  Time FindFree(Time time) const;
  void Write(const std::vector<Time>& times) const;

  std::filesystem::path file_;
  std::vector<std::pair<int, std::set<Time>>> days_;  ///< the last one is today
};

}  // namespace quorvex
