#include "realtime/paragraph_refresh.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/text/chars.h"
#include "core/text/nearest_letters.h"
#include "core/time/clock.h"
#include "document/editing/pending_changes.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/pages/pagination.h"
#include "realtime/air_lines.h"
#include "realtime/outputs.h"

namespace quorvex {

namespace {

/// The time as viewers want it: with frames in the place of hundredths.
std::string TimeBytes(StrokeTime time) {
  time.hundredths = HundredthsToFrames(time.hundredths);
  return TimecodeText(time);
}

/// The first paragraph's line bears the time of its first stroke, which may have been taken back.
StrokeTime StartTime(const CParagraph& paragraph) {
  const StrokeTime begin = paragraph.GetTimeStamp().time;
  if (paragraph.Previous() || paragraph.GetUnitCount() == 0) return begin;
  const StrokeTime stroke = paragraph.GetUnit(0).time;
  const int milliseconds = TimeBytesToMs(stroke);
  return milliseconds > 0 && milliseconds < TimeBytesToMs(begin) ? stroke : begin;
}

bool IsGoingOut(const CDocHandle& at, const CDocHandle* sent_to) {
  return sent_to && sent_to->paragraph() == at.paragraph();
}

/// The time with which viewers know the line of a paragraph that holds an index.
StrokeTime LineTime(CEngDoc& document, CParagraph& paragraph, int index) {
  CDocHandle at(document, paragraph, index);
  at.SetCharIndex(at.GetLineStart());
  const bool has_own_time = paragraph.Previous() || paragraph.GetTextLength() == 0;
  if (has_own_time && at.IsAtParagraphTextStart()) return StartTime(paragraph);
  at.SkipToTextChar();
  return at.GetTime().time;
}

/// One stroke may write several paragraphs, or the last line of one and the beginning of the next,
/// and what was typed has the time of what stands before. Viewers know lines by their time, so
/// these can only go together.
std::vector<CParagraph*> FindParagraphsOfOneTime(CEngDoc& document, CParagraph& paragraph) {
  const auto is_one = [&](CParagraph* above, const CParagraph* below) {
    if (!above || !below) return false;
    const std::string time = TimeBytes(StartTime(*below));
    return TimeBytes(StartTime(*above)) == time ||
           TimeBytes(LineTime(document, *above, above->GetTextLength())) == time;
  };
  CParagraph* first = &paragraph;
  while (is_one(first->Previous(), first)) first = first->Previous();
  std::vector<CParagraph*> all{first};
  while (is_one(all.back(), all.back()->Next())) all.push_back(all.back()->Next());
  return all;
}

/// The first paragraph whose lines count beside those of this one. Today's text is corrected though
/// viewers may still have some of another day with the same times.
CParagraph* FindFirstBeside(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_today = earlier_days && earlier_days->IsBefore(paragraph);
  return is_of_today ? earlier_days->Next() : &document.GetFirstParagraph();
}

/// Whether viewers have lines of other paragraphs with times in the range. That is so where the
/// clock was set back: by its time nobody can tell one line from the other.
bool HoldsOtherLines(const CEngDoc& document, const CParagraph& first, const CParagraph& last,
                     StrokeTime from, StrokeTime to) {
  const int begin = TimeBytesToMs(from);
  const int end = TimeBytesToMs(to);
  for (const CParagraph* at = FindFirstBeside(document, first); at; at = at->Next()) {
    if (at == &first) at = last.Next();
    if (!at) break;
    const int its_begin = TimeBytesToMs(StartTime(*at));
    if (!at->air().IsKnown() || its_begin == 0) continue;
    int its_end = at->Next() ? TimeBytesToMs(StartTime(*at->Next())) : its_begin;
    if (its_end < its_begin && at->GetUnitCount() > 0) {
      its_end = TimeBytesToMs(at->GetUnit(at->GetUnitCount() - 1).time);
    }
    if (its_begin < end && std::max(its_begin, its_end - 1) >= begin) return true;
  }
  return false;
}

/// The times of a paragraph's lines, in milliseconds.
struct TimeSpan {
  int begin;
  int end;

  bool Meets(const TimeSpan& other) const { return begin < other.end && other.begin < end; }
  void Add(const TimeSpan& other) {
    *this = {std::min(begin, other.begin), std::max(end, other.end)};
  }
};

constexpr int kFrame = 40;

TimeSpan GetTimeSpan(const CParagraph& paragraph) {
  const int begin = TimeBytesToMs(StartTime(paragraph));
  TimeSpan span{begin, begin + kFrame};
  for (const ParagraphUnit& unit : paragraph.units().all()) {
    if (const int time = TimeBytesToMs(unit.time); time > 0) span.Add({time, time + kFrame});
  }
  return span;
}

/// The first paragraph that viewers have also takes the place of those above it that they had
/// today.
StrokeTime FindTimeOfGone(const CParagraph& paragraph, const CParagraph* earlier_days) {
  const StrokeTime begin = StartTime(paragraph);
  if (earlier_days && !earlier_days->IsBefore(paragraph)) return begin;
  StrokeTime earliest = begin;
  for (const CParagraph* at = paragraph.Previous(); at; at = at->Previous()) {
    if (at->air().IsKnown()) return begin;
    if (at == earlier_days) break;
    const StrokeTime time = StartTime(*at);
    if (time != StrokeTime{}) earliest = std::min(earliest, time);
  }
  if (!earlier_days) return earliest;
  // Today's first paragraphs may have been removed. They were begun later than all text of before,
  // unless that ended at a later time of day.
  int end = 0;
  for (const CParagraph* at = earlier_days; at; at = at->Previous()) {
    end = std::max(end, GetTimeSpan(*at).end);
  }
  return std::min(earliest, MsToTimeBytes(end));
}

/// A paragraph may have been begun anew, at a later time. Viewers then still have the line that it
/// had before, with the time of an earlier stroke.
StrokeTime FindFormerBeginning(const CEngDoc& document, const CParagraph& paragraph,
                               StrokeTime begin) {
  const TimeSpan before{GetTimeSpan(paragraph).begin, TimeBytesToMs(begin)};
  if (before.begin >= before.end) return begin;
  for (const CParagraph* at = FindFirstBeside(document, paragraph); at; at = at->Next()) {
    const bool is_other = at != &paragraph && at->air().IsKnown();
    if (is_other && GetTimeSpan(*at).Meets(before)) return begin;
  }
  return MsToTimeBytes(before.begin);
}

/// From when the first paragraph was begun to the next one behind the last that viewers have.
std::string TimeRange(const CEngDoc& document, const CParagraph& first, const CParagraph& last) {
  const std::string never(4, '\0');
  const StrokeTime no_end = MsToTimeBytes(std::numeric_limits<int>::max());
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_of_earlier_day = earlier_days && !earlier_days->IsBefore(last);
  CParagraph* next = last.Next();
  while (next && !next->air().IsKnown() && !is_of_earlier_day) next = next->Next();
  const StrokeTime begin = FindTimeOfGone(first, earlier_days);
  StrokeTime end = next ? StartTime(*next) : no_end;
  if (&last == earlier_days) end = MsToTimeBytes(GetTimeSpan(last).end);
  if (TimeBytes(begin) == never || TimeBytes(end) == never) return {};
  const int back = TimeBytesToMs(begin) - TimeBytesToMs(end);
  if (back > kDayMs / 2) end = no_end;  // the next one was begun after midnight
  // Viewers rather keep a line as it was than lose others, or get it twice.
  const bool is_set_back = back > 0 && back <= kDayMs / 2;
  if (is_set_back || HoldsOtherLines(document, first, last, begin, end)) return {};
  return TimeBytes(FindFormerBeginning(document, first, begin)) + TimeBytes(end);
}

/// All that lies between two stretches with the same times, and both of these. What is redacted
/// there can only leave viewers together with all of it, or they would lose lines or their order;
/// the same holds for what the reporter sends them by hand.
std::vector<CParagraph*> FindParagraphsOfSameMinutes(CEngDoc& document, CParagraph& paragraph,
                                                     TimeSpan& span) {
  CParagraph* first = &paragraph;
  CParagraph* last = &paragraph;
  span = GetTimeSpan(paragraph);
  for (bool grows = true; std::exchange(grows, false);) {
    for (CParagraph* at = FindFirstBeside(document, paragraph); at; at = at->Next()) {
      const bool is_outside = at->IsBefore(*first) || last->IsBefore(*at);
      if (!is_outside || !at->air().IsKnown() || !GetTimeSpan(*at).Meets(span)) continue;
      CParagraph*& end = at->IsBefore(*first) ? first : last;
      while (end != at) {
        end = at->IsBefore(*end) ? end->Previous() : end->Next();
        if (end->air().IsKnown()) span.Add(GetTimeSpan(*end));
      }
      grows = true;
    }
  }
  std::vector<CParagraph*> all{first};
  while (all.back() != last) all.push_back(all.back()->Next());
  return all;
}

/// The ranges of single lines, for paragraphs of another day that have the same minutes as others:
/// each line begins with one of their strokes. The first one comes last, since what replaces them
/// all stands there. None if that line can't be told from another one.
std::vector<std::string> FindOwnLines(CEngDoc& document,
                                      const std::vector<CParagraph*>& paragraphs) {
  const auto get_range = [](StrokeTime time) {
    return TimeBytes(time) + TimeBytes(MsToTimeBytes(TimeBytesToMs(time) + kFrame));
  };
  std::set<std::string> own;
  for (const CParagraph* const each : paragraphs) {
    for (const ParagraphUnit& unit : each->units().all()) {
      if (unit.time != StrokeTime{}) own.insert(get_range(unit.time));
    }
  }
  const std::string first = get_range(StartTime(*paragraphs.front()));
  own.insert(first);
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (!at->air().IsKnown() || std::ranges::find(paragraphs, at) != paragraphs.end()) continue;
    for (const auto& line : document.pagination().GetLines(*at)) {
      own.erase(get_range(LineTime(document, *at, line.start)));
    }
  }
  if (own.erase(first) == 0) return {};
  std::vector<std::string> ranges(own.begin(), own.end());
  ranges.push_back(first);
  return ranges;
}

/// Whether all that viewers are to have of a paragraph still waits to go out as live text. Lines of
/// an earlier session they have, wherever the live text has got to.
bool IsHeldBack(const CDocHandle& start, const CDocHandle* sent_to) {
  const CParagraph& paragraph = start.GetParagraph();
  return sent_to && sent_to->IsBefore(start) &&
         (paragraph.air().has_begun() || !paragraph.air().IsKnown()) && !HasEarlierText(paragraph);
}

/// The index of the last character of a paragraph that has gone out; -1 if none has.
int FindLastSent(const CDocHandle& paragraph, const CDocHandle* sent_to) {
  if (IsGoingOut(paragraph, sent_to)) return sent_to->GetCharIndex();
  return sent_to && sent_to->IsBefore(paragraph) ? -1 : paragraph.GetParagraphLength();
}

void SendLines(COutReal& output, const CDocHandle& paragraph, int last) {
  CDocHandle at(paragraph);
  const AirMarks& air = at.GetParagraph().air();
  const auto waits = [&](const AirCharacter& shown) {
    return shown.index > last && !HasEarlierText(at.GetParagraph(), shown.index, shown.index + 1);
  };
  MissedText& missed = output.live_switch().missed();
  const auto is_missed = [&](int index) {
    const bool is_held = missed.Holds({at.GetDocument(), at.GetParagraph(), index});
    // The paragraph may have been split off since.
    if (is_held && IsWordChar(at.GetCharAt(index))) missed.NoteWordsOf(at.GetParagraphId());
    return is_held;
  };
  for (AirLine& line :
       ReadAirLines(at.GetDocument(), at.GetParagraph(), AirScope::kAllOnAir, 0, is_missed)) {
    const bool is_label = line.text.empty() && !air.has_begun();
    std::erase_if(line.text, waits);
    // Live text may still go on behind a label whose words were all missed.
    const bool lacks_words = at.GetParagraph().Next() && missed.HoldsWordsOf(at.GetParagraphId());
    if (line.text.empty() && (lacks_words || missed.HoldsStart(at.GetParagraphId()))) return;
    if (line.start > last && line.text.empty() && !is_label) break;
    at.SetCharIndex(line.start);
    at.SkipToTextChar();
    output.Output(OutputEvent::kEndOfLine, {}, &at);
    output.SendLetters(line.margin);
    std::u16string word;
    std::optional<CDocHandle> place;
    for (const AirCharacter& shown : line.text) {
      const char16_t character = shown.character == kLockSpace ? u' ' : shown.character;
      if (character == u' ') output.SendWord(ToNearestLetters(std::exchange(word, {})), place);
      if (word.empty()) place.emplace(at.GetDocument(), at.GetParagraph(), shown.index);
      word += character;
    }
    output.SendWord(ToNearestLetters(word), place);
  }
}

/// Whether something that was sent hasn't left yet, also because a viewer can't be reached.
bool IsViewerWaiting(const RealtimeOutputs& outputs) {
  const auto now = Clock::Get().Steady();
  for (int i = 0; i < outputs.size(); ++i) {
    if (outputs[i].TakesRefreshes() && outputs[i].GetStatus(now).waiting > 0) return true;
  }
  return false;
}

/// A viewer that is switched off gets corrections of what it has, too, but nothing that is sent by
/// hand.
bool GetsRefreshes(const COutReal& output, bool is_by_hand) {
  return output.TakesRefreshes() && output.IsOpen() && (output.enabled() || !is_by_hand);
}

/// From now on those viewers that get it have all of the paragraph, and others may lack it.
void PutOnAir(RealtimeOutputs& outputs, CEngDoc& document, CParagraph& paragraph) {
  const bool is_new = paragraph.PutOnAir([](int) { return true; });
  ++document.Get<SentByHand>().times;
  for (int i = 0; i < outputs.size(); ++i) {
    MissedText& missed = outputs[i].live_switch().missed();
    if (GetsRefreshes(outputs[i], true)) {
      missed.Forget(document, paragraph);
    } else if (is_new) {
      missed.NoteUnclear(paragraph.GetId());
    }
  }
}

/// What was removed at the beginning of today's text goes with the first paragraph that is left
/// there, since the range of one of an earlier day doesn't reach that far. Lines of such a day with
/// the same times would go, too.
void CorrectBeginningOfDay(CEngDoc& document, const CParagraph& corrected) {
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  if (!earlier_days || earlier_days->IsBefore(corrected)) return;
  const CParagraph* next = corrected.Next();
  while (next && !next->air().IsKnown()) next = next->Next();
  if (!next || !earlier_days->IsBefore(*next)) return;
  TimeSpan span = GetTimeSpan(*next);
  if (next->Next()) span.Add(GetTimeSpan(*next->Next()));
  const CParagraph* at = earlier_days;
  while (at && !GetTimeSpan(*at).Meets(span)) at = at->Previous();
  if (!at) document.AddCorrection(*next);
}

/// `is_by_hand`: the reporter wants viewers to have all of the paragraph.
bool SendRefresh(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to,
                 bool is_by_hand = false) {
  CEngDoc& document = at.GetDocument();
  CParagraph& paragraph = at.GetParagraph();
  if (!IsGoingOut(at, sent_to)) document.ForgetCorrection(paragraph);
  // A paragraph that is still held back needs no refresh: it goes out as it is by then.
  if (IsHeldBack(at, sent_to)) return false;
  if (!CountsOnPage(document, paragraph)) return false;
  const bool has_time = TimeBytesToMs(StartTime(paragraph)) > 0;
  if (is_by_hand && has_time) PutOnAir(outputs, document, paragraph);
  const bool is_secret =
      HidesRedacted(document) && !HiddenText(paragraph, 0, paragraph.GetTextLength()).IsEmpty();
  const CParagraph* const earlier_days = FindLastOfEarlierDays(document);
  const bool is_earlier = earlier_days && !earlier_days->IsBefore(paragraph);
  // Nobody knows what viewers still have of another day. What is redacted there takes the paragraph
  // along, of which the reporter can send them the rest.
  std::set<int>& urgent = document.Get<UrgentCorrections>().paragraphs;
  const bool has_to_leave = is_earlier && is_secret && urgent.contains(paragraph.GetId());
  if (!paragraph.air().IsKnown() && !has_to_leave) return false;
  if (!is_by_hand) CorrectBeginningOfDay(document, paragraph);
  std::vector<CParagraph*> paragraphs = FindParagraphsOfOneTime(document, paragraph);
  std::string times = TimeRange(document, *paragraphs.front(), *paragraphs.back());
  std::vector<std::string> own_lines;
  if (times.empty() && has_time && is_earlier) own_lines = FindOwnLines(document, paragraphs);
  if (!own_lines.empty()) {
    times = own_lines.back();
    own_lines.pop_back();
  }
  const bool takes_others_along =
      times.empty() && has_time && !is_earlier && (is_by_hand || is_secret);
  if (takes_others_along) {
    TimeSpan span{};
    paragraphs = FindParagraphsOfSameMinutes(document, paragraph, span);
    if (!paragraphs.back()->Next()) span.end = std::numeric_limits<int>::max();
    times = TimeBytes(MsToTimeBytes(span.begin)) + TimeBytes(MsToTimeBytes(span.end));
  }
  if (times.empty()) return false;
  // What is redacted has to go, even if a viewer can't get the rest again. Live text goes on in the
  // last line, which stays.
  const CParagraph& last = sent_to ? sent_to->GetParagraph() : document.GetLastParagraph();
  const bool has_to_go = is_secret && paragraphs.back()->IsBefore(last);

  for (int i = 0; i < outputs.size(); ++i) {
    COutReal& output = outputs[i];
    if (!GetsRefreshes(output, is_by_hand)) continue;
    const auto is_unclear = [&](const CParagraph* each) {
      return output.live_switch().missed().IsUnclear(each->GetId());
    };
    const bool cant_be_sent = is_by_hand || takes_others_along
                                  ? is_unclear(&paragraph)
                                  : std::ranges::any_of(paragraphs, is_unclear);
    if (cant_be_sent && !has_to_go) continue;
    for (const std::string& line : own_lines) {
      output.Output(OutputEvent::kBeginRefresh, line, &at);
      output.Output(OutputEvent::kEndRefresh, {}, &at);
    }
    output.Output(OutputEvent::kBeginRefresh, times, &at);
    for (CParagraph* const each : paragraphs) {
      const CDocHandle start(document, *each);
      if (!CountsOnPage(document, *each) || IsHeldBack(start, sent_to)) continue;
      if (is_unclear(each)) continue;
      const int last = FindLastSent(start, sent_to);
      SendLines(output, start, last);
      output.live_switch().OnResent(start, last);
    }
    output.Output(OutputEvent::kEndRefresh, {}, &at);
  }
  if (IsViewerWaiting(outputs)) {
    std::set<int>& under_way = document.Get<CorrectionsUnderWay>().paragraphs;
    for (const CParagraph* const each : paragraphs) under_way.insert(each->GetId());
  }
  urgent.erase(paragraph.GetId());
  return true;
}

}  // namespace

bool ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to) {
  return at.GetDocument().IsCorrected(at.GetParagraph()) && !IsGoingOut(at, sent_to) &&
         SendRefresh(outputs, at, sent_to);
}

bool ResendLine(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to) {
  const bool has_begun = !IsGoingOut(at, sent_to) || sent_to->GetCharIndex() >= 0;
  return has_begun && SendRefresh(outputs, at, sent_to);
}

bool RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                         const CDocHandle* sent_to) {
  bool has_viewer = false;
  for (int i = 0; i < outputs.size(); ++i) has_viewer |= GetsRefreshes(outputs[i], true);
  return has_viewer && SendRefresh(outputs, at, sent_to, true);
}

void MarkLastParagraphsDue(const CDocHandle& at, int characters) {
  CEngDoc& document = at.GetDocument();
  // What comes next would join a line that the viewer may not have at all.
  document.Get<UrgentCorrections>().paragraphs.insert(at.GetParagraphId());
  for (const CParagraph* each = at.paragraph(); each && characters > 0; each = each->Previous()) {
    if (each->air().IsKnown()) document.AddCorrection(*each);
    characters -= each->GetTextLength();
  }
}

void ForgetDeliveredCorrections(const RealtimeOutputs& outputs, CEngDoc& document) {
  std::set<int>& under_way = document.Get<CorrectionsUnderWay>().paragraphs;
  if (under_way.empty() || IsViewerWaiting(outputs)) return;
  for (const int id : std::exchange(under_way, {})) {
    if (document.GetParagraphById(id)) document.MarkParagraphChanged(id);
  }
}

bool IsViewerBusy(const RealtimeOutputs& outputs) {
  const auto now = Clock::Get().Steady();
  for (int i = 0; i < outputs.size(); ++i) {
    if (!outputs[i].TakesRefreshes()) continue;
    const OutputStatus status = outputs[i].GetStatus(now);
    const bool is_well = status.state == OutputStatus::State::kConnected && status.trouble.empty();
    if (is_well && status.waiting > 0) return true;
  }
  return false;
}

}  // namespace quorvex
