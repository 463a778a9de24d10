#include "translation/text/state_of_text.h"

#include <algorithm>
#include <utility>

#include "core/language/sentence_end.h"
#include "core/language/word_class.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/said_words.h"
#include "document/model/translation_moves.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/entries/entry_command.h"
#include "translation/text/open_marks.h"
#include "translation/text/said_dates.h"

namespace quorvex {

namespace {

bool IsColloquy(int base) { return base == kPghSpeaker || base == kPghParenthetical; }

}  // namespace

std::string ReadByLine(const CEngDoc& document, const CParagraph& paragraph) {
  const DocumentSettings& settings = document.user().settings.document;
  const int format = paragraph.GetFormat();
  if (format != settings.sq_by_pgh && format != settings.qs_by_pgh) return {};
  // Behind a by-line within the label, the question itself may name others.
  const std::u16string label = GetLabelText(document, paragraph);
  if (std::string name = FindSpeakerInByLine(document, label); !name.empty()) return name;
  if (std::string name = FindUnlistedInByLine(document, label); !name.empty()) return name;
  return FindSpeakerInByLine(document, paragraph.GetPlainText());
}

namespace {

/// What the entry that has written the text before the position wants of the next word: "re^" joins
/// it, "Mr." may ask for a name, and "No." for nothing. None where no entry has written it itself.
std::optional<CTranEntry> ReadEndOfEntry(CDocHandle end) {
  const CEngDoc& document = end.GetDocument();
  const SourceEntries* const entries = document.Find<SourceEntries>();
  const int last = end.GetParagraph().text().PreviousText(end.index());
  const int type = end.GetParagraph().GetRunAttributesAt(last).type;
  const bool is_written = IsStrokeText(type) && type != kUntranslated;
  const TextSteno steno = GetSteno(end);
  if (!entries || !is_written || steno.keys.empty()) return {};
  const SourceEntry* const entry = entries->FindLongest(steno.keys, steno.layout);
  if (!entry || entry->key != steno.keys) return {};
  EntryPieces pieces(entry->text, document.user());
  EntryPiece last_piece;
  while (std::optional<EntryPiece> piece = pieces.Next()) last_piece = std::move(*piece);
  if (!last_piece.is_command) return CTranEntry{.code = TranCode::kText};
  const CTranEntry unit = ReadEntryCommand(last_piece.text, document);
  // Somebody has joined a paragraph that it has begun, and that says nothing of the text before it.
  return unit.IsInclusion() || unit.IsParagraph() ? std::nullopt : std::optional(unit);
}

/// Whether strokes have spelled the last word letter by letter. Somebody may have typed some.
bool IsBeingSpelled(CDocHandle end) {
  for (CDocHandle last = LetterBefore(end);
       IsTypedText(last.GetTextType()) && IsLetter(last.GetChar()); last = LetterBefore(end)) {
    end = last;
  }
  const std::optional<CTranEntry> written = ReadEndOfEntry(end);
  return written && written->code == TranCode::kGlue;
}

}  // namespace

std::string ReadLastWord(const CDocHandle& end) {
  if (end.GetPreviousChar() != u'.') return WStringToStdString(GetWordBefore(end));
  const std::u16string text = end.GetParagraphText();
  return WStringToStdString(text.substr(text.find_last_of({u' ', kLockSpace}) + 1));
}

void FollowSaidWords(const CDocHandle& at, TranState& state) {
  const CEngDoc& document = at.GetDocument();
  bool has_end_mark = false;  // of its own
  const auto follow = [&](TranCode code, std::string text = {}) {
    CTranEntry word;
    word.code = code;
    word.text = std::move(text);
    state.question = FollowQuestion(state, word);
    state.topic = FollowTopic(state, word);
    state.date = FollowDate(state, word);
    if (code != TranCode::kText && code != TranCode::kCommaMark) {
      state.closing_mark.clear();
      state.sentence = 0;
    } else if (code == TranCode::kText && has_end_mark && state.closing_mark.empty()) {
      state.closing_mark = FollowSentence(word.text, GuessWordClass(word.text), state.sentence);
    }
    state.previous = std::move(word);
  };
  const auto read = [&](const CParagraph& paragraph) {
    has_end_mark = document.GetPghFormat(paragraph.GetFormat()).flags & kPghAutoPunctuate;
    const bool is_last = &paragraph == at.paragraph();
    ForEachSaidWord(paragraph, is_last ? at.index() : paragraph.GetTextLength(),
                    [&](const std::string& word, char16_t mark) {
                      follow(TranCode::kText, word);
                      if (mark == u',') follow(TranCode::kCommaMark, ",");
                      if (IsOneOf(mark, u".?!")) follow(TranCode::kTerminalMark);
                    });
  };
  // An answer may tell what was asked for.
  if (const CParagraph* const before = at.GetParagraph().Previous()) {
    read(*before);
    follow(TranCode::kParagraph);
  }
  read(at.GetParagraph());
}

SpeakersInText ReadSpeakers(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  const TranState start = TranState::AtStart(document.user());
  SpeakersInText speakers{start.next_format, start.after_colloquy};
  const int next = FindContinuationFormat(at);
  if (next != kFixedFormat) speakers.next_format = next;
  bool is_known = false;
  const CParagraph* each = at.paragraph();
  for (; each && !(is_known && !speakers.examiner.empty()); each = each->Previous()) {
    if (each->IsPrintCommand()) continue;
    if (speakers.examiner.empty()) speakers.examiner = ReadByLine(document, *each);
    const int base = GetFormatDefinition(document, *each).base;
    if (!is_known && (base == kPghQuestion || IsColloquy(base))) {
      speakers.after_colloquy = base != kPghQuestion;
      speakers.speaker_seen = speakers.after_colloquy && speakers.examiner.empty();
      is_known = true;
    }
  }
  return speakers;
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
  const std::string letter(1, static_cast<char>(text.At(last)));
  const bool opens_quote = IsOneOf(text.At(last), u"\"'") && HasOpenMark(end, letter, letter);
  while (text.At(last) == u' ' && text.PreviousText(last) != -1) last = text.PreviousText(last);
  const int before = text.PreviousText(last);
  const bool is_dash = text.At(last) == u'-' && before != -1 && text.At(before) == u'-';
  const bool is_steno = paragraph.GetRunAttributesAt(last).type == kUntranslated;  // as in "KAT-"
  const bool is_opener = IsOpeningBracket(text.At(last)) || IsOpeningQuote(text.At(last)) ||
                         IsOneOf(text.At(last), u"-/");
  const bool opens = opens_quote || (is_opener && !is_dash && !is_steno);
  last = FindEndOfSentence(text, text.NextText(last));
  CDocHandle text_end = end;
  text_end.SetIndex(text.size());
  const std::optional<CTranEntry> written = ReadEndOfEntry(text_end);
  if (std::u16string_view(u".?!:;,").find(text.At(last)) != std::u16string_view::npos) {
    const std::string mark(1, static_cast<char>(text.At(last)));
    if (StandsForItself(paragraph, last)) {
      EntryPieces pieces('{' + mark + '}', end.GetDocument().user());
      if (const auto piece = pieces.Next()) {
        unit = ReadEntryCommand(piece->text, end.GetDocument());
      }
    } else if (written) {
      unit = *written;
    } else {
      unit.capitalize_next = std::string_view(".?!").find(mark) != std::string_view::npos &&
                             !IsOfNumberSign(paragraph, last) && !IsOfAbbreviation(text, last);
    }
  }
  if (IsBeingSpelled(text_end)) {
    unit.code = TranCode::kGlue;
    unit.glue = true;
  }
  const bool joins = written && !written->space_after;
  if (opens || has_blank || joins) unit.separator.clear();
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
    state.SetSpeakers(ReadSpeakers(end));
  }
  FollowSaidWords(end, state);
  const bool is_empty = end.GetParagraph().text().IsBlank();
  if (is_empty || end.IsPrintCommand()) {
    state.previous.code = TranCode::kParagraph;
    state.previous.space_after = false;
    if (is_empty) state.previous.separator.clear();
    state.SetSentenceBegins(!is_empty || BeginsSentence(end));
    return state;
  }
  CTranEntry last = ReadLastUnit(end);
  if (last.code == TranCode::kText) last.text = ReadLastWord(end);
  state.GoOnBehind(last);
  return state;
}

}  // namespace quorvex
