#include "editor/dictionary/marked_entry.h"

#include "core/language/words.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/letter_case.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"
#include "string_ids/editor.h"
#include "string_ids/translation.h"
#include "translation/globals/entry_text.h"
#include "translation/globals/replacement.h"

namespace quorvex {

namespace {

constexpr std::size_t kMostStrokes = 30;

struct Translations {
  Translation first;
  Translation last;
};

bool IsBefore(const Translation& a, const Translation& b) {
  return a.paragraph == b.paragraph ? a.start < b.start : a.paragraph->IsBefore(*b.paragraph);
}

/// The first and last translation of which the stretch has some text.
std::optional<Translations> FindTranslations(const Stretch& stretch) {
  std::optional<Translation> first = TranslationAt(stretch.start);
  const std::optional<Translation> last = TranslationBefore(stretch.end);
  if (!first || !last || IsBefore(*last, *first)) return {};
  // The blank in front of a word belongs to the translation before it, which the user didn't mean.
  const bool begins_with_blank =
      first->paragraph == stretch.start.paragraph() && !stretch.start.IsBeforeParagraphStart() &&
      first->paragraph->GetPlainText(stretch.start.index(), first->end).find_first_not_of(u' ') ==
          std::u16string::npos;
  if (begins_with_blank && *first != *last) first = NextTranslation(*first);
  return Translations{*first, *last};
}

std::string ReadText(const Stretch& stretch) {
  std::string text = stretch.start.IsBeforeParagraphStart() ? "{pgh}" : "";
  int from = std::max(stretch.start.index(), 0);
  const CParagraph* paragraph = stretch.start.paragraph();
  for (; paragraph != stretch.end.paragraph(); paragraph = paragraph->Next(), from = 0) {
    text += WStringToStdString(paragraph->GetPlainText(from)) + "{pgh}";
  }
  return text +
         WStringToStdString(paragraph->GetPlainText(from, std::max(stretch.end.index(), from)));
}

bool HasNoStrokeBehind(const CDocHandle& at) {
  return IsTypedAt(at) || at.GetTextType() == kAutoText || at.GetStrokeCount() == 0;
}

void Mark(EditSession& edit, const Stretch& stretch) {
  edit.Move([&] {
    edit.PlaceCursor(stretch.end);
    edit.Select(stretch.start, stretch.end);
  });
}

template <typename Step>
std::optional<Translation> FindVisible(const CEngDoc& document,
                                       std::optional<Translation> translation, Step step) {
  while (translation && !AreVisible(document, *translation)) translation = step(*translation);
  return translation;
}

/// Whoever marks whole words has the mark behind the last one in the block, too, but means the same
/// words elsewhere.
void LeaveOutLastMark(TextBlock& block) {
  const CodedText& text = block.end().GetParagraph().text();
  const int start = std::max(block.start().GetCharIndex(), 0);
  int mark = text.PreviousText(block.end().GetCharIndex());
  while (mark > start && text.At(mark) == u' ') mark = text.PreviousText(mark);
  if (mark <= start || std::u16string_view(u".?!,;:").find(text.At(mark)) == std::u16string::npos)
    return;
  const int before = text.PreviousText(mark);
  if (before < start || !IsWordChar(text.At(before)) || IsOfAbbreviation(text, mark)) return;
  const CDocHandle first(block.start());
  block.Set(first, {first.GetDocument(), first.GetParagraph(), mark});
}

std::optional<MarkedFor> WidenBlock(EditSession& edit) {
  Stretch marked{edit.block.start(), edit.block.end()};
  if (!edit.block.IsInOneParagraph() || marked.start.IsBeforeParagraphStart()) {
    edit.Refuse(str::kTextGlobalSpansParagraphs);
    return {};
  }
  LeaveOutLastMark(edit.block);
  marked.end = edit.block.end();
  CDocHandle first(marked.start), last(marked.end);
  first.SkipToTextChar();
  last.MoveChars(-1);
  const std::optional<Translations> touched = FindTranslations(marked);
  // Typed words are stored behind the strokes of another word, which nobody wants to redefine.
  if (!touched || first.GetStrokeCount() == 0 || IsTypedAt(first)) return MarkedFor::kTextGlobal;
  if (!IsTypedAt(last)) marked = StretchOf(edit.document(), touched->first, touched->last);
  Mark(edit, marked);
  return MarkedFor::kStenoGlobal;
}

}  // namespace

DixEntry ReadAsEntry(const Stretch& stretch) {
  DixEntry entry;
  entry.text = ReadText(stretch);
  const bool has_no_strokes =
      stretch.start.paragraph() == stretch.end.paragraph() && stretch.start.GetStrokeCount() == 0;
  const std::optional<Translations> touched = FindTranslations(stretch);
  if (!touched || has_no_strokes) return entry;
  for (std::optional<Translation> each = touched->first; each; each = NextTranslation(*each)) {
    AppendStrokes(*each, entry);
    if (*each == touched->last) break;
  }
  return entry;
}

DixEntry GetBlockAsDictEntry(const EditSession& edit) {
  constexpr std::string_view kBlanks = " \t\r\n\x10";
  const std::optional<Stretch> stretch = edit.block.IsEmpty()
                                             ? GetTranslationAtCursor(edit)
                                             : Stretch{edit.block.start(), edit.block.end()};
  if (!stretch) return {};
  DixEntry entry = ReadAsEntry(*stretch);
  if (StrokeCount(entry.key) > kMostStrokes) return {};
  entry.text.erase(entry.text.find_last_not_of(kBlanks) + 1);
  entry.text.erase(0, entry.text.find_first_not_of(kBlanks));
  entry.text = WithLockSpaceCommands(std::move(entry.text));
  return entry;
}

std::string WithoutSentenceCapital(std::string text, const CDocHandle& start) {
  if (text.size() < 2 || !IsSentenceStart(start)) return text;
  const std::string word = text.substr(0, text.find_first_of(" ,.{"));
  if (!IsUpperLetter(text[1]) && !KeepsCapitalization(word)) text[0] = ToLowerChar(text[0]);
  return text;
}

std::string ReadMarkedWords(const EditSession& edit) {
  std::string text = GetBlockAsDictEntry(edit).text;
  return edit.block.IsEmpty() ? text : WithoutSentenceCapital(text, edit.block.start());
}

std::optional<Stretch> GetTranslationAtCursor(const EditSession& edit) {
  if (edit.cursor.GetStrokeCount() == 0) return {};
  const auto translation =
      FindVisible(edit.document(), TranslationAt(edit.cursor), PreviousTranslation);
  if (!translation) return {};
  return StretchOf(edit.document(), *translation, *translation);
}

std::optional<MarkedFor> MarkForGlobal(EditSession& edit) {
  // Words that wait would get into the one that is marked in front of them.
  if (edit.cursor.IsLastParagraph()) edit.TakeInWaitingWords();
  if (!edit.block.IsEmpty()) return WidenBlock(edit);
  const std::optional<Stretch> translation = GetTranslationAtCursor(edit);
  if (!translation || HasNoStrokeBehind(edit.cursor)) {
    edit.Refuse(str::kNoStenoTracking);
    return {};
  }
  Mark(edit, *translation);
  return MarkedFor::kStenoGlobal;
}

void MoveBlockEdge(EditSession& edit, BlockEdge edge, bool later) {
  if (edit.block.IsEmpty()) return;
  if (edit.cursor.IsLastParagraph()) edit.TakeInWaitingWords();
  std::optional<Translations> marked = FindTranslations({edit.block.start(), edit.block.end()});
  if (!marked) return;
  const auto step = later ? NextTranslation : PreviousTranslation;
  Translation& moved = edge == BlockEdge::kStart ? marked->first : marked->last;
  const std::optional<Translation> reached = FindVisible(edit.document(), step(moved), step);
  if (!reached) return;
  moved = *reached;
  if (IsBefore(marked->last, marked->first)) return;
  Mark(edit, StretchOf(edit.document(), marked->first, marked->last));
}

void ReverseTranslate(EditSession& edit) {
  if (edit.cursor.IsAtDocumentEnd()) edit.TakeInWaitingWords();
  const bool is_first = edit.cursor.IsFirstParagraph() && edit.cursor.IsBeforeParagraphStart();
  if (is_first || HasNoStrokeBehind(edit.cursor)) return;
  std::optional<Stretch> translation = GetTranslationAtCursor(edit);
  if (!translation) return;
  const DixEntry entry = ReadAsEntry(*translation);
  if (entry.key.empty()) return;
  const Replacement untranslates = AsUntranslates(entry);
  edit.Change([&] {
    ReplaceTranslated(*translation, untranslates);
    CDocHandle& at = translation->end;
    const std::optional<Translation> last = TranslationBefore(at);
    if (last && last->paragraph == at.paragraph()) at.SetCharIndex(std::max(last->start, 0));
    edit.PlaceCursor(at);
  });
}

}  // namespace quorvex
