#include "document/job/marks_of_strokes.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "document/editing/insert_document.h"
#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/model/stroke_identity.h"
#include "document/model/stroke_order.h"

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

bool StandsWithinWord(const CodedText& text, int index) {
  return AreOfOneWord(text.At(text.PreviousText(index)), text.At(text.SkipCodes(index)));
}

int FindEndOfWord(const CodedText& text, int index) {
  int end = text.SkipCodes(index);
  do {
    end = text.NextText(end);
  } while (StandsWithinWord(text, end));
  return end;
}

void LiveText::Write(std::u16string_view added, AirMark mark) {
  marks.ReplaceLive(text, text.size(), 0, added, mark);
  text.Replace(text.size(), 0, added);
}

namespace {

/// What is left of the words that strokes have written. Marks go with what they end, and the words
/// may stand behind them, in the next paragraph.
MarkedLetters ReadWords(const CParagraph& paragraph, TextOfStrokes text) {
  MarkedLetters words;
  for (const CParagraph* at = &paragraph;;) {
    for (int i = at->text().SkipCodes(text.from); i < text.to; i = at->text().NextText(i)) {
      if (IsWrittenWord(*at, i)) words.push_back({i, at->GetCharAt(i), at->air().At(i)});
    }
    at = words.empty() && text.to == at->GetTextLength() ? at->Next() : nullptr;
    if (!at || at->GetStrokes() > 0) return words;
    text = ReadTextOfStrokes(*at).front();
  }
}

std::vector<std::string> IdentifyStrokes(const CParagraph& paragraph, const StrokeRange& strokes) {
  std::vector<std::string> all;
  for (int i = strokes.first; i < strokes.end(); ++i) {
    all.push_back(IdentifyStroke(paragraph.GetStrokeUnit(i)));
  }
  return all;
}

/// Whether strokes have gone on with the word before them. That shares its mark with them.
bool GoOnWithWord(const CodedText& text, const TextOfStrokes& translation) {
  const int first = text.SkipCodes(translation.from);
  return first < translation.to && AreOfOneWord(text.At(text.PreviousText(first)), text.At(first));
}

/// Whether these strokes have written a word of their own that only sticks to another, since
/// somebody has taken away the blank. Of a live word, nobody gets the end without the beginning.
bool StickToWord(const CParagraph& paragraph, const TextOfStrokes& translation) {
  if (!GoOnWithWord(paragraph.text(), translation)) return false;
  const int first = paragraph.text().SkipCodes(translation.from);
  const AirMark before = paragraph.air().At(paragraph.text().PreviousText(first));
  const AirMark its = paragraph.air().At(first);
  return its.switchings != before.switchings || (before == AirMark::kOffAir && its > before);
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

std::vector<ParagraphUnit> ReadStrokes(const CEngDoc& document) {
  std::vector<ParagraphUnit> strokes;
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    strokes.insert(strokes.end(), at->units().all().begin(), at->units().all().end());
  }
  return strokes;
}

/// The mark of what a part begins with that was separated from a sidebar. It may have been typed
/// before the first stroke. Nothing is known of a script that was written without output.
AirMark FindFirstMark(const CEngDoc& document, const StrokeMarks& changes) {
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && at->CountEntries() == 0) at = at->Next();
  if (!at) return AirMark::kOffAir;
  return changes.empty() ? AirMark::kUnknown : FindWrittenMark(*at, 0, changes);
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

StrokeMarks ReadStrokeMarks(const CParagraph& first, const CParagraph& last,
                            const StrokeMarks& changes) {
  StrokeMarks marks;
  auto switched = changes.end();  // within the last word
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      const MarkedLetters words = ReadWords(*at, each);
      AirMark mark = words.empty() ? AirMark::kUnknown : LeastOf(words);
      const std::vector<std::string> strokes = IdentifyStrokes(*at, each.strokes);
      const bool goes_on = GoOnWithWord(at->text(), each);
      if (!goes_on) switched = changes.end();
      for (std::size_t i = goes_on ? 0 : 1; i < strokes.size(); ++i) {
        const auto change = changes.find(strokes[i]);
        if (change == changes.end()) continue;
        switched = change;
        if (i > 0) mark = AirMark::kUnknown;
      }
      // Behind a word off air, the rest of it is hidden whenever that was written.
      if (switched != changes.end()) {
        mark = mark < AirMark::kOnAir ? AirMark::kUnknown : mark.After(switched->second.switchings);
      }
      // Some may be alike, as on another day at the same time. Nobody gets what was off air then.
      for (const std::string& stroke : strokes) {
        AirMark& known = marks.try_emplace(stroke, mark).first->second;
        known = std::min(known, mark);
      }
    }
  }
  return marks;
}

AirMark FindWrittenMark(const CParagraph& paragraph, int stroke, const StrokeMarks& changes) {
  // Output may have been switched hours ago.
  int behind = paragraph.FindEntryStart(stroke) + 1;
  for (const CParagraph* at = &paragraph; at; at = at->Previous()) {
    const std::vector<ParagraphUnit>& units = at->units().all();
    if (at != &paragraph) behind = at->GetUnitCount();
    for (int i = std::min(behind, at->GetUnitCount()) - 1; i >= 0; --i) {
      const auto change = changes.find(IdentifyStroke(units[i]));
      if (change != changes.end()) return change->second;
    }
  }
  return AirMark::kOffAir;
}

StrokeMarks ReadWrittenMarks(const CEngDoc& document, const CParagraph& first,
                             const CParagraph& last) {
  const StrokeMarks changes = GetAllChangesOfAirMark(document);
  StrokeMarks marks;
  if (changes.empty()) return marks;
  std::optional<AirMark> written;
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    for (int i = 0; i < at->CountEntries(); ++i) {
      const std::string stroke = IdentifyStroke(at->GetStrokeUnit(i));
      const auto change = changes.find(stroke);
      if (change != changes.end()) written = change->second;
      if (!written) written = FindWrittenMark(*at, i, changes);
      AirMark& mark = marks.try_emplace(stroke, *written).first->second;
      if (*written == AirMark::kOffAir) mark = *written;  // some may be alike
    }
  }
  return marks;
}

std::u16string TellWrittenMarks(const std::vector<ParagraphUnit>& strokes, const StrokeMarks& marks,
                                const StrokeMarks& changes) {
  if (marks.empty()) return {};
  std::vector<std::pair<std::string, AirMark>> untold;
  AirMark told = AirMark::kOffAir;
  for (const ParagraphUnit& stroke : strokes) {
    if (!stroke.IsCounted() || stroke.time == StrokeTime()) continue;
    const std::string identity = IdentifyStroke(stroke);
    const auto change = changes.find(identity);
    if (change != changes.end()) told = change->second;
    const auto known = marks.find(identity);
    const AirMark mark = known == marks.end() ? AirMark::kUnknown : known->second;
    const bool is_first = changes.empty() && untold.empty();
    if (!mark.IsSameAs(told) || is_first) untold.emplace_back(identity, told = mark);
  }
  return DescribeEarlierChanges(untold);
}

void KeepWrittenMarks(CEngDoc& document, const StrokeMarks& marks) {
  const std::u16string told =
      TellWrittenMarks(ReadStrokes(document), marks, GetAllChangesOfAirMark(document));
  if (told.empty()) return;
  document.SetInfoString(DocInfoKey::kWrittenOnAir,
                         told + document.GetInfoString(DocInfoKey::kWrittenOnAir));
}

StrokeMarks JoinWrittenMarks(const CEngDoc& target, const CEngDoc& source, bool is_off_air) {
  StrokeMarks marks =
      ReadWrittenMarks(source, source.GetFirstParagraph(), source.GetLastParagraph());
  StrokeMarks own = ReadWrittenMarks(target, target.GetFirstParagraph(), target.GetLastParagraph());
  if (marks.empty() && is_off_air && !own.empty()) {
    for (const ParagraphUnit& stroke : ReadStrokes(source)) {
      marks[IdentifyStroke(stroke)] = AirMark::kOffAir;
    }
  }
  marks.merge(std::move(own));
  const auto is_off = [](const auto& each) { return each.second == AirMark::kOffAir; };
  return std::ranges::any_of(marks, is_off) ? marks : StrokeMarks();
}

TextOffAir FindTextOffAir(const CDocHandle& from, const CDocHandle& to) {
  CEngDoc& document = from.GetDocument();
  // Air marks hold for one day. Afterwards the strokes tell it.
  const bool is_of_today = WasOnAirToday(document);
  const StrokeMarks changes = is_of_today ? StrokeMarks() : GetAllChangesOfAirMark(document);
  TextOffAir found;
  std::optional<AirMark> written;
  if (!is_of_today && !document.GetUserData(kOffAirData).empty()) {
    written = FindFirstMark(document, changes);
  }
  const CParagraph* at = changes.empty() ? from.paragraph() : &document.GetFirstParagraph();
  for (bool is_between = false; at; at = at == to.paragraph() ? nullptr : at->Next()) {
    is_between |= at == from.paragraph();
    const int start = at == from.paragraph() ? from.GetCharIndex() : 0;
    const int end = at == to.paragraph() ? to.GetCharIndex() : at->GetTextLength();
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      for (const std::string& stroke : IdentifyStrokes(*at, each.strokes)) {
        const auto change = changes.find(stroke);
        if (change != changes.end()) written = change->second;
        if (!written && !changes.empty()) written = AirMark::kOffAir;
      }
      for (int i = std::max(each.from, start); is_between && i < std::min(each.to, end); ++i) {
        if (!at->text().IsTextAt(i)) continue;
        const bool is_off_air = written == AirMark::kOffAir || at->air().At(i) == AirMark::kOffAir;
        if (is_off_air) found.paragraphs.insert(at->GetId());
        found.is_all &= is_off_air;
      }
    }
  }
  return found;
}

bool HoldsTextOffAir(const CDocHandle& from, const CDocHandle& to) {
  return !FindTextOffAir(from, to).paragraphs.empty();
}

MarksOfStrokes::MarksOfStrokes(const CEngDoc& document, const CParagraph& first,
                               const CParagraph& last)
    : now_(document.GetAirMark()),
      changes_(GetChangesOfAirMark(document)),
      marks_(ReadStrokeMarks(first, last, changes_)) {
  for (const CParagraph* at = &first; at; at = at == &last ? nullptr : at->Next()) {
    for (const TextOfStrokes& each : ReadTextOfStrokes(*at)) {
      if (!StickToWord(*at, each)) continue;
      sticking_.insert(IdentifyStroke(at->GetStrokeUnit(each.strokes.first)));
    }
  }
}

AirMark MarksOfStrokes::Find(const CParagraph& paragraph, const StrokeRange& strokes) const {
  AirMark mark;
  for (const int stroke : std::views::iota(strokes.first, strokes.end()) | std::views::reverse) {
    const auto known = marks_.find(IdentifyStroke(paragraph.GetStrokeUnit(stroke)));
    const bool is_known = known != marks_.end() && known->second != AirMark::kUnknown;
    const AirMark its = is_known                    ? known->second
                        : now_ == AirMark::kUnknown ? now_
                                                    : FindWrittenMark(paragraph, stroke, changes_);
    mark = mark == AirMark::kOffAir ? mark.After(its.switchings) : its;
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
    for (int i = start; i < end; ++i) {
      const AirMark its = live.marks.At(there + i - start);
      if (text.IsTextAt(i) && !its.IsSameAs(paragraph.air().At(i))) marks[i] = its;
    }
  };
  const int counted = CountStrokes(paragraph, old, from);  // the old text still has them, too
  const auto begins_paragraph = [&](int i) { return std::ranges::binary_search(breaks, i); };
  StrokeRange strokes;
  for (TextOfStrokes each : ReadTextOfStrokes(paragraph)) {
    const bool is_kept = each.from < old || each.begins_paragraph;
    each.begins_paragraph |= begins_paragraph(each.from - 1);
    if (each.from >= from) each.strokes.first -= counted;
    if (is_kept || each.from >= from) strokes = each.GetWriters();
    if (each.to <= from || each.from >= to) continue;
    const AirMark mark = Find(paragraph, strokes);
    const bool begins_word =
        each.from >= from &&
        sticking_.contains(IdentifyStroke(paragraph.GetStrokeUnit(strokes.first)));
    if (begins_word) live.Write(u" ", mark);  // which somebody has taken away since
    const int end = std::min(each.to, to);
    for (int i = std::max(each.from, from); i < end;) {
      int next = i + 1;
      if (begins_paragraph(i)) {
        live = {};
      } else {
        while (next < end && typed[next] == typed[i] && !begins_paragraph(next)) ++next;
        write(i, next, mark);
      }
      i = next;
    }
  }
  if (!marks.empty()) paragraph.KeepAirMarks(marks);
}

}  // namespace quorvex
