#include "document/job/marks_of_strokes.h"

#include <algorithm>
#include <ranges>

#include "core/text/chars.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/stroke_identity.h"

namespace quorvex {

std::vector<TextOfStrokes> ReadTextOfStrokes(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  std::vector<TextOfStrokes> all{{0, text.size(), {0, paragraph.GetStrokes()}, true}};
  for (int at = text.FindCode(0, kStrokesCode); at != -1;
       at = text.FindCode(at + 1, kStrokesCode)) {
    all.back().to = at;
    all.push_back({at, text.size(), paragraph.GetStrokeNumberAt(at)});
  }
  return all;
}

void LiveText::Write(std::u16string_view added, AirMark mark) {
  marks.ReplaceLive(text, text.size(), 0, added, mark);
  text.Replace(text.size(), 0, added);
}

namespace {

/// The mark of the words that strokes have written and that still stand there. A word that joins
/// the one before goes with that, and so do marks, so they don't tell it.
AirMark ReadMark(const CParagraph& paragraph, const TextOfStrokes& translation) {
  const CodedText& text = paragraph.text();
  MarkedLetters words;
  for (const MarkedLetter& letter : ReadLetters(text, {}, translation.from, translation.to)) {
    const bool is_of_word = IsLetter(letter.character) || IsDigitChar(letter.character);
    const bool is_written = IsStrokeText(paragraph.GetRunAttributesAt(letter.index).type);
    if (!is_of_word || !is_written) continue;
    words.push_back({letter.index, letter.character, paragraph.air().At(letter.index)});
  }
  const bool is_known = !words.empty() && !AreOfOneWord(text.At(text.PreviousText(words[0].index)),
                                                        words[0].character);
  return is_known ? LeastOf(words) : AirMark::kUnknown;
}

/// Which letters of new text were typed. Until the old text goes, codes at its end reach into the
/// new one that don't belong there.
std::vector<bool> ReadTyped(const CParagraph& paragraph, int old, int from, int to) {
  const int code = paragraph.text().FindCode(from, kTypeCode);
  const bool is_typed = IsTypedText(paragraph.GetRunAttributesAt(old).type);
  std::vector<bool> typed(static_cast<std::size_t>(to), is_typed);
  for (int i = code == -1 ? to : code; i < to; ++i) {
    typed[static_cast<std::size_t>(i)] = IsTypedText(paragraph.GetRunAttributesAt(i).type);
  }
  return typed;
}

/// The end of what is written at once from an index on: codes, typed text, or a word with the
/// blanks before it. Only the first word may join what stands there.
int FindPieceEnd(const CodedText& text, const std::vector<bool>& typed, int from, int limit) {
  const auto ends_word = [&text](int at) {
    return IsSpaceOrLockspace(text.At(at)) && !IsSpaceOrLockspace(text.At(at - 1));
  };
  int end = from + 1;
  while (end < limit && text.IsTextAt(end) == text.IsTextAt(from) && typed[end] == typed[from] &&
         !ends_word(end)) {
    ++end;
  }
  return end;
}

/// How many strokes the translations have that begin between two places.
int CountStrokes(const CParagraph& paragraph, int from, int to) {
  int strokes = 0;
  for (int at = paragraph.text().FindCode(from, kStrokesCode); at != -1 && at < to;
       at = paragraph.text().FindCode(at + 1, kStrokesCode)) {
    strokes += paragraph.GetStrokeNumberAt(at).count;
  }
  return strokes;
}

}  // namespace

MarksOfStrokes::MarksOfStrokes(const CEngDoc& document, const CParagraph& first,
                               const CParagraph& last)
    : now_(document.GetAirMark()), changes_(GetChangesOfAirMark(document)), paragraph_(first) {
  int before = 0;
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      const AirMark mark = ReadMark(*at, each);
      if (mark == AirMark::kUnknown || IsSwitchedWithin(*at, each.strokes)) continue;
      for (int i = each.strokes.first; i < each.strokes.end(); ++i) marks_[before + i] = mark;
    }
    before += at->CountEntries();
  }
}

/// A global may have joined strokes over the moment of switching.
bool MarksOfStrokes::IsSwitchedWithin(const CParagraph& paragraph,
                                      const StrokeRange& strokes) const {
  for (int i = strokes.first + 1; i < strokes.end(); ++i) {
    if (changes_.contains(IdentifyStroke(paragraph.GetStrokeUnit(i)))) return true;
  }
  return false;
}

AirMark MarksOfStrokes::FindWritten(int stroke) const {
  const auto known = marks_.find(stroke);
  if (known != marks_.end()) return known->second;
  if (now_ == AirMark::kUnknown || changes_.empty()) return now_;
  // Output may have been switched hours ago.
  int behind = paragraph_.FindEntryStart(stroke) + 1;
  for (const CParagraph* at = &paragraph_; at; at = at->Previous()) {
    const std::vector<ParagraphUnit>& units = at->units().all();
    if (at != &paragraph_) behind = at->GetUnitCount();
    for (int i = std::min(behind, at->GetUnitCount()) - 1; i >= 0; --i) {
      const auto change = changes_.find(IdentifyStroke(units[i]));
      if (change != changes_.end()) return change->second;
    }
  }
  return now_;
}

AirMark MarksOfStrokes::Find(const StrokeRange& strokes) const {
  // Those that have only begun a paragraph say nothing of its words.
  const auto has_words = [this](int stroke) { return marks_.contains(stroke); };
  const auto all = std::views::iota(strokes.first, strokes.end());
  const bool any_has_words = std::ranges::any_of(all, has_words);
  AirMark mark;
  for (const int stroke : all | std::views::reverse) {
    if (any_has_words && !has_words(stroke)) continue;
    const AirMark written = FindWritten(stroke);
    mark = mark == AirMark::kOffAir ? mark.After(written.switchings) : written;
  }
  return mark;
}

void MarksOfStrokes::Set(CParagraph& paragraph, int old, int from, int to,
                         const std::vector<int>& breaks) const {
  const CodedText& text = paragraph.text();
  LiveText live{CodedText(text), {}};
  live.text.Replace(old, text.size() - old, {});
  live.marks.Take(paragraph.air(), 0, old, 0);
  const std::vector<bool> typed = ReadTyped(paragraph, old, from, to);
  std::map<int, AirMark> marks;
  const auto write = [&](int start, int end, AirMark mark) {
    const int there = live.text.size();
    live.Write(std::u16string_view(text.units()).substr(start, end - start), mark);
    const bool is_kept = mark == AirMark::kUnknown || typed[start];
    if (is_kept) live.marks.Take(paragraph.air(), start, end - start, there);
    for (int i = start; i < end && text.IsTextAt(start); ++i) {
      const AirMark its = live.marks.At(there + i - start);
      if (!its.IsSameAs(paragraph.air().At(i))) marks[i] = its;
    }
  };
  const int counted = CountStrokes(paragraph, old, from);  // the old text still has them, too
  StrokeRange strokes;
  for (const TextOfStrokes& each : ReadTextOfStrokes(paragraph)) {
    if (each.from < old || each.begins_paragraph) strokes = each.strokes;
    if (each.from >= from) strokes = {each.strokes.first - counted, each.strokes.count};
    if (each.to <= from || each.from >= to) continue;
    const AirMark mark = Find(strokes);
    const int end = std::min(each.to, to);
    for (int i = std::max(each.from, from); i < end;) {
      if (std::ranges::binary_search(breaks, i)) {
        live = {};
        ++i;
        continue;
      }
      const auto next_break = std::ranges::upper_bound(breaks, i);
      const int limit = next_break == breaks.end() ? end : std::min(end, *next_break);
      const int next = FindPieceEnd(text, typed, i, limit);
      write(i, next, mark);
      i = next;
    }
  }
  if (!marks.empty()) paragraph.KeepAirMarks(marks);
}

}  // namespace quorvex
