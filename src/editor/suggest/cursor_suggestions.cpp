#include "editor/suggest/cursor_suggestions.h"

#include <algorithm>

#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/job/edit_time.h"
#include "document/job/marks_of_strokes.h"
#include "document/model/redaction.h"
#include "editor/dictionary/marked_entry.h"
#include "editor/edit_session.h"
#include "editor/listening/dictated_words.h"
#include "editor/suggest/conflict_choice.h"
#include "editor/suggest/word_in_text.h"
#include "suggest/list/cursor_menu.h"
#include "suggest/number_words.h"
#include "suggest/word_context.h"
#include "translation/ardelis/ardelis.h"
#include "translation/globals/entry_destination.h"
#include "translation/globals/scratch_transcript.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"

namespace quorvex {
namespace {

std::string WithPlainBlanks(std::u16string text) {
  std::ranges::replace(text, kLockSpace, u' ');
  return WStringToStdString(text);
}

/// Whether the text can be changed by suggestions. They are made in the code page, where other
/// letters would be lost.
bool CanBeReworked(const std::u16string& text) {
  return StdStringToWString(WStringToStdString(text)) == text;
}

std::optional<WordSituation> ReadWord(const CDocHandle& cursor) {
  const std::optional<WordInText> word = WordInText::At(cursor);
  if (!word || !CanBeReworked(word->text)) return {};
  WordSituation at{.word = WStringToStdString(word->text)};
  at.at_text_start = word->start.IsAtParagraphTextStart();
  if (const std::optional<WordInText> previous = word->Previous()) {
    at.previous = WStringToStdString(ToLowerW(previous->text));
    at.gap_before = WithPlainBlanks(previous->GapTo(*word));
  }
  if (const std::optional<WordInText> next = word->Next()) {
    at.next = WStringToStdString(next->text);
    at.next_is_adjacent = WithPlainBlanks(word->GapTo(*next)) == " ";
    const StrokeRange strokes = word->start.GetStrokeRange();
    at.shares_entry = strokes.count > 0 && strokes == next->start.GetStrokeRange();
  }
  at.is_hidden = HidesRedacted(cursor.GetDocument()) && cursor.GetTextType() == kRedactedText;
  const NumberWords number = MarkNumberWords(cursor);
  if (CanBeReworked(number.GetText())) at.number = WStringToStdString(number.GetText());
  at.number_at_text_start = number.start.IsAtParagraphTextStart();
  return at;
}

/// Reads the strokes of the word at the cursor and of those behind it, up to a corrected one.
void ReadStrokes(const EditSession& edit, CursorSituation& at) {
  constexpr std::size_t kMostStrokes = 6;
  const std::optional<Stretch> own = GetTranslationAtCursor(edit);
  const std::optional<Translation> first = own ? TranslationAt(own->start) : std::nullopt;
  if (!first || first->paragraph != edit.cursor.paragraph() || first->BeginsParagraph()) return;
  at.strokes.text = GetBlockAsDictEntry(edit).text;
  for (auto each = first; each && each->paragraph == first->paragraph;
       each = NextTranslation(*each)) {
    const bool is_beyond = StrokeCount(at.strokes.key) + each->strokes.count > kMostStrokes;
    if (each != first && (is_beyond || IsCorrectedByHand(edit.document(), *first, *each))) break;
    AppendStrokes(*each, at.strokes);
    at.untranslate_in_reach |=
        HoldsTextType(StretchOf(edit.document(), *each, *each), kUntranslated);
    at.translation_ends.push_back(static_cast<int>(StrokeCount(at.strokes.key)));
  }
}

void ReadParagraph(const CDocHandle& cursor, CursorSituation& at) {
  const CParagraph& paragraph = cursor.GetParagraph();
  at.before_start = cursor.IsBeforeParagraphStart();
  at.at_text_start = cursor.IsAtParagraphTextStart();
  at.at_paragraph_end = cursor.IsAtParagraphEnd();
  at.format = paragraph.GetFormat();
  at.format_base = cursor.GetFormatDefinition().base;
  if (paragraph.Previous()) at.previous_format = paragraph.Previous()->GetFormat();
  if (paragraph.Next()) at.next_format = paragraph.Next()->GetFormat();
  if (at.before_start || at.at_paragraph_end) return;
  at.text_type = cursor.GetTextType();
  if (at.text_type == kEditedText && !IsTypedAt(cursor)) at.text_type = kPlainText;
  at.character = cursor.GetChar();
  at.next_character = cursor.GetCharAt(paragraph.text().NextText(cursor.index()));
}

CursorSituation ReadSituation(const EditSession& edit, CDixDoc* main_dictionary) {
  const CEngDoc& document = edit.document();
  const CTranThread* const session = GetTranslationSession(document);
  CursorSituation at{
      .is_empty_document =
          document.GetParagraphCount() == 1 && document.GetFirstParagraph().GetPlainText().empty(),
      .is_live = session && session->IsRunning() && session->mode() == TranslationMode::kRealtime,
      .has_voice = HasVoiceData(document),
      .type_in_active = edit.typing.plain,
      .types_in_word = edit.typing.in_word};
  for (const SpeakerEntry& speaker : document.header().speakers)
    at.speakers.push_back(speaker.current);
  if (!edit.block.IsEmpty() && !edit.typing.in_word) {
    at.block = GetBlockAsDictEntry(edit);
    // Typed words are stored behind the strokes of another word, which isn't the marked one.
    const Stretch marked{edit.block.start(), edit.block.end()};
    if (HoldsTyped(marked)) at.block->key.clear();
    if (!CanBeReworked(GetBlockText(edit.block))) at.block->text.clear();
    at.block_in_one_paragraph =
        edit.block.IsInOneParagraph() && !edit.block.start().IsBeforeParagraphStart();
    at.block_is_hidden = (HidesRedacted(document) && HoldsRedacted(marked.start, marked.end)) ||
                         HoldsTextOffAir(marked.start, marked.end);
    return at;
  }
  ReadParagraph(edit.cursor, at);
  at.conflict_choices = GetConflictChoices(edit, main_dictionary);
  // No word suggestions for a print command or for the alternatives of an undecided conflict.
  if (edit.cursor.IsPrintCommand() || at.text_type == kConflict) return at;
  at.word = ReadWord(edit.cursor);
  ReadStrokes(edit, at);
  return at;
}

/// Replaces commands in the labels of entries and choices by what they do to the text, as the
/// translator would write it.
void ShowAsWritten(SuggestionList& list, CEngDoc& document) {
  for (int i = 0; i < list.GetCount(); ++i) {
    const SuggestionItem& item = list.items()[static_cast<std::size_t>(i)];
    const bool is_choice = item.code == SuggestionList::kChoice;
    if (!is_choice && item.code != SuggestionList::kEntry) continue;
    const std::string entry = is_choice ? WStringToStdString(item.value) : item.entry.text;
    const std::size_t at = item.label.find(StdStringToWString(entry));
    if (entry.empty() || at == std::u16string::npos) continue;
    std::u16string label = item.label;
    label.replace(at, entry.size(), StdStringToWString(ReadAsWritten(document, entry)));
    list.SetLabel(i, std::move(label));
  }
}

/// Other words that the dictation may have meant, without the one that stands there already.
std::vector<std::string> FindOtherReadings(const Stretch& place) {
  std::vector<std::string> readings = RequestSpeechChoices(place);
  if (readings.empty()) return readings;
  const std::string present = ToLowerCase(TrimBlanks(ReadAsEntry(place).text));
  std::erase_if(readings, [&](const std::string& each) { return ToLowerCase(each) == present; });
  return readings;
}

}  // namespace

void SuggestAtCursor(SuggestionList& list, const EditSession& edit, CDixDoc* main_dictionary,
                     const RecentWork& recent) {
  CEngDoc& document = edit.document();
  if (edit.cursor.IsAtDocumentEnd() && document.IsRealtimeAttached() && edit.block.IsEmpty()) {
    return list.Clear();
  }
  std::vector<std::string> names = GetJobDictionaryNames(&document);
  names.resize(list.job_dictionary_names.size());
  std::ranges::transform(names, list.job_dictionary_names.begin(), GetFileBaseName);

  UntranAnalyzer analyzer = MakeUntranAnalyzer(edit.user(), main_dictionary);
  analyzer.SetDocument(document);
  std::vector<std::string> speech_alternates;
  if (const std::optional<Stretch> place = edit.block.IsEmpty()
                                               ? GetTranslationAtCursor(edit)
                                               : Stretch{edit.block.start(), edit.block.end()}) {
    speech_alternates = FindOtherReadings(*place);
    analyzer.SetContext(GetContextBeforeBlock(place->start), GetContextAfterBlock(place->end));
  }
  CursorSituation at = ReadSituation(edit, main_dictionary);
  if (!at.IsTypedText()) at.speech_alternates = std::move(speech_alternates);
  at.cursor_jumped = recent.cursor_jumped;
  at.has_searched = recent.has_searched;
  at.is_playing = recent.is_playing;
  AnalyseCursor(list, at, edit.user(), analyzer);
  ShowAsWritten(list, document);
}

}  // namespace quorvex
