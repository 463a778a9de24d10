#include "translation/globals/excerpt.h"

#include <algorithm>
#include <map>

#include "core/text/chars.h"
#include "document/editing/change_scope.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/job/marks_of_strokes.h"

namespace quorvex {

namespace {

std::u16string StrokesCode(int strokes) {
  return strokes > 0 ? EncodeCode(kStrokesCode, strokes > 1 ? strokes : 0) : std::u16string();
}

void AddCells(const CParagraph& paragraph, int from, int to, Excerpt& excerpt) {
  const std::u16string& text = paragraph.GetText();
  RunAttributes run = paragraph.GetRunAttributesAt(from);
  for (int i = from; i < to;) {
    Cell cell{
        .run = run, .paragraph = const_cast<CParagraph*>(&paragraph), .start = i, .end = i + 1};
    if (IsText(text[i])) {
      cell.letter = text[i];
      excerpt.push_back(cell);
    } else {
      const TextCode code = ReadCode(text, i);
      cell.end = i + code.length;
      if (code.code == kTypeCode) run.type = code.value;
      if (code.code == kFontCode) run.font = code.value;
      if (code.code == kStrokesCode) {
        cell.kind = Cell::kTranslation;
        cell.strokes = std::max(code.value, 1);
        excerpt.push_back(cell);
      }
    }
    i = cell.end;
  }
}

/// The paragraphs that cells stand in, each with the part of its text that belongs to them.
std::vector<ParagraphText> CutOut(const Excerpt& excerpt, CellRange range) {
  std::vector<ParagraphText> pieces(1);
  const Cell* before = &excerpt[range.first - 1];
  for (int i = range.first; i <= range.last; ++i) {
    const Cell& cell = excerpt[i];
    const bool is_break = cell.kind == Cell::kParagraph;
    if (!is_break && i < range.last) continue;
    const int to = is_break ? before->paragraph->GetTextLength() : cell.start;
    pieces.back().text = before->paragraph->GetText().substr(before->end, to - before->end);
    if (i < range.last) pieces.push_back({cell.attributes, {}});
    before = &cell;
  }
  return pieces;
}

void BeginParagraphAt(CEngDoc& document, CParagraph& paragraph, int index,
                      const ParagraphAttributes& attributes) {
  const int length =
      paragraph.GetTextLength() - index - static_cast<int>(StrokesCode(attributes.strokes).size());
  // At the start of a paragraph, strokes that gave no text would go along with what follows them. A
  // letter that stands there for the moment keeps them.
  const bool keeps_strokes = index == 0 && attributes.strokes == 0;
  if (keeps_strokes) paragraph.InsertText(u"x", index);
  CDocHandle at(document, paragraph, index + keeps_strokes);
  SplitParagraph(at, false);
  if (keeps_strokes) paragraph.EraseText(0, 1);
  CParagraph& second = at.GetParagraph();
  second.EraseText(0, second.GetTextLength() - length);
  second.SetAttributes(attributes);
}

/// The codes that the new cells need in front of them. The text before their new place may be of
/// another kind than where they come from: somebody has typed it, or taken letters of an
/// untranslate away. What goes on with a redacted word is redacted, too.
std::u16string RunCodesFor(const Excerpt& old, int index, const Excerpt& by, CellRange range) {
  RunAttributes before = old[index - 1].run;
  if (old[index - 1].is_marked) before.type = kEditedText;
  const RunAttributes there = by[range.first - 1].run;
  int letter = index - 1;
  while (letter > 0 && old[letter].kind == Cell::kTranslation) --letter;
  int first = range.first;
  while (first < range.last && by[first].kind == Cell::kTranslation) ++first;
  const bool is_hidden = before.type == kRedactedText && !old[letter].IsBlank();
  if (is_hidden || first == range.last || by[first].kind != Cell::kLetter) return {};
  const RunAttributes run = by[first].run;
  std::u16string codes;
  if (run.type == there.type && run.type != before.type) codes += EncodeCode(kTypeCode, run.type);
  if (run.font == there.font && run.font != before.font) codes += EncodeCode(kFontCode, run.font);
  return codes;
}

/// A mark alone would show who has spoken off the record.
void HideLoneMarks(CParagraph& paragraph) {
  if (paragraph.air().label() != AirMark::kOffAir) return;
  std::map<int, AirMark> marks;
  for (const MarkedLetter& letter :
       ReadLetters(paragraph.text(), {}, 0, paragraph.GetTextLength())) {
    if (!paragraph.air().IsKnownAt(letter.index)) continue;
    if (IsWordChar(letter.character)) return;
    marks[letter.index] = AirMark::kOffAir.After(paragraph.air().At(letter.index).switchings);
  }
  if (!marks.empty()) paragraph.KeepAirMarks(marks);
}

/// Puts other text in the place of what stands there, and what receivers have of it. It will begin
/// paragraphs at the `breaks`.
void ReplaceText(CEngDoc& document, CParagraph& paragraph, int from, int to,
                 const std::u16string& text, std::vector<int> breaks, const MarksOfStrokes& marks) {
  const int end = to + static_cast<int>(text.size());
  const bool was_within_word = StandsWithinWord(paragraph.text(), to);
  const int strokes_behind = paragraph.GetStrokeNumberAt(to - 1).count;
  for (int& index : breaks) index += to - from;
  paragraph.EndAirEdit();
  paragraph.InsertText(text, to);
  paragraph.PassOn(from, to, to, end);
  marks.Set(paragraph, from, to, end, breaks);
  if (TranslationSink* const translation = document.translation()) {
    translation->PassSentTextOn(paragraph, from, to, end);
  }
  paragraph.EraseText(from, to - from);
  for (int& index : breaks) index -= to - from;
  const int behind = from + static_cast<int>(text.size());
  // What stands behind it may be the text of other strokes now, as when a number falls apart.
  if (paragraph.GetStrokeNumberAt(behind - 1).count != strokes_behind) {
    const int next = paragraph.text().FindCode(behind, kStrokesCode);
    marks.Set(paragraph, behind, behind, next == -1 ? paragraph.GetTextLength() : next, breaks);
  }
  // A word behind it may have lost its beginning, or got another one.
  if (was_within_word || StandsWithinWord(paragraph.text(), behind)) {
    marks.Set(paragraph, behind, behind, FindEndOfWord(paragraph.text(), behind), breaks);
  }
  paragraph.EndAirEdit();
}

}  // namespace

bool Cell::operator==(const Cell& other) const {
  return ReadsLike(other) && run == other.run && attributes == other.attributes;
}

bool Cell::ReadsLike(const Cell& other) const {
  if (kind != other.kind || letter != other.letter || strokes != other.strokes) return false;
  ParagraphAttributes theirs = other.attributes;
  theirs.time = attributes.time;
  return attributes == theirs && (kind != kLetter || letter == u' ' || run == other.run);
}

Excerpt ReadExcerpt(const CParagraph& first, int from, const CParagraph& last, int to) {
  Excerpt excerpt;
  for (const CParagraph* each = &first; each; each = each->Next()) {
    const bool is_whole = each != &first || from < 0;
    const int start = is_whole ? 0 : from;
    excerpt.push_back({.kind = Cell::kParagraph,
                       .run = each->GetRunAttributesAt(start),
                       .strokes = is_whole ? each->GetStrokes() : 0,
                       .attributes = each->attributes(),
                       .paragraph = const_cast<CParagraph*>(each),
                       .start = start,
                       .end = start});
    const int end = each == &last ? to : each->GetTextLength();
    AddCells(*each, start, end, excerpt);
    if (each != &last) continue;
    excerpt.push_back({.kind = Cell::kEnd,
                       .run = each->GetRunAttributesAt(end),
                       .paragraph = const_cast<CParagraph*>(each),
                       .start = end,
                       .end = end});
    break;
  }
  return excerpt;
}

void ReplaceStretch(const CDocHandle& start, const CDocHandle& end,
                    const std::vector<ParagraphText>& by, const ParagraphAttributes* beginning) {
  CEngDoc& document = start.GetDocument();
  CParagraph& paragraph = start.GetParagraph();
  const RunAttributes run_behind = end.GetRunAttributes();
  const MarksOfStrokes marks(document, paragraph, end.GetParagraph());
  if (beginning) paragraph.SetAttributes(*beginning);
  CDocHandle old_end(end);
  while (old_end.paragraph() != &paragraph) {
    CDocHandle next(document, *paragraph.Next());
    JoinWithPreviousParagraph(next);
  }

  const int from = start.index();
  std::u16string text;
  std::vector<int> breaks;
  for (const ParagraphText& piece : by) {
    if (&piece != &by.front()) {
      breaks.push_back(from + static_cast<int>(text.size()));
      // The blank keeps it from the word before until the paragraph begins.
      text += u' ' + StrokesCode(piece.attributes.strokes);
    }
    text += piece.text;
  }
  ReplaceText(document, paragraph, from, old_end.index(), text, breaks, marks);

  CDocHandle behind(document, paragraph, from + static_cast<int>(text.size()));
  for (std::size_t i = by.size() - 1; i > 0; --i) {
    const int start = breaks[i - 1];
    const AirMark label = marks.Find(paragraph, paragraph.GetStrokeNumberAt(start + 1));
    paragraph.EraseText(start, 1);
    BeginParagraphAt(document, paragraph, start, by[i].attributes);
    CParagraph& begun = *paragraph.Next();
    if (begun.GetPlainText().empty()) begun.SetLabelAirMark(label);
  }
  HideLoneMarks(paragraph);
  const RunAttributes run = behind.GetRunAttributes();
  const CodedText& rest = behind.GetParagraph().text();
  if (rest.SkipCodes(behind.index()) >= rest.size()) return;
  const int at = behind.index();
  if (run.type != run_behind.type && !rest.HasCodeAt(at, kTypeCode)) {
    InsertTypeCode(behind, run_behind.type);
  }
  if (run.font != run_behind.font && !rest.HasCodeAt(at, kFontCode)) {
    InsertFontCode(behind, run_behind.font);
  }
}

CDocHandle PlaceOf(CEngDoc& document, const Excerpt& excerpt, int cell_number) {
  const Cell& cell = excerpt[cell_number];
  if (cell.kind != Cell::kParagraph) return {document, *cell.paragraph, cell.start};
  CParagraph& paragraph = *cell.paragraph->Previous();
  return {document, paragraph, paragraph.GetTextLength()};
}

int FindStroke(const Excerpt& excerpt, int stroke) {
  int number = 0;
  for (int i = 0; i < static_cast<int>(excerpt.size()); ++i) {
    const bool is_end = excerpt[i].kind == Cell::kEnd;
    if ((excerpt[i].strokes > 0 || is_end) && number == stroke) return i;
    number += excerpt[i].strokes;
  }
  return -1;
}

void ReplaceCells(CEngDoc& document, const Excerpt& old, CellRange range, const Excerpt& by,
                  CellRange by_range, const ParagraphAttributes* beginning) {
  // The mark of their sentence may change far behind them. What stands in between stays with those
  // who have it.
  const auto is_mark = [](const Cell& cell) {
    return cell.kind == Cell::kLetter && IsClosingPunctuation(cell.letter);
  };
  const int most = std::min(range.last - range.first, by_range.last - by_range.first) - 1;
  int same = 0;
  while (same < most && old[range.last - 2 - same] == by[by_range.last - 2 - same]) ++same;
  if (same > 0 && is_mark(old[range.last - 1]) && is_mark(by[by_range.last - 1])) {
    ReplaceCells(document, old, {range.last - 1, range.last}, by,
                 {by_range.last - 1, by_range.last}, nullptr);
    range.last -= same + 1;
    by_range.last -= same + 1;
  }
  const Cell& before = old[range.first - 1];
  std::vector<ParagraphText> pieces = CutOut(by, by_range);
  pieces.front().text.insert(0, RunCodesFor(old, range.first, by, by_range));
  ReplaceStretch({document, *before.paragraph, before.end}, PlaceOf(document, old, range.last),
                 pieces, beginning);
}

}  // namespace quorvex
