#include "audio/transcript/timecodes.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/header_limits.h"
#include "document/model/word_moves.h"

namespace quorvex {
namespace {

constexpr int kSecond = 1000;

/// The stroke by whose time the text was said; -1 if it has the paragraph's time. A paragraph's
/// first word has its own, wherever the paragraph was moved.
int FindStrokeOf(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const StrokeRange strokes = at.GetStrokeRange();
  const bool is_written = !at.IsBeforeParagraphStart() && strokes.count > 0;
  return is_written && strokes.first < paragraph.CountEntries()
             ? strokes.first
             : paragraph.FindTimedStroke(at.index());
}

/// The time at which a word was said. A paragraph's first word has the paragraph's time, and that
/// of a job's first paragraph is when the job began, which can be long before anybody spoke.
ParagraphTime GetTimeOfWord(const CDocHandle& at) {
  const ParagraphTime time = GetTimeOfSound(at);
  const bool has_paragraphs_time = at.GetParagraph().FindTimedStroke(at.GetCharIndex()) < 0;
  if (time.elapsed != 0 || !has_paragraphs_time) return time;
  const ParagraphUnit first = at.GetStrokeUnit(0);
  return ShownElapsed(first.milliseconds) != 0 ? ParagraphTime{first.time, first.milliseconds}
                                               : time;
}

void ShiftStrokes(CParagraph& paragraph, int first, int end, const TimeShift& shift) {
  for (int stroke = first; stroke < end; ++stroke) {
    ParagraphUnit unit = paragraph.GetStrokeUnit(stroke);
    shift.ApplyTo(unit);
    paragraph.SetStrokeUnit(stroke, unit);
  }
}

/// How many strokes the text in front of the position has used. A block ends on the blank behind
/// its last word, which is part of that word's stroke.
int StrokesBefore(const CDocHandle& end) {
  const CParagraph& paragraph = end.GetParagraph();
  if (end.IsAtParagraphEnd()) return paragraph.CountEntries();
  const int text_end = paragraph.text().BackOverCodes(std::max(end.GetCharIndex(), 0));
  return text_end <= 0 ? 0 : paragraph.GetStrokeNumberAt(text_end - 1).end();
}

/// The stroke of the first word behind the position. A blank is part of the stroke before it.
int FirstStrokeBehind(const CDocHandle& start) {
  if (start.IsBeforeParagraphStart()) return 0;
  CDocHandle at(start);
  at.SkipToTextChar();
  while (!at.IsAtParagraphEnd() && IsSpaceOrLockspace(at.GetChar())) at.MoveChars(1);
  return at.IsAtParagraphEnd() ? at.GetParagraph().CountEntries() : at.GetStrokeRange().first;
}

}  // namespace

std::int64_t ToRealMs(const PageLayout& layout, std::int64_t stamp) {
  return stamp * kSecond / (layout.ms_per_second == 0 ? kSecond : layout.ms_per_second);
}

ParagraphTime GetTimeOfSound(const CDocHandle& at) {
  const CParagraph* paragraph = at.paragraph();
  const int stroke = FindStrokeOf(at);
  int behind = stroke < 0 ? 0 : paragraph->FindEntryStart(stroke) + 1;
  while (paragraph) {
    while (behind-- > 0) {
      const ParagraphUnit unit = paragraph->GetUnit(behind);
      if (HasSound(unit.milliseconds)) return {unit.time, CorrectTime(unit.milliseconds)};
    }
    if (HasSound(paragraph->GetTimeStamp().elapsed)) return paragraph->GetTimeStamp();
    paragraph = paragraph->Previous();
    if (paragraph) behind = paragraph->GetUnitCount();
  }
  return {};
}

bool HasSoundAt(const CDocHandle& at) {
  const CParagraph* paragraph = at.paragraph();
  if (paragraph->CountEntries() == 0) return true;
  // Paragraphs don't tell: the first one has the time at which the job began. Typed words go with
  // the stroke before them.
  int behind = paragraph->FindEntryStart(std::max(FindStrokeOf(at), 0)) + 1;
  while (paragraph && behind == 0) {
    paragraph = paragraph->Previous();
    if (paragraph) behind = paragraph->GetUnitCount();
  }
  return paragraph && HasSound(paragraph->GetUnit(behind - 1).milliseconds);
}

std::int64_t GetAudioStamp(const CDocHandle& at) {
  const PageLayout& layout = at.GetDocument().header().layout;
  const ParagraphTime time = GetTimeOfWord(at);
  if (const std::int64_t stamp = ToRealMs(layout, time.elapsed)) return stamp;
  // Typed text has no time of day either.
  if (layout.time_start != 0 && time.time != StrokeTime{}) {
    return SinceRecordingStart(layout.time_start, TimeBytesToMs(time.time));
  }
  const CParagraph& paragraph = at.GetParagraph();
  const std::int32_t own = ShownElapsed(paragraph.GetTimeStamp().elapsed);
  return own != 0 || !paragraph.Previous()
             ? own
             : ShownElapsed(paragraph.Previous()->GetTimeStamp().elapsed);
}

std::int64_t GetAudioPosition(const CDocHandle& at) {
  return GetAudioStamp(at) + at.GetDocument().header().layout.timecode_offset;
}

CDocHandle FollowPlayback(CDocHandle at, std::int64_t position) {
  constexpr int kMostWords = 31;
  for (int i = 0; i < kMostWords && !at.IsAtDocumentEnd() && GetAudioPosition(at) <= position;
       ++i) {
    MoveWord(at, true);
  }
  return at;
}

std::int32_t GetStampOfTime(std::int32_t present_stamp, std::int32_t time_of_day,
                            std::int32_t present) {
  constexpr std::int32_t kLongestWait = 2 * 60 * kSecond;  // beyond it, the clock has been set
  const std::int32_t age = WithinDay(std::int64_t{present} - time_of_day);
  if (time_of_day == 0 || age > kLongestWait) return present_stamp;
  return std::max(present_stamp - age, 1);
}

void SetRecordingStart(CEngDoc& document, std::int32_t time_of_day) {
  document.EditHeaderKeepingLayout().layout.time_start = WithinDay(time_of_day);
}

std::int64_t CountRecordedMs(const CEngDoc& document) {
  const PageLayout& layout = document.header().layout;
  if (layout.time_start == 0) return 0;
  std::int32_t last = 0;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const TextOfStrokes& words : ReadTextOfStrokes(*at)) {
      if (words.strokes.count == 0 || at->GetPlainText(words.from, words.to).empty()) continue;
      const std::int32_t stamp = at->GetStrokeUnit(words.strokes.end() - 1).milliseconds;
      if (stamp < kDayMs) last = std::max(last, stamp);
    }
  }
  return ToRealMs(layout, last);
}

std::int64_t FindNextStamp(const CEngDoc& document) {
  if (document.header().layout.time_start != 0) return CountRecordedMs(document);
  for (const CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    if (at->GetUnitCount() == 0) continue;
    const ParagraphUnit last = at->GetUnit(at->GetUnitCount() - 1);
    const std::int32_t since = WithinDay(std::int64_t{GetTimeOfDayMs()} - TimeBytesToMs(last.time));
    const bool goes_on = last.time != StrokeTime{} && last.milliseconds > 0 && since < kDayMs / 2;
    return goes_on ? std::int64_t{last.milliseconds} + since : 0;
  }
  return 0;
}

std::int32_t SinceRecordingStart(std::int32_t start, std::int32_t time_of_day) {
  const std::int32_t since = WithinDay(std::int64_t{time_of_day} - start);
  constexpr std::int32_t kLongestBefore = kDayMs / 3;
  return since > kDayMs - kLongestBefore ? since - kDayMs : since;
}

std::int32_t WithinDay(std::int64_t ms) {
  return static_cast<std::int32_t>((ms % kDayMs + kDayMs) % kDayMs);
}

ParagraphTime TimeShift::Apply(const ParagraphTime& time) const {
  ParagraphTime shifted = time;
  if (absolute != 0) shifted.time = MsToTimeBytes(WithinDay(TimeBytesToMs(time.time) + absolute));
  if (zero_absolute) shifted.time = {};
  if (!HasSound(time.elapsed)) {
    const bool is_placed = relative != 0 || zero_relative;
    if (!silent_since || !is_placed || time.time == StrokeTime{}) return shifted;
    std::int32_t since =
        SinceRecordingStart(TimeBytesToMs(silent_since->time), TimeBytesToMs(time.time));
    // Where the recording of that job was paused, less of it has passed than time.
    const std::int32_t heard = time.elapsed - silent_since->elapsed;
    const bool is_known = time.elapsed != kNoSound && silent_since->elapsed != kNoSound;
    if (is_known && heard >= 0 && heard < since) since = heard;
    shifted.elapsed = static_cast<std::int32_t>(std::max<std::int64_t>(relative + since, 1));
    return shifted;
  }
  shifted.elapsed = static_cast<std::int32_t>(
      std::clamp<std::int64_t>(time.elapsed + relative, INT32_MIN, INT32_MAX));
  if (zero_relative) shifted.elapsed = 0;
  return shifted;
}

void TimeShift::ApplyTo(ParagraphUnit& stroke) const {
  const ParagraphTime time = Apply({stroke.time, stroke.milliseconds});
  stroke.time = time.time;
  stroke.milliseconds = time.elapsed;
}

std::optional<ParagraphTime> FindSilentStart(const CDocHandle& start, const CDocHandle& end) {
  std::optional<ParagraphTime> first;
  for (const CParagraph* at = start.paragraph(); at; at = at->Next()) {
    const int begin = at == start.paragraph() ? std::max(FirstStrokeBehind(start), 0) : 0;
    const int behind = at == end.paragraph() ? StrokesBefore(end) : at->CountEntries();
    for (int i = begin; i < std::min(behind, at->CountEntries()); ++i) {
      const ParagraphUnit stroke = at->GetStrokeUnit(i);
      if (HasSound(stroke.milliseconds)) return {};
      if (!first && stroke.time != StrokeTime{}) first = {stroke.time, stroke.milliseconds};
    }
    if (at == end.paragraph()) break;
  }
  return first;
}

void ShiftTimes(const CDocHandle& start, const CDocHandle& end, const TimeShift& shift) {
  for (CParagraph* at = &start.GetParagraph(); at != nullptr; at = at->Next()) {
    const bool is_first = at == &start.GetParagraph();
    const bool is_last = at == &end.GetParagraph();
    const int count = at->CountEntries();
    const int first = is_first ? std::clamp(FirstStrokeBehind(start), 0, count) : 0;
    const int behind = is_last ? std::min(StrokesBefore(end), count) : count;
    ShiftStrokes(*at, first, behind, shift);
    // The paragraph's own time stands for its label and for text before its first stroke.
    const bool has_own_time = count == 0 || at->GetTimeStamp() != ParagraphTime{};
    if (has_own_time && first == 0 && (behind > 0 || count == 0)) {
      at->SetTimeStamp(shift.Apply(at->GetTimeStamp()));
    }
    if (is_last) break;
  }
}

}  // namespace quorvex
