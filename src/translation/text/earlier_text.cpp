#include "translation/text/earlier_text.h"

#include <algorithm>
#include <ranges>
#include <vector>

#include "core/text/chars.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/change_scope.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/entry_names.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/stroke_order.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/entries/entry_command.h"
#include "translation/text/state_of_text.h"
#include "translation/tran_info.h"

namespace quorvex {

namespace {

/// Where the strokes code of the last translation stands; -1 when the paragraph began with it.
int FindLastTranslation(const CodedText& text) {
  int last = -1;
  for (int at = text.FindCode(0, kStrokesCode); at != -1;
       at = text.FindCode(at + 1, kStrokesCode)) {
    last = at;
  }
  return last;
}

struct TypedWord {
  int start;
  int letter;  ///< the first one, behind the blanks
  int end;
};

/// The words behind an index that somebody has typed, as opposed to letters typed into a word. Each
/// begins with the blanks before it, and those at the end of the text belong to the last one. So
/// does the mark that has closed its sentence, but not that of the entry: "cat{.}".
std::vector<TypedWord> FindTypedWords(const CParagraph& paragraph, int from) {
  std::vector<TypedWord> words;
  const CodedText& text = paragraph.text();
  bool is_typed = false;
  for (int i = text.SkipCodes(from); i < text.size();) {
    const int start = i;
    while (i < text.size() && IsSpaceOrLockspace(text.At(i))) i = text.NextText(i);
    if (i == text.size()) {
      if (is_typed && text.SkipCodes(words.back().end) == start) words.back().end = i;
      break;
    }
    is_typed = true;
    const int letter = i;
    int end = i;
    for (; i < text.size() && !IsSpaceOrLockspace(text.At(i)); i = text.NextText(i)) {
      const int type = paragraph.GetRunAttributesAt(i).type;
      const bool is_own = IsTypedText(type) || (type == kAutoText && i > letter);
      const bool is_mark_of_entry = !is_own && i > letter && !IsWordChar(text.At(i));
      is_typed &= is_own || is_mark_of_entry;
      if (is_own) end = i + static_cast<int>(text.CharacterAt(i).size());
    }
    if (is_typed) words.push_back({start, letter, end});
  }
  return words;
}

/// Erases what stands behind an index, but leaves these words where they are: somebody may be
/// typing on in one of them.
void EraseAllBut(std::vector<TypedWord> words, const CDocHandle& at, int from) {
  CParagraph& paragraph = at.GetParagraph();
  if (words.empty()) return paragraph.EraseText(from, CParagraph::kEverything);
  const CodedText& text = paragraph.text();
  const int type = paragraph.GetRunAttributesAt(words.front().letter).type;
  const int before = text.PreviousText(from);
  if (before == -1 || IsSpaceOrLockspace(text.At(before)))
    words.front().start = words.front().letter;
  int end = text.size();
  for (const TypedWord& word : std::views::reverse(words)) {
    paragraph.EraseText(word.end, end - word.end);
    end = word.start;
  }
  paragraph.EraseText(from, end - from);
  CDocHandle start(at.GetDocument(), paragraph, from);
  RemoveRunCodes(start, at, kTypeCode);
  if (start.GetTextType() != type) InsertTypeCode(start, type);
}

void Uncount(CTranInfo& stage, DocInfoKey key) {
  if (stage.position().GetDocument().GetInfoInt(key) > 0) stage.AdjustDocCounter(key, -1);
}

/// Takes back what was counted when a run of this type was written.
void UncountRun(CTranInfo& stage, int type) {
  if (type == kUntranslated) Uncount(stage, DocInfoKey::kUntranslated);
  if (type == kConflict || type == kAutoSelected) Uncount(stage, DocInfoKey::kConflicts);
  if (type == kAutoSelected) Uncount(stage, DocInfoKey::kConflictsSelected);
}

/// Takes back the paragraphs that the last translation has begun behind its strokes. False, and
/// nothing changes, when somebody has typed into them or no stroke has begun them.
bool TakeBackLaterParagraphs(OutputWriter& writer) {
  CDocHandle& at = writer.at();
  CParagraph* first = at.paragraph();
  while (IsBegunWithinEntry(*first)) {
    if (!FindTypedWords(*first, 0).empty()) return false;
    first = first->Previous();
  }
  const int translation = FindLastTranslation(first->text());
  if (translation == -1 && first->GetStrokes() == 0) return false;
  if (at.paragraph() != first) writer.lines().Prepare(*first, std::max(translation, 0));
  while (at.paragraph() != first) {
    at.GetParagraph().EraseText(0, CParagraph::kEverything);
    JoinWithPreviousParagraph(at);
    at.MoveToParagraphEnd();
  }
  return true;
}

std::optional<int> TakeBackTranslation(CTranInfo& stage, OutputWriter& writer, TranState& state) {
  CDocHandle& at = writer.at();
  const CParagraph* const last = at.paragraph();
  if (!TakeBackLaterParagraphs(writer)) return {};
  const int strokes = at.GetStrokeRange().count;
  if (strokes == 0) return {};

  const int translation = FindLastTranslation(at.GetParagraph().text());
  const std::vector<TypedWord> typed = FindTypedWords(at.GetParagraph(), std::max(translation, 0));
  if (translation == -1 && !typed.empty()) return {};
  writer.BeforeChange(std::max(translation, 0));
  Uncount(stage, DocInfoKey::kEntries);
  CParagraph& paragraph = at.GetParagraph();
  for (int i = std::max(translation, 0); i != -1 && i < paragraph.GetTextLength();) {
    i = paragraph.text().FindCode(i, kTypeCode);
    if (i == -1) break;
    UncountRun(stage, ReadCode(paragraph.GetText(), static_cast<std::size_t>(i)).value);
    ++i;
  }
  EraseAllBut(typed, at, std::max(translation, 0));
  if (translation == -1) {
    // The strokes began the paragraph, which goes with them.
    paragraph.SetStrokes(0);
    if (!paragraph.Previous()) {
      ApplyFormat(at, at.GetDocument().user().settings.document.default_pgh);
    } else {
      JoinWithPreviousParagraph(at);
      at.MoveToParagraphEnd();
      while (!at.IsAtParagraphTextStart() &&
             at.GetParagraph().GetRunAttributesAt(at.index() - 1).type == kAutoText) {
        writer.EraseChar();
      }
    }
  }
  at.MoveToParagraphEnd();
  int blanks = 0;
  while (typed.empty() && !at.IsAtParagraphTextStart() &&
         IsSpaceOrLockspace(at.GetPreviousChar())) {
    writer.EraseChar();
    ++blanks;
  }
  state.GoOnBehind(ReadLastUnit(at, blanks));
  state.number_format = CTranEntry::kNoNumberFormat;
  state.number_style = 0;
  const TranState text = ReadStateOfText(at);
  state.closing_mark = text.closing_mark;
  state.sentence = text.sentence;
  state.question = text.question;
  state.topic = text.topic;
  state.date = text.date;
  if (at.paragraph() != last || translation == -1) {
    state.next_format = text.next_format;
    state.aside = text.aside;
    state.after_colloquy = text.after_colloquy;
    state.speaker_seen = text.speaker_seen;
    state.question_examiner = text.question_examiner;
  }
  return strokes;
}

/// Whether the text ends with an article that was chosen for the word behind it.
bool EndsWithChosenArticle(const CDocHandle& end) {
  const CParagraph& paragraph = end.GetParagraph();
  const int last = paragraph.text().PreviousText(end.index());
  if (last == -1 || paragraph.GetRunAttributesAt(last).type != kAutoSelected) return false;
  const std::u16string word = ToLowerW(GetWordBefore(end));
  return word == u"a" || word == u"an";
}

/// Whether nobody has given the paragraph another speaker, format or font than this command does.
bool LooksAsBegun(const CEngDoc& document, const CParagraph& paragraph, const CTranEntry& command) {
  const ParagraphAttributes& is = paragraph.attributes();
  if (is.font != 0 || is.label_font != 0 || is.print_command != 0) return false;
  const std::u16string name = ToLowerW(WithNamesOfLabels(document, command.text));
  const std::u16string label = ToLowerW(GetLabelText(document, paragraph));
  if (!name.empty()) return label.find(name) != label.npos;
  return is.format == command.paragraph_format &&
         is.label == document.GetPghFormat(is.format).label;
}

/// The command that an entry consists of, if that begins a paragraph and does nothing else.
std::optional<CTranEntry> ReadParagraphCommand(const std::string& entry, const CEngDoc& document) {
  EntryPieces pieces(entry, document.user());
  const std::optional<EntryPiece> only = pieces.Next();
  if (!only || !only->is_command || pieces.Next()) return {};
  CTranEntry command = ReadEntryCommand(only->text, document);
  return command.IsParagraph() ? std::optional(std::move(command)) : std::nullopt;
}

/// What the text ends with that waits for the next word, now that the last one is gone: an article
/// that was chosen for that, or whoever has begun to speak.
std::vector<TranslatedEntry> FindWaitingEntries(const CDocHandle& end) {
  const CEngDoc& document = end.GetDocument();
  const CParagraph& paragraph = end.GetParagraph();
  const StrokeRange strokes = end.GetStrokeRange();
  std::vector<TranslatedEntry> waiting;
  int next = strokes.first;
  const auto add = [&](const std::string& text, int count) {
    next += count;
    const ParagraphUnit last = paragraph.GetStrokeUnit(next - 1);
    waiting.push_back({.text = text, .time = {last.time, last.milliseconds}, .strokes = count});
  };
  if (EndsWithChosenArticle(end)) add("\\a\\an", strokes.count);
  const SourceEntries* const entries = document.Find<SourceEntries>();
  if (end.GetParagraphLength() > 0 || paragraph.GetStrokes() == 0 || !entries) return waiting;
  TextSteno steno = GetSteno(end);
  std::optional<CTranEntry> command;
  while (!steno.keys.empty()) {
    const SourceEntry* const entry = entries->FindLongest(steno.keys, steno.layout);
    command = entry ? ReadParagraphCommand(entry->text, document) : std::nullopt;
    if (!command) return {};
    std::string text = entry->text;
    ReplaceSpeakerLabels(document, text);
    add(text, static_cast<int>(StrokeCount(entry->key)));
    steno.keys.erase(0, entry->key.size());
  }
  if (command && !LooksAsBegun(document, paragraph, *command)) waiting.clear();
  return waiting;
}

}  // namespace

bool IsBegunWithinEntry(const CParagraph& paragraph) {
  const bool has_strokes =
      paragraph.GetStrokes() != 0 || FindLastTranslation(paragraph.text()) != -1;
  return !has_strokes && FindBeginning(paragraph).paragraph != nullptr;
}

std::optional<int> TakeBackEarlierText(CTranInfo& stage, OutputWriter& writer, TranState& state) {
  const std::optional<int> strokes = TakeBackTranslation(stage, writer, state);
  const CDocHandle& at = writer.at();
  if (!strokes) return strokes;
  std::vector<TranslatedEntry> waiting = FindWaitingEntries(at);
  // Whoever has begun to speak would take the place of one whose words somebody has deleted.
  const CParagraph* const before = at.GetParagraph().Previous();
  if (before && HoldsOnlyClosingMark(*before)) waiting.clear();
  // Only of a paragraph without words does the label tell who has it.
  const AirMark label = at.GetParagraph().air().label();
  const bool has_mark = at.GetParagraphLength() == 0 && label != AirMark::kUnknown;
  if (waiting.empty() || !TakeBackEarlierText(stage, writer, state)) return strokes;
  const EarlierAirMark mark(at.GetDocument(), has_mark ? label : at.GetDocument().GetAirMark());
  for (const TranslatedEntry& entry : waiting) stage.ApplyEntry(entry);
  return strokes;
}

}  // namespace quorvex
