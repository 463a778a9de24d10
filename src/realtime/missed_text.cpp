#include "realtime/missed_text.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <limits>
#include <ranges>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/model/air_edit.h"
#include "document/model/stroke_identity.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// An output that is off when the program dies has missed all that follows that day.
constexpr int kLongest = kDayMs / 2;

/// The time of the last stroke, whose clock may differ from ours. Text that was only inserted bears
/// any time.
int FindPresent(const CEngDoc& document) {
  constexpr int kHour = 60 * 60 * 1000;
  const int now = GetTimeOfDayMs();
  const CParagraph* last = &document.GetLastParagraph();
  while (last && last->GetUnitCount() == 0) last = last->Previous();
  if (last == nullptr) return now - 1000;  // the first one comes now
  const int time = TimeBytesToMs(last->GetUnit(last->GetUnitCount() - 1).time);
  const int apart = std::abs(time - now);
  return std::min(apart, kDayMs - apart) < kHour ? time : now;
}

int CountFrom(int from, int time) { return time < from ? time + kDayMs : time; }

/// When something has ended that began behind a stroke. If the last one is older, all strokes since
/// have been deleted.
int FindEnd(int from, const CEngDoc& document) {
  const int end = CountFrom(from, FindPresent(document));
  return end - from > kLongest ? from : end;
}

bool IsTyped(const CDocHandle& at) {
  const int type = at.GetTextType();
  return type == kTypedText || type == kEditedText;
}

/// Letters that somebody has typed into a word belong to its strokes.
void MoveToStroke(CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  for (const bool forward : {false, true}) {
    for (CDocHandle letter(at); IsTyped(letter);) {
      const int here = letter.index();
      const int next = forward ? text.NextText(here) : text.PreviousText(here);
      const auto [left, right] = std::minmax(here, next);
      if (left == -1 || !AreOfOneWord(text.At(left), text.At(right))) break;
      letter.SetCharIndex(next);
      if (!IsTyped(letter)) at = letter;
    }
  }
}

/// The stroke whose word somebody has replaced by this text: nothing but blanks is left of it,
/// right behind that.
std::optional<int> FindReplacedStroke(const CDocHandle& typed) {
  const CParagraph& paragraph = typed.GetParagraph();
  const int next = typed.GetStrokeRange().end();
  if (next >= typed.GetStrokeCount()) return {};
  int stroke = 0;
  for (int i = typed.index(); i < paragraph.GetTextLength() && stroke <= next;
       i = paragraph.text().NextText(i)) {
    stroke = paragraph.GetStrokeNumberAt(i).first;
    if (stroke == next && !IsSpaceOrLockspace(paragraph.GetCharAt(i))) return {};
  }
  return next;
}

/// Whether the strokes on both sides of typed text were missed, or on one if there are no others.
bool IsAmongMissed(const CDocHandle& typed, const std::function<bool(int stroke)>& is_missed) {
  const StrokeRange strokes = typed.GetStrokeRange();
  const auto beside = std::views::iota(std::max(strokes.end() - 1, 0),
                                       std::min(strokes.end() + 1, typed.GetStrokeCount()));
  return !beside.empty() && std::ranges::all_of(beside, is_missed);
}

}  // namespace

bool MissedText::Times::Hold(int time) const { return time != from && CountFrom(from, time) <= to; }

bool MissedText::Range::Holds(const CDocHandle& at) const {
  const bool is_there = from.paragraph() && to.paragraph();
  if (!is_there || &from.GetDocument() != &at.GetDocument()) return false;
  return !at.IsBefore(from) && (is_open || at.IsBefore(to));
}

void MissedText::Begin(const CDocHandle& at) {
  NoteStrokes(at.GetDocument(), Stroke::kKnown);
  const int present = FindPresent(at.GetDocument());
  times_.push_back({present, present + kLongest});
  switchings_.push_back({at.GetDocument().CountSwitching(), std::numeric_limits<int>::max()});
  CDocHandle from(at);
  // Whatever is written at the start of a paragraph comes behind its label.
  if (from.IsAtParagraphTextStart()) from.SetBeforeParagraphStart();
  ranges_.push_back({StayingPosition(from), StayingPosition(from), true});
}

void MissedText::End(const CDocHandle& at) {
  if (ranges_.empty() || !std::exchange(ranges_.back().is_open, false)) return;
  ranges_.back().to = StayingPosition(at);
  NoteStrokes(at.GetDocument(), Stroke::kMissed);
  times_.back().to = FindEnd(times_.back().from, at.GetDocument());
  switchings_.back().on = at.GetDocument().CountSwitching();
}

/// Notes what has become of the strokes since the output was switched last. They may be taken back
/// and written anew, and then their text is for whoever had it.
void MissedText::NoteStrokes(const CEngDoc& document, Stroke what) {
  int left = 10'000;
  for (const CParagraph* at = &document.GetLastParagraph(); at; at = at->Previous()) {
    for (const ParagraphUnit& stroke : std::views::reverse(at->units().all())) {
      if (left-- == 0 || !strokes_.emplace(IdentifyStroke(stroke), what).second) return;
    }
  }
}

bool MissedText::Holds(const CDocHandle& at) const {
  if (switchings_.empty() && strokes_.empty()) return false;
  CDocHandle text(at);
  while (IsClosingPunctuation(text.GetChar()) && !text.IsAtParagraphTextStart()) {
    text.SetCharIndex(text.GetParagraph().text().PreviousText(text.index()));
  }
  if (const std::optional<bool> is_missed = HoldsStrokes(text)) return *is_missed;
  return std::ranges::any_of(ranges_, [&text](const Range& range) { return range.Holds(text); });
}

/// Whether a word was typed while the output was off, and takes no other one's place.
bool MissedText::HoldsTyped(const CDocHandle& at) const {
  const int typed = at.GetParagraph().air().At(at.index()).switchings;
  const auto known = known_since_.find(at.GetParagraphId());
  if (known != known_since_.end() && typed <= known->second) return false;
  return std::ranges::any_of(switchings_, [typed](const Switchings& missed) {
    return typed >= missed.off && typed < missed.on;
  });
}

/// Whether the strokes of some text were missed. None if that is to be seen by its place.
std::optional<bool> MissedText::HoldsStrokes(const CDocHandle& text) const {
  CDocHandle at(text);
  // A blank goes out with the word behind it.
  while (IsSpaceOrLockspace(at.GetChar()) && !at.IsAtParagraphEnd()) {
    at.SetCharIndex(at.GetParagraph().text().NextText(at.index()));
  }
  MoveToStroke(at);
  const bool is_off = !ranges_.empty() && ranges_.back().is_open;
  const auto find = [&](int number) -> std::optional<Stroke> {
    const ParagraphUnit stroke = at.GetStrokeUnit(number);
    const auto known = strokes_.find(IdentifyStroke(stroke));
    if (known != strokes_.end()) return known->second;
    // One that was pressed right before a crash may be translated late.
    const bool is_new = is_off && times_.back().Hold(TimeBytesToMs(stroke.time));
    return is_new ? std::optional(Stroke::kMissed) : std::nullopt;
  };
  if (IsTyped(at)) {
    if (HoldsTyped(at)) return true;
    const std::optional<int> replaced = FindReplacedStroke(at);
    // Nobody knows the places of an earlier session.
    const bool is_missed =
        replaced ? find(*replaced).value_or(Stroke::kKnown) != Stroke::kKnown
                 : IsAmongMissed(at, [&](int n) { return find(n) == Stroke::kMissedEarlier; });
    return is_missed ? std::optional(true) : std::nullopt;
  }
  const StrokeRange strokes = at.GetStrokeRange();
  std::optional<bool> is_missed = strokes.count > 0 ? std::optional(false) : std::nullopt;
  for (int number = strokes.first; number < strokes.end(); ++number) {
    const std::optional<Stroke> stroke = find(number);
    if (stroke && *stroke != Stroke::kKnown) return true;
    if (!stroke) is_missed.reset();
  }
  return is_missed;
}

MissedText::Kept MissedText::GetKept() const {
  return {times_,
          switchings_,
          {known_since_.begin(), known_since_.end()},
          {sent_.begin(), sent_.end()},
          {unclear_.begin(), unclear_.end()}};
}

void MissedText::NoteWordsOf(int paragraph) {
  paragraphs_.insert(paragraph);
  sent_.erase(paragraph);
}

void MissedText::NoteUnclear(int paragraph) {
  NoteWordsOf(paragraph);
  unclear_.insert(paragraph);
}

void MissedText::Forget(CEngDoc& document, CParagraph& paragraph) {
  paragraphs_.erase(paragraph.GetId());
  unclear_.erase(paragraph.GetId());
  starts_.erase(paragraph.GetId());
  sent_.insert(paragraph.GetId());
  known_since_[paragraph.GetId()] = document.GetAirMark().switchings;
  for (const ParagraphUnit& stroke : paragraph.units().all()) {
    strokes_.insert_or_assign(IdentifyStroke(stroke), Stroke::kKnown);
  }
  const CDocHandle start(document, paragraph, -1);
  const CDocHandle end(document, paragraph, paragraph.GetTextLength());
  std::vector<Range> left;
  for (Range& range : ranges_) {
    const bool is_elsewhere = !range.from.paragraph() || !range.to.paragraph() ||
                              end.IsBefore(range.from) ||
                              (!range.is_open && range.to.IsBefore(start));
    if (is_elsewhere) {
      left.push_back(range);
      continue;
    }
    if (range.from.IsBefore(start)) left.push_back({range.from, StayingPosition(start), false});
    if (range.is_open || end.IsBefore(range.to)) {
      left.push_back({StayingPosition(end), range.to, range.is_open});
    }
  }
  ranges_ = std::move(left);
}

void MissedText::Recall(const CEngDoc& document, const Kept& kept) {
  std::vector<Times> times = kept.times;
  for (Times& missed : times) {
    const bool is_open = missed.to == missed.from + kLongest;
    if (is_open) missed.to = FindEnd(missed.from, document);
  }
  sent_.insert(kept.sent.begin(), kept.sent.end());
  for (const int paragraph : kept.unclear) NoteUnclear(paragraph);
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    if (sent_.contains(at->GetId())) continue;
    const auto& strokes = at->units().all();
    for (const ParagraphUnit& stroke : strokes) {
      const int time = TimeBytesToMs(stroke.time);
      const auto holds = [time](const Times& missed) { return missed.Hold(time); };
      if (std::ranges::none_of(times, holds)) continue;
      strokes_.insert_or_assign(IdentifyStroke(stroke), Stroke::kMissedEarlier);
      paragraphs_.insert(at->GetId());
      if (&stroke == &strokes.front()) NoteStart(at->GetId(), true);
    }
  }
  // The last ones have begun just now, if the output is off.
  times_.insert(times_.begin(), times.begin(), times.end());
  std::vector<Switchings> switchings = kept.switchings;
  for (Switchings& missed : switchings) {
    missed.on = std::min<int>(missed.on, document.GetAirMark().switchings);
  }
  switchings_.insert(switchings_.begin(), switchings.begin(), switchings.end());
  known_since_.insert(kept.known_since.begin(), kept.known_since.end());
}

}  // namespace quorvex
