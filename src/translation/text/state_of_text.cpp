#include "translation/text/state_of_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/translation_moves.h"
#include "settings/user_set.h"
#include "translation/entries/entry_command.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kClosingMarks = u")]\"'\u2019\u201D";
constexpr std::u16string_view kOpeners = u"([\u2018\u201C-/";

bool IsColloquy(int base) { return base == kPghSpeaker || base == kPghParenthetical; }

/// Reads who has asked the questions, and whether anybody has spoken since his by-line.
void ReadExaminer(CDocHandle at, TranState& state) {
  const CEngDoc& document = at.GetDocument();
  const DocumentSettings& settings = document.user().settings.document;
  do {
    if (at.IsPrintCommand()) continue;
    const int format = at.GetParagraphFormat();
    if (format == settings.sq_by_pgh || format == settings.qs_by_pgh) {
      // Behind a by-line within the label, the question itself may name others.
      for (const std::u16string& text : {at.GetLabelText(), at.GetParagraphText()}) {
        state.question_examiner = FindSpeakerInByLine(document, text);
        if (!state.question_examiner.empty()) return;
      }
    }
    state.speaker_seen |= IsColloquy(at.GetFormatDefinition().base);
  } while (at.StepParagraph(false, false));
}

/// Whether the character was written by a stroke of its own, or by the program. The period of "Mr."
/// was written with its word, so it ends no sentence.
bool StandsForItself(const CParagraph& paragraph, int index) {
  return (index > 0 && !paragraph.text().IsTextAt(index - 1)) ||
         paragraph.GetRunAttributesAt(index).type == kAutoText;
}

bool HasOpenQuote(const CParagraph& paragraph) {
  return std::ranges::count(paragraph.GetPlainText(), u'"') % 2 != 0;
}

/// Whether the next word joins the last one, as it does behind "re^". Only the entry tells.
bool EndsInPrefix(CDocHandle end) {
  const SourceEntries* const entries = end.GetDocument().Find<SourceEntries>();
  end.SetIndex(end.GetParagraph().GetTextLength());
  const int last = end.GetParagraph().text().PreviousText(end.index());
  const bool is_written = IsStrokeText(end.GetParagraph().GetRunAttributesAt(last).type);
  const TextSteno steno = GetSteno(end);
  if (!entries || !is_written || steno.keys.empty()) return false;
  const SourceEntry* const entry = entries->FindLongest(steno.keys, steno.layout);
  return entry && entry->key == steno.keys && entry->text.ends_with("^}");
}

}  // namespace

void ReadNextParagraph(CDocHandle at, TranState& state) {
  if (const int next = FindContinuationFormat(at); next != kFixedFormat) state.next_format = next;
  do {
    const int base = at.GetFormatDefinition().base;
    if (at.IsPrintCommand() || (base != kPghQuestion && !IsColloquy(base))) continue;
    state.after_colloquy = base != kPghQuestion;
    return;
  } while (at.StepParagraph(false, false));
}

bool AwaitsWords(const CDocHandle& end) { return IsOneOf(end.GetPreviousChar(), u" ,:"); }

bool BeginsSentence(CDocHandle at) {
  while (at.GetFormatDefinition().base == kPghFixed && at.StepParagraph(false, false)) {
    at.MoveToParagraphEnd();
    if (!at.GetParagraphText().empty()) return ReadLastUnit(at).capitalize_next;
  }
  return true;
}

CTranEntry ReadLastUnit(const CDocHandle& end, int blanks) {
  const CParagraph& paragraph = end.GetParagraph();
  const CodedText& text = paragraph.text();
  int last = text.PreviousText(text.size());
  CTranEntry unit;
  unit.code = TranCode::kText;
  if (last == -1) {
    unit.separator.clear();
    unit.capitalize_next = BeginsSentence(end);
    return unit;
  }
  if (blanks > 0) {
    unit.separator.assign(static_cast<std::size_t>(blanks), ' ');
    unit.capitalize_next = blanks == 2;
    return unit;
  }
  const bool has_blank = IsSpaceOrLockspace(text.At(last));
  const bool opens_quote = text.At(last) == u'"' && HasOpenQuote(paragraph);
  while (text.At(last) == u' ' && text.PreviousText(last) != -1) last = text.PreviousText(last);
  const bool opens = opens_quote || kOpeners.find(text.At(last)) != kOpeners.npos;
  while (text.PreviousText(last) != -1 && kClosingMarks.find(text.At(last)) != kClosingMarks.npos) {
    last = text.PreviousText(last);
  }
  if (std::u16string_view(u".?!:;,").find(text.At(last)) != std::u16string_view::npos) {
    const std::string mark(1, static_cast<char>(text.At(last)));
    if (StandsForItself(paragraph, last)) {
      EntryPieces pieces('{' + mark + '}', end.GetDocument().user());
      if (const auto piece = pieces.Next()) {
        unit = ReadEntryCommand(piece->text, end.GetDocument());
      }
    } else {
      unit.capitalize_next = std::string_view(".?!").find(mark) != std::string_view::npos;
    }
  }
  if (opens || has_blank || EndsInPrefix(end)) unit.separator.clear();
  return unit;
}

TranState ReadStateOfText(const CDocHandle& end) {
  const CEngDoc& document = end.GetDocument();
  TranState state = TranState::AtStart(document.user());
  const bool is_new = !document.GetFirstParagraph().Next() && end.GetParagraphText().empty() &&
                      end.GetParagraphStrokes() == 0;
  if (!is_new) {
    // An entry may have included it. What somebody has typed there awaits his own words.
    const bool is_open = AwaitsWords(end) && !IsTypedText(LetterBefore(end).GetTextType());
    if (end.GetParagraphStrokes() > 0 || is_open) state.aside = end.GetParagraphId();
    ReadNextParagraph(end, state);
    ReadExaminer(end, state);
  }
  const std::u16string text = end.GetParagraphText();
  if (text.empty() || end.IsPrintCommand()) {
    state.previous.code = TranCode::kParagraph;
    state.previous.space_after = false;
    if (text.empty()) state.previous.separator.clear();
    state.SetSentenceBegins(!text.empty() || BeginsSentence(end));
    return state;
  }
  state.previous = ReadLastUnit(end);
  state.sentence_begins = state.previous.capitalize_next;
  if (HasOpenQuote(end.GetParagraph())) state.open_toggles = "\"";
  return state;
}

}  // namespace quorvex
