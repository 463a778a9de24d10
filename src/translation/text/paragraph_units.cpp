// Paragraphs: how the one before is closed, and what the new one is.

#include <algorithm>

#include "core/language/sentence_end.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/edit_places.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/split_join.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "document/model/names_in_labels.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/notes/begun_paragraphs.h"
#include "settings/user_set.h"
#include "translation/text/open_marks.h"
#include "translation/text/state_of_text.h"
#include "translation/text/unit_writer.h"

namespace quorvex {

namespace {

constexpr std::size_t kShortLabel = 4;

std::string TrimmedStart(std::string text) {
  text.erase(0, std::min(text.find_first_not_of(" \t"), text.size()));
  return text;
}

}  // namespace

void UnitWriter::WriteParagraph(CTranEntry& unit) {
  if (unit.code == TranCode::kMarginParagraph) {
    const auto [left, right] = unit.GetNumbers();
    unit.text.clear();
    unit.paragraph_format = AddPghFormatFromSize(writer_.document(), left, right);
    unit.code = TranCode::kParagraph;
  }
  const bool is_behind_aside = IsInAsideOfOthers();
  const bool is_mended = !is_behind_aside && AwaitsCorrection(unit);
  const bool is_new = is_behind_aside || is_mended || !CanReuseParagraph(unit);
  const CParagraph& here = writer_.at().GetParagraph();
  CParagraph* const spoken = HasLeftSentence() && !is_mended ? FindSpokenParagraph() : nullptr;
  if (spoken) writer_.at().MoveTo(*spoken, spoken->GetTextLength());
  if (is_new && settings().translation.join_same_speaker && ContinuesSpeaker(unit)) {
    unit.text.clear();
    unit.paragraph_format = state_.next_format;
  }
  const bool is_default = unit.paragraph_format == CTranEntry::kDefaultFormat;
  if (!is_new && is_default && here.GetLabel() != 0)
    NameAgain(unit, {here.GetFormat(), here.GetLabel()});
  const std::string mark = SetNextFormats(unit);
  if (spoken) {
    MarkSpoken(*spoken, mark);
  } else if (is_mended) {
    CloseEmptied(mark);
  } else if (is_new && !is_behind_aside) {
    ClosePunctuation(mark);
  }
  BeginParagraph(unit, is_new);
}

/// Lets the speaker of an earlier paragraph speak in the new one.
void UnitWriter::NameAgain(CTranEntry& unit, const NamedSpeaker& speaker) {
  unit.paragraph_format = speaker.format;
  if (unit.paragraph_format == kSpeakerFormat) {
    unit.text = WStringToStdString(GetLabelName(writer_.document(), speaker.label));
  }
}

bool UnitWriter::IsSpeakerSilent() const {
  const CDocHandle& at = writer_.at();
  const int base = at.GetFormatDefinition().base;
  // A guest may be about to type his words.
  return writer_.writes_at_end() && writer_.IsParagraphEmpty() && !at.IsPrintCommand() &&
         base >= kPghQuestion && base <= kPghSpeaker && !state_.guessed_paragraph &&
         !at.GetDocument().Get<EditPlaces>().IsGuestIn(at.GetParagraph());
}

/// Whoever has said nothing gives way to who is named next, but a blank line stays. So does a
/// paragraph that was guessed, or nothing would tell of its stroke, which may have been a word.
/// Nobody has asked for the empty paragraph that a new transcript has, not even who tries the
/// writer with a period.
bool UnitWriter::CanReuseParagraph(const CTranEntry& unit) const {
  const CDocHandle& at = writer_.at();
  if (state_.guessed_paragraph) return false;
  // "MR. SMITH:" also becomes "BY MR. SMITH:".
  const DocumentSettings& user = settings().document;
  const bool is_by_line = !unit.text.empty() && (unit.paragraph_format == user.sq_by_pgh ||
                                                 unit.paragraph_format == user.qs_by_pgh);
  if (IsSpeakerSilent() && (unit.NamesSpeaker() || is_by_line)) return true;
  if (!writer_.IsParagraphEmpty() || at.GetLabelText().size() >= kShortLabel) return false;
  const bool is_new_transcript = at.IsFirstParagraph() && at.IsLastParagraph();
  return is_new_transcript || at.GetFormatDefinition().base != kPghFixed;
}

/// Whether a guest has deleted all that a speaker had said, and may be about to type it anew. It
/// isn't the next speaker's.
bool UnitWriter::AwaitsCorrection(const CTranEntry& next) const {
  const CDocHandle& at = writer_.at();
  const bool is_same =
      next.paragraph_format == at.GetParagraphFormat() && next.paragraph_format != kSpeakerFormat;
  return !is_same && writer_.writes_at_end() && writer_.IsParagraphEmpty() &&
         at.GetParagraph().text().FindCode(0, kStrokesCode) != -1 &&
         at.GetDocument().Get<EditPlaces>().IsGuestIn(at.GetParagraph());
}

/// Closes a paragraph that awaits a correction. Whoever was named off the record stays unnamed.
void UnitWriter::CloseEmptied(const std::string& mark) {
  CEngDoc& document = writer_.at().GetDocument();
  const AirMark label = writer_.at().GetParagraph().air().label();
  const EarlierAirMark earlier(document, label == AirMark::kOffAir ? label : document.GetAirMark());
  writer_.Write(mark, state_.redact ? kRedactedText : kAutoText);
}

/// Whether the same person speaks on, so that the command only means a new paragraph.
bool UnitWriter::ContinuesSpeaker(const CTranEntry& unit) const {
  const CDocHandle& at = writer_.at();
  const TranslationSettings& translation = settings().translation;
  const auto is_speaking = [&](std::string_view name) {
    return at.GetLabelText() ==
           WithNamesOfLabels(at.GetDocument(), name) + GetSpeakerPad(at.GetDocument());
  };
  switch (unit.paragraph_format) {
    case kSpeakerFormat:
      return state_.next_format == kSpeakerContinuation && is_speaking(unit.text);
    case kAnswerFormat:
      if (state_.after_colloquy && translation.answer_to_witness) {
        return is_speaking(translation.answer_to);
      }
      return !writer_.IsParagraphEmpty() && state_.next_format == kAnswerContinuation;
    case kQuestionFormat:
      return !writer_.IsParagraphEmpty() && state_.next_format == kQuestionContinuation;
    default:
      return false;
  }
}

/// That of the paragraph in which the speech begins that goes on in this one.
int UnitWriter::FindFormatOfSpeech() const {
  const CParagraph* start = writer_.at().paragraph();
  while (const CParagraph* const before = FindSpeechBefore(writer_.document(), *start)) {
    start = before;
  }
  return start->GetFormat();
}

/// The mark that ends the speech when a paragraph of this kind follows, before which an entry may
/// have `said` one.
std::string UnitWriter::FindEndMark(const std::string& said, int next_base) const {
  const CEngDoc& document = writer_.document();
  // Whoever begins a paragraph with a question mark has asked, whatever the words look like.
  const std::string mark = TrimmedStart(said);
  if (mark == "?") return mark;
  std::size_t length = 0;
  for (const CParagraph* part = writer_.at().paragraph(); part;
       part = FindSpeechBefore(document, *part)) {
    length += part->GetPlainText().size();
  }
  // Whoever has cut the paragraph by hand has left the words that asked above it.
  const bool is_cut =
      IsInUnstrokedParagraph() && !FindSpeechBefore(document, writer_.at().GetParagraph());
  const std::string asked =
      is_cut ? ReadStateOfText(writer_.at()).closing_mark : state_.closing_mark;
  if (!asked.empty() && IsShortParagraph(length)) return asked;
  if (!said.empty()) return mark;
  return std::string(1, WideToByte(GetEndMark(document, FindFormatOfSpeech(), next_base)));
}

/// Settles the format of the new paragraph and of those after it. Gives the mark that ends the old
/// one.
std::string UnitWriter::SetNextFormats(CTranEntry& unit) {
  const CEngDoc& document = writer_.document();
  const CDocHandle& at = writer_.at();
  const int current_format = FindFormatOfSpeech();
  const PghFormatData current = document.GetPghFormat(current_format);
  const bool is_default = unit.paragraph_format == CTranEntry::kDefaultFormat;
  if (is_default) {
    const bool follows_state = current.next == 0 && writer_.writes_at_end();
    unit.paragraph_format = follows_state ? state_.next_format : current.next;
  }
  const PghFormatData format = document.GetPghFormat(unit.paragraph_format);
  // A fixed line begins no sentence by itself, but one may have ended before it, as "(Recess.)"
  // has.
  if (format.base == kPghFixed) {
    unit.capitalize_next = state_.previous.capitalize_next || current.base == kPghParenthetical;
  }

  std::string mark = FindEndMark(unit.lead_text, is_default ? kPghFixed : format.base);
  const bool is_line = current.base == kPghFixed && unit.lead_text.empty();
  const bool takes_no_mark = is_line || current.base == kPghParenthetical || at.IsPrintCommand() ||
                             (writer_.IsParagraphEmpty() && !AwaitsCorrection(unit)) ||
                             (format.base == kPghFixed && current_format >= kQuestionContinuation);
  if (takes_no_mark) mark.clear();

  if (format.next != 0) state_.next_format = format.next;
  if (format.base == kPghAnswer && state_.after_colloquy &&
      settings().translation.answer_to_witness) {
    unit.paragraph_format = kSpeakerFormat;
    unit.text = settings().translation.answer_to;
    state_.next_format = kSpeakerContinuation;
  } else if (format.base == kPghQuestion) {
    state_.after_colloquy = false;
  } else if (format.base == kPghSpeaker || format.base == kPghParenthetical) {
    state_.after_colloquy = true;
  }
  return mark;
}

/// Whether a stroke has ended the sentence. It may have done so without a mark.
bool UnitWriter::WasEnded() const {
  return state_.sentence_begins || state_.previous.code == TranCode::kTerminalMark;
}

/// Whether a mark would end the sentence once more. One that begins a longer entry, as in "{.}{P}",
/// only makes sure that it ends, and so does any behind an included text. The same mark twice is
/// meant, "What??", and "(Recess taken)" needs none.
bool UnitWriter::EndsAgain(const CTranEntry& unit, bool in_entry) const {
  if (unit.code != TranCode::kTerminalMark || unit.text.size() != 1) return false;
  const CDocHandle& at = writer_.at();
  const bool is_aside = at.GetFormatDefinition().base == kPghParenthetical;
  if (is_aside && IsClosingBracket(at.GetPreviousChar())) return true;
  const char16_t mark = ByteToWide(unit.text.front());
  if (in_entry || state_.previous.code == TranCode::kInclude) {
    return WasEnded() || HasEndOfSentence(at, mark);
  }
  const CodedText& text = at.GetParagraph().text();
  const char16_t last = text.At(FindEndOfSentence(text, at.GetCharIndex()));
  return state_.previous.text != unit.text &&
         (last == mark || (mark == u'.' && IsOneOf(last, u"?!")));
}

/// Ends the sentence of the paragraph unless it has an end already.
void UnitWriter::ClosePunctuation(std::string mark) {
  while (!writer_.IsAtTextStart()) {
    const char last = writer_.GetPreviousChar();
    if (last != ' ' && !(last == ',' && state_.previous.takes_comma_away)) break;
    writer_.EraseChar();
  }
  // The mark takes the place of a comma. There may be one before that: "Inc.,".
  const bool needs_none = mark.empty() || WasEnded();
  const bool takes_comma_away = state_.previous.takes_comma_away || !needs_none;
  if (takes_comma_away && EndsInQuotedComma()) EraseQuotedComma();
  if (needs_none) return;
  if (writer_.GetPreviousChar() == ',') writer_.EraseChar();
  if (HasEndOfSentence(writer_.at(), ByteToWide(mark.front()))) return;
  const char last = writer_.GetPreviousChar();
  const bool tucks = settings().translation.quote_tuck && stage_.CanTakeBackText() && last == '"' &&
                     mark.front() != '?' && !IsDigitChar(writer_.GetCharBeforePrevious());
  if (tucks) writer_.EraseChar();
  if (tucks) mark += last;
  writer_.Write(mark, state_.redact ? kRedactedText : kAutoText);
}

/// Whether somebody has deleted the words of the paragraph, whose strokes stand before the next
/// one. Those that open a transcript may as well be a mark's, which has no sentence to end there.
bool UnitWriter::FollowsDeletedWords() const {
  const CDocHandle& at = writer_.at();
  return at.GetParagraph().text().FindCode(0, kStrokesCode) != -1 &&
         (at.GetParagraphStrokes() > 0 || !at.IsFirstParagraph());
}

void UnitWriter::BeginParagraph(const CTranEntry& unit, bool is_new) {
  CDocHandle& at = writer_.at();
  if (is_new) {
    writer_.BreakParagraph();
  } else {
    writer_.EraseChar();  // a mark that the program has put there
    // Elsewhere a mark without text belongs to the sentence before the paragraph.
    if (at.IsFirstParagraph() && !FollowsDeletedWords()) writer_.GiveStrokesToParagraph();
  }
  writer_.BeforeAttributeChange();
  CParagraph& paragraph = at.GetParagraph();
  if (FollowsDeletedWords()) {
    writer_.WriteStrokeCount(unit.strokes);
  } else {
    paragraph.SetStrokes(paragraph.GetStrokes() + unit.strokes);
  }
  ApplyFormat(at, unit.paragraph_format);
  if (writer_.writes_at_end()) SetTime(unit.time);
  const std::u16string label = WithNamesOfLabels(at.GetDocument(), unit.text);
  if (!label.empty()) {
    writer_.history().BeforeSpeakerChange();
    SetSpeakerLabel(at, label);
  }
  if (!IsForTestimony(at.GetDocument(), at.GetParagraphFormat())) {
    state_.aside = at.GetParagraphId();
  }
  state_.guessed_paragraph = unit.text_type == kUntranslated;
  state_.before_script = 0;
  state_.number_style = 0;
}

void UnitWriter::SetTime(const ParagraphTime& time) {
  CParagraph& paragraph = writer_.at().GetParagraph();
  paragraph.SetTimeStamp(GetTimeBelow(paragraph.Previous(), time));
}

void UnitWriter::WritePrintCommand(const CTranEntry& unit) {
  int command = kCommentCommand;
  for (int id = kPageBreak; id <= kGraphicCommand; ++id) {
    if (ToUpperCase(LoadResString(id)) == ToUpperCase(unit.text)) command = id;
  }
  CloseForInsertion(kPghFixed);
  writer_.BreakParagraph();
  writer_.BeforeAttributeChange();
  CParagraph& paragraph = writer_.at().GetParagraph();
  paragraph.SetLabel(0);
  MakePrintCommand(writer_.at(), command);
  paragraph.SetStrokes(paragraph.GetStrokes() + unit.strokes);
  state_.aside = writer_.at().GetParagraphId();
  state_.number_style = 0;
}

/// Whether the text may end in a paragraph that strokes haven't begun.
bool UnitWriter::IsInUnstrokedParagraph() const {
  const CDocHandle& at = writer_.at();
  const bool is_new_transcript =
      at.IsFirstParagraph() && at.IsLastParagraph() && writer_.IsParagraphEmpty();
  return writer_.writes_at_end() && !is_new_transcript && !at.IsPrintCommand() &&
         at.GetParagraphStrokes() == 0 && state_.previous.code != TranCode::kInclude;
}

/// The same, unless strokes have gone on there.
bool UnitWriter::IsInParagraphOfOthers() const {
  return IsInUnstrokedParagraph() && state_.aside != writer_.at().GetParagraphId();
}

/// Whether the text ends in a heading, "(Pause.)" or the like that somebody makes by hand, or in a
/// script.
bool UnitWriter::IsInAsideOfOthers() const {
  return state_.before_script != 0 ||
         (IsInParagraphOfOthers() && !TakesTestimony(writer_.at(), state_.next_format));
}

/// Whether somebody has begun another paragraph behind the sentence that strokes still write.
bool UnitWriter::HasLeftSentence() const {
  const bool is_empty = writer_.IsAtTextStart() && !writer_.at().IsFirstParagraph();
  return IsInAsideOfOthers() || (is_empty && IsInParagraphOfOthers() && FollowsOthersText());
}

/// The paragraph in which people have spoken last, before empty ones and what others have put at
/// the end. Null when there is none.
CParagraph* UnitWriter::FindSpokenParagraph() const {
  CEngDoc& document = writer_.document();
  CParagraph* spoken = state_.before_script != 0 ? document.GetParagraphById(state_.before_script)
                                                 : writer_.at().GetParagraph().Previous();
  const auto is_of_others = [&](CParagraph& paragraph) {
    const CDocHandle end(document, paragraph, paragraph.GetTextLength());
    const bool is_aside = !TakesTestimony(end, state_.next_format);
    return paragraph.IsPrintCommand() ||
           (paragraph.GetStrokes() == 0 &&
            (is_aside || (end.IsAtParagraphTextStart() && end.GetLabelText().empty())));
  };
  while (spoken && is_of_others(*spoken)) spoken = spoken->Previous();
  return spoken;
}

/// Whoever has begun an aside has closed the sentence before it with a mark that may be another
/// than the one which strokes give it now. The position then is behind the aside again.
void UnitWriter::MarkSpoken(CParagraph& spoken, const std::string& mark) {
  CDocHandle& at = writer_.at();
  if (mark.empty()) return at.MoveToDocumentEnd();
  at.MoveTo(spoken, spoken.GetTextLength());
  const CDocHandle last = LetterBefore(at);
  const bool is_closed = !last.IsBeforeParagraphStart() && last.GetTextType() == kAutoText;
  const bool is_other =
      is_closed && mark.find_first_of(",;:") != 0 && last.GetChar() != ByteToWide(mark.front());
  const bool goes_on =
      at.GetPreviousChar() != u',' && !HasEndOfSentence(at, ByteToWide(mark.front()));
  if (!WasEnded() && (is_other || goes_on)) {
    if (is_closed) writer_.EraseChar();
    const int type = mark.ends_with('-') ? kPlainText : kAutoText;  // dashes that somebody has said
    writer_.Write(mark, state_.redact ? int{kRedactedText} : type);
  }
  at.MoveToDocumentEnd();
}

/// Whether a mark stands directly behind what strokes have written. Somebody may have made a
/// heading of these words, and they get it there.
bool UnitWriter::MarksWrittenWords(const CTranEntry& unit) const {
  const bool is_mark = unit.code == TranCode::kTerminalMark || unit.code == TranCode::kCommaMark;
  return is_mark && !unit.HasWord() && IsBehindWrittenLetter(writer_.at());
}

/// A mark belongs to the sentence before it, whatever others have put behind that. So do dashes
/// when their entry goes on, as "{--}{A}" does with who interrupts. False if it is no such mark.
bool UnitWriter::MarkLeftSentence(const CTranEntry& unit, bool in_entry) {
  const bool interrupts = unit.code == TranCode::kDashMark && in_entry;
  const bool is_mark =
      unit.code == TranCode::kTerminalMark || unit.code == TranCode::kCommaMark || interrupts;
  if (!is_mark || unit.HasWord() || unit.text.empty() || !HasLeftSentence()) return false;
  if (MarksWrittenWords(unit)) return false;
  if (CParagraph* const spoken = FindSpokenParagraph()) {
    MarkSpoken(*spoken, interrupts ? unit.lead_text + unit.text : TrimmedStart(unit.text));
  }
  writer_.WriteStrokeCount(unit.strokes);
  return true;
}

/// Testimony belongs neither behind a command such as "Page break", where nobody would see it, nor
/// into what somebody has put at the transcript's end: a comment, "(Pause.)", a heading.
void UnitWriter::LeaveAside(const CTranEntry& unit) {
  if (MarksWrittenWords(unit)) return;
  CDocHandle& at = writer_.at();
  if (!writer_.writes_at_end() || state_.aside == at.GetParagraphId()) {
    if (!at.IsPrintCommand() || TakesText(at.GetParagraphFormat())) return;
  } else if (TakesTestimony(at, state_.next_format)) {
    // Where nobody has a name, what is said may stand in any format.
    if (!IsForTestimony(at.GetDocument(), at.GetParagraphFormat())) {
      state_.aside = at.GetParagraphId();
    }
    return;
  }
  const CParagraph* const spoken = IsInAsideOfOthers() ? FindSpokenParagraph() : nullptr;
  // An included text may end in an empty paragraph. One with "BY MR. SMITH:" isn't.
  const bool is_free = state_.previous.code == TranCode::kInclude && writer_.IsParagraphEmpty() &&
                       at.GetLabelText().empty();
  const bool was_command = at.IsPrintCommand();
  if (!is_free || was_command) writer_.BreakParagraph();
  const bool has_names = IsForTestimony(writer_.document(), state_.next_format);
  GoOnInParagraph(has_names || !spoken ? state_.next_format : spoken->GetFormat(), unit.time);
  state_.previous = ReadStateOfText(at).previous;
  state_.SetSentenceBegins(!was_command || BeginsSentence(at));
}

/// Whoever was speaking speaks on in the paragraph, which has just begun.
void UnitWriter::GoOnInParagraph(int format, const ParagraphTime& time) {
  writer_.BeforeAttributeChange();
  ApplyFormat(writer_.at(), format);
  writer_.at().GetParagraph().SetLabel(0);
  if (writer_.writes_at_end()) SetTime(time);
}

void UnitWriter::CloseForInsertion(int next_base) {
  if (IsInAsideOfOthers()) return;
  const bool takes_mark = writer_.at().GetFormatDefinition().base != kPghFixed &&
                          !writer_.at().IsPrintCommand() && !writer_.IsParagraphEmpty();
  ClosePunctuation(takes_mark ? FindEndMark({}, next_base) : "");
}

void UnitWriter::WriteConditionalPageBreak() {
  constexpr int kLinesKeptTogether = 2;
  writer_.BeforeAttributeChange();
  InsertPrintCommand(writer_.at(), kConditionalPageBreak, kLinesKeptTogether);
  writer_.MoveToWritingPlace();
  UpdateOutputs();
}

}  // namespace quorvex
