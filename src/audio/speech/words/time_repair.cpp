#include "audio/speech/words/time_repair.h"

#include <algorithm>

#include "audio/speech/words/sequence_difference.h"
#include "audio/transcript/timecodes.h"
#include "core/steno/steno_codec.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

constexpr std::size_t kMostStrokes = 500;

struct StrokePlace {
  CParagraph* paragraph;
  int unit;
};

bool IsUntimed(const StrokeTime& time) { return TimeBytesToMs(time) == 0; }

/// The strokes at the end that have no time yet, the oldest first. `timed` gets the stroke before
/// them, if there is one.
std::vector<StrokePlace> FindUntimedEnd(const CDocHandle& end, ParagraphUnit& timed) {
  std::vector<StrokePlace> places;
  bool goes_on = true;
  for (CParagraph* each = end.paragraph(); each && goes_on; each = each->Previous()) {
    for (int number = each->GetUnitCount() - 1; number >= 0 && goes_on; --number) {
      const ParagraphUnit unit = each->GetUnit(number);
      if (!unit.IsCounted()) continue;
      if (IsUntimed(unit.time)) {
        places.push_back({each, number});
      } else {
        timed = unit;
      }
      goes_on = IsUntimed(unit.time) && places.size() < kMostStrokes;
    }
  }
  std::ranges::reverse(places);
  return places;
}

/// A time for each stroke; one that no word explains gets that of the stroke before.
std::vector<std::int32_t> MatchTimes(const std::vector<SpeechWord>& words,
                                     const std::vector<StenoKeys>& strokes) {
  Numbering<KeyBits> numbering;
  std::vector<int> of_words, of_strokes;
  std::vector<std::int32_t> known;
  for (const SpeechWord& word : words) {
    const std::string keys = StenoTextToKeys(word.text, kTextLayout);
    for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
      of_words.push_back(numbering.Of(ToBits(KeysAt(keys, i))));
      known.push_back(word.time);
    }
  }
  for (const StenoKeys& keys : strokes) of_strokes.push_back(numbering.Of(ToBits(keys)));
  std::vector<DiffRun> runs;
  DiffSequences(of_words, of_strokes, runs);

  std::vector<std::int32_t> times;
  std::size_t next = 0;
  std::int32_t carried = words.front().time;
  for (auto run = runs.begin(); run != runs.end();) {
    if (run->op == DiffRun::kEqual) {
      for (int i = 0; i < run->count; ++i) times.push_back(carried = known[next++]);
      ++run;
      continue;
    }
    // Strokes that stand in the place of other words were said when those were.
    std::size_t replaced = next;
    int strays = 0;
    for (; run != runs.end() && run->op != DiffRun::kEqual; ++run) {
      run->op == DiffRun::kRemove ? void(next += run->count) : void(strays += run->count);
    }
    for (; strays > 0; --strays)
      times.push_back(replaced < next ? carried = known[replaced++] : carried);
  }
  return times;
}

void SetTime(const StrokePlace& place, std::int32_t time, const ParagraphUnit& timed,
             std::int32_t recorded) {
  CParagraph& paragraph = *place.paragraph;
  ParagraphUnit unit = paragraph.GetUnit(place.unit);
  unit.time = MsToTimeBytes(time);
  if (recorded != 0) {
    unit.milliseconds = GetStampOfTime(recorded, time);
  } else if (unit.milliseconds == 0 && !IsUntimed(timed.time)) {
    const std::int32_t since = SpeechTimeBetween(TimeBytesToMs(timed.time), time);
    unit.milliseconds = ShownElapsed(timed.milliseconds) + std::max(since, 0);
  }
  paragraph.SetUnit(place.unit, unit);
  if (IsUntimed(paragraph.GetTimeStamp().time))
    paragraph.SetTimeStamp({unit.time, unit.milliseconds});
}

}  // namespace

void RepairStrokeTimes(const std::vector<SpeechWord>& final_words, const CDocHandle& end,
                       CWriter& writer, std::int32_t recorded) {
  if (final_words.empty()) return;
  ParagraphUnit timed;
  const std::vector<StrokePlace> places = FindUntimedEnd(end, timed);
  std::vector<StenoKeys> strokes;
  for (const StrokePlace& at : places) strokes.push_back(at.paragraph->GetUnit(at.unit).keys);
  writer.AdjustQueuedTimes([&](TimedStroke& queued) { strokes.push_back(queued.stroke.keys); });

  const std::vector<std::int32_t> times = MatchTimes(final_words, strokes);
  auto time = times.begin();
  for (const StrokePlace& place : places) SetTime(place, *time++, timed, recorded);
  writer.AdjustQueuedTimes([&](TimedStroke& queued) {
    if (time == times.end()) return;
    if (IsUntimed(queued.time)) queued.time = MsToTimeBytes(*time);
    ++time;
  });
}

}  // namespace quorvex
