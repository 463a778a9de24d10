#include "document/notes/hand_made_paragraphs.h"

#include <algorithm>

#include "core/text/chars.h"
#include "document/job/source_entries.h"
#include "document/model/stroke_identity.h"

namespace quorvex {
namespace {

/// Whether the words stand between those that were written before and after them. Where they have
/// been moved, others go on in their old place.
bool StandsInItsPlace(const CParagraph& paragraph) {
  const auto last_time = [](const CParagraph& at) {
    return at.GetStrokeUnit(at.CountEntries() - 1).time;
  };
  const CParagraph* before = paragraph.Previous();
  while (before && before->CountEntries() == 0) before = before->Previous();
  if (before && paragraph.GetStrokeUnit(0).time < last_time(*before)) return false;
  const CParagraph* after = paragraph.Next();
  while (after && after->CountEntries() == 0) after = after->Next();
  return !after || !(after->GetStrokeUnit(0).time < last_time(paragraph));
}

/// Calls `visit` with each stroke behind the label that has no words, and with the index of the
/// text behind it.
template <typename Visit>
void ForEachWordless(const CParagraph& paragraph, Visit visit) {
  const CodedText& text = paragraph.text();
  int next = paragraph.GetStrokes();
  int i = text.SkipCodes(0);
  while (i < text.size()) {
    const StrokeRange range = paragraph.GetStrokeNumberAt(i);
    const bool has_word = IsLetter(text.At(i)) || IsDigitChar(text.At(i));
    if (has_word) {
      for (; next < range.first; ++next) visit(paragraph.GetStrokeUnit(next), i);
      next = std::max(next, range.end());
    }
    i = text.NextText(i);
  }
}

/// The last one before this index that is no blank; -1 when there is none.
int FindLetterBefore(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int letter = text.PreviousText(index);
  while (letter != -1 && text.At(letter) == u' ') letter = text.PreviousText(letter);
  return letter;
}
/// Whether strokes have written the word there.
bool IsWrittenWord(const CParagraph& paragraph, int index) {
  const char16_t letter = paragraph.text().At(index);
  return (IsLetter(letter) || IsDigitChar(letter)) &&
         paragraph.GetRunAttributesAt(index).type != kTypedText;
}
int FindLastLetter(const CParagraph& paragraph) {
  return FindLetterBefore(paragraph, paragraph.GetTextLength());
}

/// The entry for the mark before this text, if the program has put it there.
std::string ReadClosingMark(const CParagraph& paragraph, int index) {
  const int mark = FindLetterBefore(paragraph, index);
  if (mark == -1 || paragraph.GetRunAttributesAt(mark).type != kAutoText) return {};
  return paragraph.text().At(mark) == u'?' ? "{?}" : "{.}";
}

}  // namespace

std::optional<ParagraphUnit> FindStrokeOfCut(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  const int first = text.SkipCodes(0);
  const CParagraph* const previous = paragraph.Previous();
  if (!previous || paragraph.GetStrokes() > 0 || first == text.size()) return {};
  const bool has_strokes = paragraph.CountEntries() > 0;
  if (has_strokes && !StandsInItsPlace(paragraph)) return {};
  const bool is_typed = paragraph.GetRunAttributesAt(first).type == kTypedText;
  if (is_typed || text.HasCodeAt(0, kStrokesCode)) {
    return has_strokes ? std::optional(paragraph.GetStrokeUnit(0)) : std::nullopt;
  }
  // Blanks or typed words before the text may have kept its strokes.
  const int end = previous->GetTextLength();
  const StrokeRange last = previous->GetStrokeNumberAt(end);
  int letter = FindLetterBefore(*previous, end);
  while (letter != -1 && previous->GetStrokeNumberAt(letter) == last) {
    if (IsWrittenWord(*previous, letter)) return {};
    letter = FindLetterBefore(*previous, letter);
  }
  return letter == -1 ? std::nullopt : std::optional(previous->GetStrokeUnit(last.first));
}

std::vector<ParagraphUnit> ReadLastStrokes(const CParagraph& paragraph) {
  const int letter = FindLastLetter(paragraph);
  const int from = letter == -1 ? paragraph.GetTextLength() : letter;
  std::vector<ParagraphUnit> strokes;
  for (int i = paragraph.GetStrokeNumberAt(from).first; i < paragraph.CountEntries(); ++i) {
    strokes.push_back(paragraph.GetStrokeUnit(i));
  }
  return strokes;
}

JoinedParagraphs::JoinedParagraphs(const CEngDoc& transcript) {
  for (const SourceEntry& entry : GetSourceEntries(transcript)) {
    entries_[entry.key].insert(entry.text);
  }
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    ForEachWordless(*at, [&](const ParagraphUnit& stroke, int index) {
      // Without a time, it would be any stroke with these keys.
      if (stroke.time == StrokeTime()) return;
      marks_[IdentifyStroke(stroke)] = ReadClosingMark(*at, index);
    });
  }
}

WordlessStrokes JoinedParagraphs::Find(std::span<const ParagraphUnit> strokes) const {
  std::string keys;
  WordlessStrokes found;
  for (const ParagraphUnit& stroke : strokes) {
    const auto mark = marks_.find(IdentifyStroke(stroke));
    if (mark == marks_.end()) return {};
    found.mark = mark->second;
    AppendKeys(keys, stroke.keys);
  }
  const auto entries = entries_.find(keys);
  if (entries != entries_.end()) found.entries = entries->second;
  return found;
}

}  // namespace quorvex
