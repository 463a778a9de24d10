#include "editor/suggest/apply_suggestion.h"

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/names_in_labels.h"
#include "editor/dictionary/define_global.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_session.h"
#include "editor/listening/dictated_words.h"
#include "editor/numbers/number_conversion.h"
#include "editor/paragraph_styles.h"
#include "editor/speakers/speaker_slots.h"
#include "editor/suggest/word_in_text.h"
#include "editor/typing/replacing.h"
#include "editor/typing/sentence_marks.h"
#include "editor/typing/typed_text.h"
#include "string_ids/suggest.h"
#include "suggest/list/suggestion_list.h"
#include "translation/globals/replacement.h"

namespace quorvex {
namespace {

// Words -------------------------------------------------------------------------------------------

void ReplaceWords(EditSession& edit, const WordInText& old, std::u16string text) {
  if (text.empty() || old.text.empty()) return;
  if (old.start.IsAtParagraphTextStart() ||
      (IsSentenceStart(old.start) && IsUpperLetter(old.text.front()))) {
    text.front() = ToUpperChar(text.front());
  }
  CDocHandle at(old.start);
  edit.PlaceCursor(ReplaceByTyping(at, CountCharacters(old.text), text));
}

/// The block as a word, without blanks at its ends.
std::optional<WordInText> ReadBlock(const TextBlock& block) {
  constexpr std::u16string_view kBlanks = u" \x10";
  WordInText marked{block.start(), GetBlockText(block)};
  const std::size_t first = marked.text.find_first_not_of(kBlanks);
  if (first == std::u16string::npos || marked.start.IsBeforeParagraphStart()) return {};
  marked.text = marked.text.substr(first, marked.text.find_last_not_of(kBlanks) + 1 - first);
  marked.start.SkipToTextChar();
  marked.start.MoveChars(static_cast<int>(first));
  return marked;
}

void TypeOverWords(EditSession& edit, const SuggestionItem& item) {
  std::optional<WordInText> old =
      edit.block.IsEmpty() ? WordInText::At(edit.cursor) : ReadBlock(edit.block);
  if (!old) return;
  if (item.code == SuggestionList::kTwoWords) {
    const std::optional<WordInText> next = old->Next();
    if (!next) return;
    old->text += old->GapTo(*next) + next->text;
  }
  ReplaceWords(edit, *old, item.value);
}

// Marks -------------------------------------------------------------------------------------------

/// The key that places the same mark as this item; 0 for other items.
char16_t MarkOf(int code) {
  static const std::map<int, char16_t> kMarks = {
      {str::kSuggestComma, u','},        {str::kSuggestWithCommas, u','},
      {str::kSuggestPeriod, u'.'},       {str::kSuggestQuestionMark, u'?'},
      {str::kSuggestSemicolon, u';'},    {str::kSuggestColon, u':'},
      {str::kSuggestDash, u'-'},         {str::kSuggestHyphenate, u'-'},
      {str::kSuggestWithDashes, u'_'},   {SuggestionList::kHyphen, u'_'},
      {str::kSuggestWithQuotes, u'"'},   {str::kSuggestWithParentheses, u'('},
      {str::kSuggestWithBrackets, u'['}, {str::kSuggestWithSingleQuotes, u'\''}};
  const auto found = kMarks.find(code);
  return found == kMarks.end() ? u'\0' : found->second;
}

void GoToWordStart(EditSession& edit) {
  if (const std::optional<WordInText> word = WordInText::At(edit.cursor)) {
    edit.PlaceCursor(word->start);
  }
}

void PlaceMark(EditSession& edit, char16_t mark) {
  if (edit.block.IsEmpty()) GoToWordStart(edit);
  InsertTypedChar(edit, mark, MarkToggle::kNever);
}

void PlacePeriodAndComma(EditSession& edit) {
  constexpr std::u16string_view kReplaced = u" .,;:";
  GoToWordStart(edit);
  CDocHandle& cursor = edit.cursor;
  while (!cursor.IsAtParagraphTextStart() &&
         kReplaced.find(cursor.GetPreviousChar()) != kReplaced.npos) {
    cursor.MoveChars(-1);
    DeleteChars(cursor, 1);
  }
  InsertTextAtCursor(edit, u"., ");
}

CParagraph* PreviousSpoken(const CParagraph& paragraph) {
  CParagraph* previous = paragraph.Previous();
  while (previous && previous->IsPrintCommand()) previous = previous->Previous();
  return previous;
}

/// For a speaker who goes on after an interruption: puts a dash at the end of the first half and at
/// the start of the second.
void PlaceContinuationDashes(EditSession& edit) {
  PlaceMark(edit, u'-');
  const CParagraph* const interruption = PreviousSpoken(edit.cursor.GetParagraph());
  CParagraph* const first_half = interruption ? PreviousSpoken(*interruption) : nullptr;
  if (!first_half) return;
  const CDocHandle second_half(edit.cursor);
  edit.PlaceCursor({edit.document(), *first_half, first_half->GetTextLength()});
  EndSentence(edit, u'-');
  edit.PlaceCursor(second_half);
}

// Entries -----------------------------------------------------------------------------------------

std::optional<Stretch> FindStrokes(const EditSession& edit, std::size_t count) {
  std::optional<Stretch> marked = GetTranslationAtCursor(edit);
  if (!edit.block.IsEmpty()) {
    const std::optional<WordInText> words = ReadBlock(edit.block);
    if (!words) return {};
    marked = {words->start, edit.block.end()};
  }
  const std::optional<Translation> first = marked ? TranslationAt(marked->start) : std::nullopt;
  std::optional<Translation> last = marked ? TranslationBefore(marked->end) : std::nullopt;
  if (!first || !last) return {};
  while (last->strokes.end() - first->strokes.first < static_cast<int>(count)) {
    const std::optional<Translation> next = NextTranslation(*last);
    if (!next || next->paragraph != first->paragraph) break;
    last = next;
  }
  return StretchOf(edit.document(), *first, *last);
}

}  // namespace

void ApplySuggestion(EditSession& edit, const SuggestionItem& item) {
  edit.Change([&] {
    switch (item.code) {
      case SuggestionList::kSpeaker:
        edit.cursor.SetBeforeParagraphStart();
        return ChangeParagraphStyle(edit, kSpeakerFormat,
                                    WithNamesOfLabels(edit.document(), item.value));
      case SuggestionList::kWord:
      case SuggestionList::kTwoWords:
        return TypeOverWords(edit, item);
      case SuggestionList::kNumber:
        if (MarkNumber(edit)) ReplaceNumber(edit, WStringToStdString(item.value));
        return edit.ClearBlock();
      case str::kSuggestContinuationDashes:
        return PlaceContinuationDashes(edit);
      case str::kSuggestPeriodComma:
        return PlacePeriodAndComma(edit);
      default:
        if (const char16_t mark = MarkOf(item.code)) PlaceMark(edit, mark);
    }
  });
}

std::optional<DixEntry> ReplaceByEntry(EditSession& edit, DixEntry entry) {
  std::optional<Stretch> place = FindStrokes(edit, StrokeCount(entry.key));
  if (!place || entry.text.empty()) return {};
  entry.key = ReadAsEntry(*place).key;
  const bool is_new = HoldsTextType(*place, kUntranslated) ||
                      TranslationAt(place->start) != TranslationBefore(place->end);
  RecordSpeechCorrection(entry, *place);
  PickedReading picked(edit);
  picked.entry = entry;
  picked.old_text = WithoutSentenceCapital(TrimBlanks(ReadAsEntry(*place).text), place->start);
  edit.Change([&] {
    const auto replaced = ReplaceTranslated(*place, {.text = entry.text});
    if (replaced) picked.place = *replaced;
    // The cursor goes to the start of the new text, so that a global that follows begins with these
    // strokes.
    const std::optional<Translation> written = TranslationBefore(place->end);
    if (written) place->end.MoveTo(*written->paragraph, std::max(written->start, 0));
    edit.PlaceCursor(place->end);
  });
  edit.Get<PickedReading>() = std::move(picked);
  return is_new ? std::optional(entry) : std::nullopt;
}

}  // namespace quorvex
