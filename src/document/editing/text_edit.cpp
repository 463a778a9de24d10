#include "document/editing/text_edit.h"

#include <algorithm>
#include <optional>

#include "document/editing/index_marks.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/notes/redacted_strokes.h"
#include "settings/user_set.h"

namespace quorvex {

void InsertText(CDocHandle& at, std::u16string_view text) {
  if (at.IsBeforeParagraphStart()) at.SetCharIndex(0);
  at.GetParagraph().InsertText(text, at.GetCharIndex());
}

namespace {

/// Whether the nearest letter before the position is redacted, even if it stands in an earlier
/// paragraph.
bool FollowsRedactedLetter(const CDocHandle& at) {
  const CParagraph* paragraph = at.paragraph();
  int letter = paragraph->text().PreviousText(at.GetCharIndex());
  while (letter == -1 && (paragraph = paragraph->Previous())) {
    letter = paragraph->text().PreviousText(paragraph->GetTextLength());
  }
  return paragraph && paragraph->GetRunAttributesAt(letter).type == kRedactedText;
}

/// The kind of the next letter, also in a later paragraph; none at the end of the text.
std::optional<int> TypeOfNextLetter(const CDocHandle& at) {
  const CParagraph* paragraph = at.paragraph();
  int letter = paragraph->text().SkipCodes(std::max(at.GetCharIndex(), 0));
  while (letter >= paragraph->GetTextLength() && (paragraph = paragraph->Next())) {
    letter = paragraph->text().SkipCodes(0);
  }
  if (!paragraph) return {};
  return paragraph->GetRunAttributesAt(letter).type;
}

/// Whether live text is being redacted, which also redacts what others than the translator add at
/// its end.
bool IsRedactedAtEnd(const CEngDoc& document) {
  const TranslationSink* const translation = document.translation();
  return translation && translation->IsRedacting() &&
         document.GetChangeOrigin() != ChangeOrigin::kTranslator;
}

std::u16string WithoutTypeCodes(std::u16string_view text) {
  std::u16string kept;
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t length = IsText(text[i]) ? 1 : ReadCode(text, i).length;
    if (text[i] != kTypeCode) kept += text.substr(i, length);
    i += length;
  }
  return kept;
}

/// The kind for new text. Typed text counts as edited at a station that is used for editing.
int KindAt(const CDocHandle& at, int wanted) {
  const bool at_edit_seat = at.GetDocument().user().settings.edit.edit_station;
  return wanted == kTypedText && at_edit_seat ? kEditedText : wanted;
}

void InsertOfKind(CDocHandle& at, std::u16string_view text, int type, bool is_typed) {
  CEngDoc& document = at.GetDocument();
  const CodedText& units = at.GetParagraph().text();
  const RunAttributes here = at.GetRunAttributes();
  bool restore = here.type != type;
  int type_before = here.type;
  // Typed text goes directly behind the letter before it. Codes between the two then stand behind
  // the new text and keep their effect on what follows. The strokes before stay with the word that
  // they wrote.
  const int behind_letter = units.BackOverCodes(at.GetCharIndex());
  const int strokes = units.FindCode(behind_letter, kStrokesCode);
  const bool passes_strokes = strokes != -1 && strokes < at.GetCharIndex();
  if (is_typed && behind_letter < at.GetCharIndex() && (restore || passes_strokes)) {
    at.SetCharIndex(behind_letter);
    const RunAttributes before = at.GetRunAttributes();
    type_before = before.type;
    restore = restore && before.type == here.type;
    if (before.font != here.font) InsertFontCode(at, here.font);
  }
  if (type_before != type) InsertTypeCode(at, type);
  InsertText(at, text);
  const bool sets_its_own = at.GetParagraph().text().HasCodeAt(at.GetCharIndex(), kTypeCode);
  if (restore && !sets_its_own && !at.IsAtParagraphEnd()) InsertTypeCode(at, here.type);
  document.WarnReadOnly();
}

/// Redacts text between two positions in the same paragraph.
void RedactWithinParagraph(CDocHandle start, CDocHandle end) {
  const CodedText& text = start.GetParagraph().text();
  if (text.SkipCodes(start.GetCharIndex()) >= end.GetCharIndex()) return;
  const int type_behind = end.GetTextType();
  RemoveRunCodes(start, end, kTypeCode);
  if (start.GetTextType() != kRedactedText) InsertTypeCode(start, kRedactedText);
  if (type_behind != kRedactedText && !end.IsAtParagraphEnd() &&
      !text.HasCodeAt(end.GetCharIndex(), kTypeCode)) {
    InsertTypeCode(end, type_behind);
  }
}

/// Moves from an open word behind the strokes of the redacted one that was deleted there. What is
/// typed in its place stays with them, or a new translation would redact the open word, too. False
/// when there are no such strokes.
bool PassStrokesOfGap(CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const CodedText& text = paragraph.text();
  const int before = text.PreviousText(at.GetCharIndex());
  if (before != -1 && paragraph.GetRunAttributesAt(before).type == kRedactedText) return false;
  const int strokes = text.FindCode(text.BackOverCodes(at.GetCharIndex()), kStrokesCode);
  if (strokes == -1 || strokes >= text.SkipCodes(at.GetCharIndex())) return false;
  const int behind = strokes + ReadCode(text.units(), strokes).length;
  const int next = text.FindCode(behind, kStrokesCode);
  const std::u16string left = paragraph.GetPlainText(behind, next == -1 ? text.size() : next);
  if (left.find_first_not_of(u' ') != left.npos) return false;
  at.SetCharIndex(behind);
  return true;
}

void InsertIntoGap(CDocHandle& at, std::u16string_view text, int type, bool is_typed) {
  if (text.empty()) return;
  if (at.IsBeforeParagraphStart()) at.SetCharIndex(0);
  TypingGap& gap = at.GetDocument().Get<TypingGap>();
  const bool fills_gap = gap.IsAt(at);
  if (!fills_gap) at.GetDocument().Get<IndexedLetters>().OnWriting(at);
  if (is_typed && gap.IsRedactedAt(at) && PassStrokesOfGap(at)) is_typed = false;
  type == kRedactedText ? InsertOfKind(at, WithoutTypeCodes(text), type, is_typed)
                        : InsertOfKind(at, text, type, is_typed);
  fills_gap ? gap.OnFilled(at) : gap.Close();
}

}  // namespace

bool BelongsToRedaction(const CDocHandle& at) {
  if (at.GetDocument().Get<TypingGap>().IsRedactedAt(at)) return true;
  const std::optional<int> next = TypeOfNextLetter(at);
  return next ? next == kRedactedText && FollowsRedactedLetter(at)
              : IsRedactedAtEnd(at.GetDocument());
}

void InsertTypedText(CDocHandle& at, std::u16string_view text, int type) {
  // Text in a redacted passage is redacted whatever kind it has, or a correction would show a part
  // of what is hidden.
  const bool is_redacted = type == kRedactedText || BelongsToRedaction(at);
  InsertIntoGap(at, text, is_redacted ? int{kRedactedText} : KindAt(at, type), IsTypedText(type));
}

void InsertRedactedText(CDocHandle& at, std::u16string_view text) {
  InsertIntoGap(at, text, kRedactedText, true);
}

void RedactText(CDocHandle start, const CDocHandle& end) {
  while (start.IsBefore(end)) {
    CDocHandle to(start);
    to.MoveToParagraphEnd();
    RedactWithinParagraph(start, start.paragraph() == end.paragraph() ? end : to);
    if (!start.StepParagraph(true)) return;
  }
}

void InsertStrokeCountCode(CDocHandle& at, int count) {
  if (count > 0) InsertText(at, EncodeCode(kStrokesCode, count > 1 ? count : 0));
}
void InsertFontCode(CDocHandle& at, int font) { InsertText(at, EncodeCode(kFontCode, font)); }
void InsertTypeCode(CDocHandle& at, int type) { InsertText(at, EncodeCode(kTypeCode, type)); }

void EraseChars(CDocHandle& at, int count) {
  at.GetParagraph().EraseText(at.GetCharIndex(), count);
}

namespace {

/// Deletes characters. `is_replaced` says that their new text is already there, so that no gap
/// remains for typing.
void DeleteChars(CDocHandle& at, int count, bool is_replaced) {
  const CodedText& text = at.GetParagraph().text();
  if (at.IsBeforeParagraphStart()) at.SetCharIndex(0);
  at.SkipToTextChar();
  if (count <= 0 || at.IsAtParagraphEnd()) return;
  int end = at.GetCharIndex();
  for (int i = 0; i < count && end < text.size(); ++i) end = text.NextText(end);
  const CDocHandle behind_it(at.GetDocument(), at.GetParagraph(), end);
  TypingGap& gap = at.GetDocument().Get<TypingGap>();
  const TypingGap::Kind left = gap.KindWithout(at, behind_it);
  if (left.is_redacted) RedactedStrokes::KeepDeleted(at, behind_it);
  at.GetDocument().Get<TypedText>().OnErasing(at, behind_it);
  if (!is_replaced) at.GetDocument().Get<ErasedEnd>().OnErasing(at, behind_it);

  at.SetCharIndex(text.BackOverCodes(at.GetCharIndex()));
  const RunAttributes run_behind = at.GetParagraph().GetRunAttributesAt(end);
  const StrokeRange behind = at.GetParagraph().GetStrokeNumberAt(end);
  EraseChars(at, end - at.GetCharIndex());
  const RunAttributes run_before = at.GetRunAttributes();
  const StrokeRange before = at.GetStrokeRange();

  // Strokes whose text is gone get a code of their own, so that what follows keeps its numbers.
  const bool another_translation = behind != before;
  if (another_translation) InsertStrokeCountCode(at, behind.first - before.end());
  if (run_behind.font != run_before.font) InsertFontCode(at, run_behind.font);
  if (run_behind.type != run_before.type && !at.IsAtParagraphEnd()) {
    InsertTypeCode(at, run_behind.type);
  }
  if (another_translation) InsertStrokeCountCode(at, behind.count);
  gap.OnErased(at, left);
}

}  // namespace

void DeleteChars(CDocHandle& at, int count) { DeleteChars(at, count, false); }

void ReplaceWithTypedText(CDocHandle& at, int count, std::u16string_view text, int type) {
  CParagraph& paragraph = at.GetParagraph();
  const int start = paragraph.text().BackOverCodes(std::max(at.index(), 0));
  const int length = paragraph.GetTextLength();
  int end = paragraph.text().SkipCodes(std::max(at.index(), 0));
  for (int i = 0; i < count && end < length; ++i) {
    if (paragraph.GetRunAttributesAt(end).type == kRedactedText) type = kRedactedText;
    end = paragraph.text().NextText(end);
  }
  InsertTypedText(at, text, type);
  end += paragraph.GetTextLength() - length;
  paragraph.PassOn(at.index(), end, start, at.index());
  at.GetDocument().Get<TypedText>().Forget();
  DeleteChars(at, count, true);
  at.GetDocument().Get<TypingGap>().Close();
}

void DeleteToParagraphEnd(CDocHandle& at) { DeleteChars(at, CParagraph::kEverything); }

bool RemoveAutoTextAtStart(CDocHandle& at) {
  CDocHandle first(at);
  if (first.IsBeforeParagraphStart()) first.SetCharIndex(0);
  first.SkipToTextChar();
  if (!first.IsAtParagraphTextStart()) return false;
  if (first.IsAtParagraphEnd()) return true;
  if (first.GetTextType() != kAutoText) return false;
  DeleteChars(first, 1);
  at = first;
  return true;
}

bool HoldsOnlyClosingMark(const CParagraph& paragraph) {
  const CodedText& text = paragraph.text();
  const int first = text.SkipCodes(0);
  return first < text.size() && text.NextText(first) >= text.size() &&
         paragraph.GetRunAttributesAt(first).type == kAutoText;
}

void RemoveRunCodes(const CDocHandle& start, const CDocHandle& end, char16_t code) {
  CDocHandle at(start);
  while (at.IsBefore(end)) {
    const CParagraph& paragraph = at.GetParagraph();
    const int found = paragraph.text().FindCode(at.GetCharIndex(), code);
    if (found == -1) {
      if (!at.StepParagraph(true)) return;
      continue;
    }
    at.SetCharIndex(found);
    if (at.IsBefore(end)) EraseChars(at, ReadCode(paragraph.GetText(), found).length);
  }
}

}  // namespace quorvex
