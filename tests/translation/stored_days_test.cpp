// Whole days of testimony, of which the computer has missed some: each stroke comes into the job
// once, whatever the machine keeps beside it.

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

#include "core/time/clock.h"
#include "string_ids/notes.h"
#include "support/random_runs.h"
#include "translation/road.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

using Strokes = std::vector<TimedStroke>;

enum class Times { kExact, kEveryOtherSecond, kNone };

/// A reporter's day. The machine's clock may be hours off.
class Day {
 public:
  explicit Day(unsigned seed) : random_(seed) {
    times_ = static_cast<Times>(Pick(3));
    ahead_ = Pick(3) == 0 ? static_cast<int>(Pick(kDayMs)) : static_cast<int>(Pick(2000));
  }

  int Pick(int below) { return static_cast<int>(random_() % below); }

  /// Questions at length, and answers that are often the same.
  void Speak() {
    const int kind = Pick(8);
    if (kind < 4) {
      for (int i = 0, phrase = 1 + Pick(3); i < 3; ++i) Press(200 + 3 * (phrase % 3) + i);
    } else {
      for (int i = 3 + Pick(kind * 5); i > 0; --i) Press(Pick(1 + Pick(200)));
      Press(250 + Pick(2));
    }
    now_ += 200 + Pick(Pick(4000) + 1);
  }

  void Break() {
    now_ += 60'000 + Pick(3'600'000);
    begins_ = true;
  }

  bool hears = true;
  Strokes job;
  Strokes expected;  ///< in the next reading

  void Read() {
    Strokes file = kept_;
    int when = now_ + 1000;
    for (TimedStroke& stroke : file) {
      if (times_ == Times::kNone) stroke.time = MsToTimeBytes((when += 10) % kDayMs);
      stroke.stroke.flags = kReadIn;
      stroke = FromStrokeRecord(ToStrokeRecord(stroke));
    }
    const Strokes added = LeaveOut(AskWhatToLeaveOut(job, file), file);
    std::vector<int> wanted;
    std::vector<int> got;
    for (const TimedStroke& stroke : expected) wanted.push_back(stroke.stroke.keys.bytes[1]);
    for (const TimedStroke& stroke : added) got.push_back(stroke.stroke.keys.bytes[1]);
    // Without exact times, one "Yes, sir" may stand for another.
    if (times_ != Times::kExact) {
      std::ranges::sort(wanted);
      std::ranges::sort(got);
    }
    EXPECT_EQ(got, wanted);
    job.insert(job.end(), added.begin(), added.end());
    if (!added.empty()) job[job.size() - added.size()].stroke.flags |= kBeginsSitting;
    expected.clear();
  }

 private:
  void Press(int key) {
    now_ += 120 + Pick(250);
    TimedStroke stroke{.stroke = {.keys = {{1, static_cast<std::uint8_t>(key)}}},
                       .time = MsToTimeBytes((now_ + ahead_) % kDayMs)};
    if (times_ == Times::kEveryOtherSecond) {
      const int ms = (now_ + ahead_) % kDayMs / 2000 * 2000;
      last_ = ms > last_ || last_ - ms > kDayMs / 2 ? ms : last_ + 100;
      stroke.time = MsToTimeBytes(last_);
    }
    kept_.push_back(stroke);
    if (!hears) {
      misses_ = true;
      return expected.push_back(stroke);
    }
    stroke.time = MsToTimeBytes((now_ + 20) % kDayMs);
    if (std::exchange(misses_, false)) stroke.stroke.flags = kBehindGap;
    if (std::exchange(begins_, false)) stroke.stroke.flags = kBeginsSitting;
    job.push_back(FromStrokeRecord(ToStrokeRecord(stroke)));
  }

  std::mt19937 random_;
  Times times_;
  int now_ = 9 * 3'600'000;
  int ahead_;
  int last_ = -1;
  bool begins_ = false;
  bool misses_ = false;
  Strokes kept_;
};

TEST(StoredDays, ComeIntoTheJobOnce) {
  Road road;
  road.prompts.Answer(str::kStrokesAreInNotes, Answer::kYes);
  road.prompts.Answer(str::kStrokesMayBeInNotes, Answer::kYes);
  road.prompts.Answer(str::kStrokesAreOlder, Answer::kYes);
  for (const unsigned seed : RandomSeeds(200)) {
    SCOPED_TRACE(seed);
    Day day(seed);
    for (int sitting = 1 + day.Pick(4); sitting > 0; --sitting) {
      for (int part = 1 + day.Pick(6); part > 0; --part) {
        day.hears = part % 2 == 1 || day.Pick(3) == 0;
        for (int i = 1 + day.Pick(day.Pick(60) + 1); i > 0; --i) day.Speak();
      }
      if (day.Pick(2) == 0) day.Read();
      day.Break();
    }
    day.Read();
    day.Read();
    if (HasFailure()) break;
  }
}

}  // namespace
}  // namespace quorvex
