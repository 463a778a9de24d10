#include "document/editing/split_join.h"

#include <algorithm>
#include <random>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/model/word_moves.h"

namespace quorvex {

namespace {

/// The codes that have to stand before text at `from` so that it keeps the font and kind `wanted`
/// where those of `given` are in force. Not needed when the text begins with such codes itself.
std::u16string OpeningCodes(const CodedText& text, int from, const RunAttributes& wanted,
                            const RunAttributes& given) {
  std::u16string codes;
  if (text.SkipCodes(from) >= text.size()) return codes;
  if (wanted.type != given.type && !text.HasCodeAt(from, kTypeCode)) {
    codes += EncodeCode(kTypeCode, wanted.type);
  }
  if (wanted.font != given.font && !text.HasCodeAt(from, kFontCode)) {
    codes += EncodeCode(kFontCode, wanted.font);
  }
  return codes;
}

/// In front of the codes of the text behind an index. Strokes that have written nothing at the end
/// stay with the words before them.
int BackToText(const CodedText& text, int index) {
  index = text.BackOverCodes(index);
  if (text.SkipCodes(index) < text.size()) return index;
  for (int at; (at = text.FindCode(index, kStrokesCode)) != -1;) {
    index = at + ReadCode(text.units(), static_cast<std::size_t>(at)).length;
  }
  return index;
}

/// The first stroke whose text goes into the second half.
int FirstStrokeBehind(const CParagraph& paragraph, int cut) {
  const StrokeRange range = paragraph.GetStrokeNumberAt(cut);
  return paragraph.GetCharAt(cut) == kStrokesCode ? range.first : range.end();
}

/// An id for a paragraph that a guest of a session makes. It lies in a range from which the host
/// takes none.
int RandomParagraphId(const CEngDoc& document) {
  static std::mt19937 random{std::random_device{}()};
  for (;;) {
    const int id = static_cast<int>(random() & 0xFFFFF) | 0x10000000;
    if (!document.GetParagraphById(id)) return id;
  }
}

/// The air mark of text while it moves to another paragraph. Its own marks are set right
/// afterwards; until then it must not count as sent.
AirMark MarkUntilCarried(const CEngDoc& document) {
  return std::min(document.GetAirMark(), AirMark::kOffAir);
}

/// Whether the text at the start belongs to the strokes that the paragraph begins with.
bool StartsWithinTranslation(const CodedText& text) {
  return text.SkipCodes(0) < text.size() && !text.HasCodeAt(0, kStrokesCode);
}

}  // namespace

ParagraphTime GetTimeBehind(const CDocHandle& at) {
  const CParagraph& first = at.GetParagraph();
  const ParagraphTime time = at.GetTime();
  const ParagraphTime& begin = first.GetTimeStamp();
  const ParagraphTime end = first.Next() ? first.Next()->GetTimeStamp() : ParagraphTime{};
  const bool has_end = end.time != StrokeTime{};
  if (has_end && end.time < begin.time) return time;
  if (has_end && end.time < time.time) return end;
  const int back = TimeBytesToMs(begin.time) - TimeBytesToMs(time.time);
  const bool is_after_midnight = back > kDayMs / 2 && time.time != StrokeTime{};
  return back > 0 && !is_after_midnight ? begin : time;
}

ParagraphTime GetTimeBelow(const CParagraph* above, ParagraphTime time) {
  constexpr int kFrame = 40;
  if (above && above->GetStrokes() == 0 && time.time != StrokeTime{}) {
    const int earliest = TimeBytesToMs(above->GetTimeStamp().time) + kFrame;
    const int early = earliest - TimeBytesToMs(time.time);
    if (early > 0 && early < kDayMs / 2) time.time = MsToTimeBytes(earliest);
  }
  return time;
}

void SplitParagraph(CDocHandle& at, bool back_over_codes, int id) {
  CEngDoc& document = at.GetDocument();
  if (SessionSink* const session = document.GetSendingSession()) {
    if (id == 0 || document.GetParagraphById(id)) {
      id = document.IsSessionGuest() ? RandomParagraphId(document) : document.TakeParagraphId();
    }
    SendPendingChanges(at);
    session->SendSplit(at, id, back_over_codes);
  }
  SplitParagraphAt(at, back_over_codes, id);
  document.WarnReadOnly();
}

void MakeParagraphBefore(CDocHandle& at) {
  if (at.StepParagraph(false)) {
    at.MoveToParagraphEnd();
    SplitParagraph(at, false);
  } else {
    at.SetBeforeParagraphStart();
    SplitParagraph(at);
    at.StepParagraph(false);
  }
}

char16_t GetEndMark(const CEngDoc& document, int format, int next_base) {
  const int base = document.GetPghFormat(format).base;
  const bool is_question = base == kPghQuestion;
  const bool asked =
      (next_base == kPghSpeaker && (is_question || format == kQuestionContinuation)) ||
      (next_base == kPghAnswer && (is_question || base == kPghNormal));
  return asked ? u'?' : u'.';
}

void CloseSentence(CDocHandle at, char16_t mark) {
  at.MoveToParagraphEnd();
  while (!at.IsAtParagraphTextStart() && IsSpaceOrLockspace(at.GetPreviousChar())) {
    at.MoveChars(-1);
  }
  if (at.IsAtParagraphTextStart()) return;
  const char16_t last = at.GetPreviousChar();
  if (IsOneOf(last, u".?!-)\":—–;]") || IsClosingQuote(last)) return;
  if (last == u',') {
    at.MoveChars(-1);
    DeleteChars(at, 1);
  }
  InsertTypedText(at, std::u16string(1, mark), kAutoText);
}

void SplitParagraphAt(CDocHandle& at, bool back_over_codes, int id) {
  CEngDoc& document = at.GetDocument();
  const EarlierAirMark carried(document, MarkUntilCarried(document));
  CParagraph& first = at.GetParagraph();
  const ParagraphTime time = GetTimeBehind(at);
  CParagraph& second = document.CreateParagraph(first, id);

  int cut = std::min(at.GetCharIndex(), first.GetTextLength());
  if (back_over_codes && cut > 0) cut = BackToText(first.text(), cut);
  const int from = std::max(cut, 0);

  // When the cut is in front of the whole first translation, all strokes go into the second half.
  const bool all_strokes = cut == -1 || (cut == 0 && StartsWithinTranslation(first.text()));
  const int stroke = all_strokes ? 0 : FirstStrokeBehind(first, cut);
  ParagraphAttributes attributes = first.attributes();
  attributes.time = time;
  attributes.strokes = all_strokes ? first.GetStrokes() : 0;
  second.SetAttributes(attributes);

  const std::u16string codes = OpeningCodes(first.text(), from, first.GetRunAttributesAt(from),
                                            {kPlainText, first.GetFont()});
  second.SetText(codes + first.GetText().substr(from));
  second.AppendUnitsFrom(first, stroke);
  const auto start = static_cast<int>(codes.size());
  AirMarks marks;
  marks.Take(first.air(), from, first.GetTextLength() - from, start);
  int letter = first.text().SkipCodes(from);
  while (letter < first.GetTextLength() && IsSpaceOrLockspace(first.text().At(letter))) {
    letter = first.text().NextText(letter);
  }
  // Blanks may have been put in front of the letter. In front of all, its own label comes along.
  const bool takes_all =
      cut == -1 || (letter < first.GetTextLength() && first.text().PreviousText(letter) == -1);
  marks.TakeLabel(takes_all ? first.air().label() : first.air().At(letter));
  second.SetAirMarks(std::move(marks));
  first.CarryPlaces(cut, second, start);
  // Behind a last word that somebody is replacing, the next speaker only begins. What has gone
  // into the second half isn't deleted, so nothing replaces it.
  if (from < first.GetTextLength()) {
    first.SetText(first.GetText().substr(0, from));
    first.EndAirEdit();
  }
  // It stands new above the other one. Whoever has spoken off the record stays unnamed there.
  const bool is_new = cut == -1 || (takes_all && first.air().label() != AirMark::kOffAir);
  if (is_new) first.SetLabelAirMark(AirMark::kUnknown);
  first.RemoveUnitsFrom(stroke);
  if (all_strokes) first.SetStrokes(0);

  if (document.GetSendingSession()) {
    first.SetFlags(kAllParts);
    second.SetFlags(kAllParts);
  }
  at.MoveTo(second, second.text().SkipCodes(0));
}

void JoinWithPreviousParagraph(CDocHandle& at, bool take_attributes) {
  CParagraph* const previous = at.GetParagraph().Previous();
  if (!previous) return;
  if (SessionSink* const session = at.GetDocument().GetSendingSession()) {
    SendPendingChanges(CDocHandle(at.GetDocument(), *previous));
    SendPendingChanges(at);
    session->SendJoin(at);
  }
  AppendToPreviousParagraph(at, take_attributes);
}

void SpaceSeam(CDocHandle& seam) {
  seam.SkipToTextChar();
  const bool begins_word = IsOnWord(seam) || IsOpeningBracket(seam.GetChar());
  if (!begins_word || seam.IsAtParagraphTextStart()) return;
  const CodedText& text = seam.GetParagraph().text();
  int last = text.PreviousText(seam.GetCharIndex());
  const bool has_blank = text.At(last) == u' ';
  if (has_blank) last = text.PreviousText(last);
  if (last == -1) return;
  const char16_t letter = text.At(last);
  const int wanted = IsOneOf(letter, u"!?.:") ? 2
                                              : IsOneOf(letter, u",;'") ||
                                                    IsClosingBracket(letter) || IsWordChar(letter);
  const int missing = std::max(wanted - int{has_blank}, 0);
  if (missing == 0) return;
  // As strokes write them, they stand in front of the word's own.
  CDocHandle gap(seam);
  int code = text.FindCode(text.BackOverCodes(seam.index()), kStrokesCode);
  for (; code != -1 && code < seam.index(); code = text.FindCode(code + 1, kStrokesCode)) {
    gap.SetCharIndex(code);
  }
  const bool is_at_seam = gap.index() == seam.index();
  const int type = is_at_seam ? seam.GetTextType() : kPlainText;
  InsertTypedText(gap, std::u16string(missing, u' '), type);
  if (is_at_seam) seam = gap;
}

void AppendToPreviousParagraph(CDocHandle& at, bool take_attributes) {
  CEngDoc& document = at.GetDocument();
  CParagraph& second = at.GetParagraph();
  if (!second.Previous()) return;
  const EarlierAirMark carried(document, MarkUntilCarried(document));
  CParagraph& first = *second.Previous();
  const int end = first.GetTextLength();
  const bool begins_here = first.GetPlainText().empty();

  // Strokes at the end of the first half that have no text yet get a code. Otherwise the text of
  // the second half would count them as its own.
  std::u16string codes;
  const auto add_strokes = [&codes](int count) {
    if (count > 0) codes += EncodeCode(kStrokesCode, count > 1 ? count : 0);
  };
  add_strokes(first.CountEntries() - first.GetStrokeNumberAt(end).end());
  codes +=
      OpeningCodes(second.text(), 0, {kPlainText, second.GetFont()}, first.GetRunAttributesAt(end));
  add_strokes(second.GetStrokes());

  const int seam = end + static_cast<int>(codes.size());
  AirMarks marks = first.air();
  marks.Take(second.air(), 0, second.GetTextLength(), seam);
  first.SetText(first.GetText() + codes + second.GetText());
  first.SetAirMarks(std::move(marks));
  first.AppendUnitsFrom(second, 0);
  second.CarryPlaces(-1, first, seam);
  if (take_attributes) {
    ParagraphAttributes attributes = second.attributes();
    attributes.time = first.GetTimeStamp();
    attributes.strokes = first.GetStrokes();
    attributes.spacing = static_cast<std::uint16_t>(second.GetSpacing());
    attributes.font = attributes.label_font = 0;
    first.SetAttributes(attributes);
  }
  // Whoever has spoken off the record is only named in front of words that are on it.
  const bool takes_mark = begins_here && first.air().label() != AirMark::kOffAir;
  if (take_attributes || takes_mark) first.SetLabelAirMark(second.air().label());
  document.RemoveParagraph(second);
  if (document.GetSendingSession()) first.SetFlags(kTextPart | kUnitsPart);
}

}  // namespace quorvex
