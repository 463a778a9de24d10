#include "writers/notes/later_sittings.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <span>
#include <string>

#include "core/time/clock.h"
#include "writers/notes/file_clock.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

/// How the other jobs in a folder begin.
std::vector<std::vector<TimedStroke>> ReadBeginningsOfOthers(const std::filesystem::path& notes) {
  constexpr std::size_t kTelling = 8;  // strokes, of which no other job begins with the same
  std::vector<std::vector<TimedStroke>> all;
  std::error_code error;
  std::filesystem::directory_iterator entry(notes.parent_path(), error);
  for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
    if (entry->path().extension() != notes.extension() || entry->path() == notes) continue;
    std::string content(StrokeFile::kMark.size() + kTelling * sizeof(StrokeRecord), '\0');
    std::ifstream file(entry->path(), std::ios::binary);
    if (!file.read(content.data(), std::ssize(content)) || !StrokeFile::IsNotes(content)) continue;
    std::vector<TimedStroke>& strokes = all.emplace_back();
    for (std::size_t i = 0; i < kTelling; ++i) {
      StrokeRecord record;
      std::memcpy(record.data(), &content[StrokeFile::kMark.size() + i * record.size()],
                  record.size());
      strokes.push_back(FromStrokeRecord(record));
    }
    ApplyRules(strokes);
  }
  return all;
}

}  // namespace

bool FollowsLongPause(const std::vector<TimedStroke>& file, int index) {
  constexpr int kHour = kDayMs / 24;
  if (index == 0) return true;
  const int pause = TimeBytesToMs(file[index].time) - TimeBytesToMs(file[index - 1].time);
  return (pause + kDayMs) % kDayMs >= kHour;
}

LaterSittings::LaterSittings(const std::vector<TimedStroke>& job, const StrokePlaces& places,
                             const std::vector<TimedStroke>& file,
                             const std::filesystem::path& notes)
    : file_(file), has_times_(HasOwnTimes(file)), other_jobs_(ReadBeginningsOfOthers(notes)) {
  ApplyRules(file_);
  for (int i = 0; i < std::ssize(job); ++i) {
    const int place = places.of_job[i];
    const bool tells_time = place >= 0 && !(job[i].stroke.flags & kReadIn);
    if (tells_time) ahead_ = TimeBytesToMs(job[i].time) - TimeBytesToMs(file[place].time);
  }
}

int LaterSittings::FindNext(int index) const {
  const auto begins = [&](int i) {
    return (has_times_ && FollowsLongPause(file_, i)) || BeginsOther(i);
  };
  while (index < std::ssize(file_) && !begins(index)) ++index;
  return index;
}

bool LaterSittings::BeginsOther(int index) const {
  const std::span rest = std::span(file_).subspan(index);
  return std::ranges::any_of(other_jobs_, [&](const std::vector<TimedStroke>& other) {
    const auto keys = [](const TimedStroke& stroke) { return stroke.stroke.keys; };
    return rest.size() >= other.size() && WereWrittenTogether(other.front(), rest.front()) &&
           std::ranges::equal(other, rest.first(other.size()), {}, keys, keys);
  });
}

bool LaterSittings::WereWrittenTogether(const TimedStroke& live, const TimedStroke& stored) const {
  constexpr int kMinute = 60'000;
  const int apart = TimeBytesToMs(live.time) - TimeBytesToMs(stored.time) - ahead_;
  return !has_times_ || (apart + kMinute + 2 * kDayMs) % kDayMs <= 2 * kMinute;
}

}  // namespace quorvex
