#include "translation/text/unit_writer.h"

#include <utility>

#include "core/language/sentence_end.h"
#include "core/language/word_class.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/change_scope.h"
#include "document/editing/pending_changes.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"
#include "document/model/formats.h"
#include "settings/user_set.h"
#include "translation/text/state_of_text.h"
#include "translation/translation_aids.h"

namespace quorvex {

EntryReader UnitWriter::GetReader() const {
  return {.state = state_,
          .document = writer_.document(),
          .at = writer_.writes_at_end() && !HasLeftSentence() ? &writer_.at() : nullptr,
          .live = stage_.IsLive(),
          .aids = stage_.aids()};
}

bool UnitWriter::FollowText() {
  // A mark may still belong to the sentence that they have left.
  if (!FollowsOthersText() || HasLeftSentence()) return false;
  GoOnWithText();
  return true;
}

void UnitWriter::Write(CTranEntry& unit, bool in_entry) {
  // What has waited is for whoever read along when it came.
  const AirMark now = writer_.document().GetAirMark();
  const AirMark came = std::exchange(unit.air_mark, AirMark::kUnknown);
  const EarlierAirMark mark(writer_.document(), came == AirMark::kUnknown ? now : came);
  writer_.MoveToWritingPlace();
  // An entry's strokes come with the first of its pieces.
  if (unit.strokes > 0) stage_.AdjustDocCounter(DocInfoKey::kEntries, 1);
  unit.kind = UnitKind::kPlain;
  if (MarkLeftSentence(unit, in_entry)) return Finish(unit);
  // A command leaves the sentence to the mark that may still come, and a paragraph ends it.
  const bool leaves_open =
      (IsStateCommand(unit.code) || unit.code == TranCode::kParagraph) && HasLeftSentence();
  if (!leaves_open && FollowsOthersText()) GoOnWithText();
  // The comma of "yes," is enough, or gives way. One with a stroke of its own stays.
  const bool has_comma =
      (in_entry || state_.previous.code == TranCode::kText || state_.previous.strokes == 0) &&
      !writer_.IsAtTextStart() && writer_.GetPreviousChar() == ',';
  if (EndsAgain(unit, in_entry) || (has_comma && unit.text == ",")) {
    unit.text.clear();
  } else if (has_comma && unit.code == TranCode::kTerminalMark) {
    EraseComma(unit);
  }
  pending_ = state_.previous.separator;
  const bool replaces = !unit.lead_text.empty() && !pending_.empty();
  if (unit.space_before && (replaces || unit.lead_text.starts_with('^'))) pending_ = unit.lead_text;

  if (unit.code == TranCode::kClearCaptions || unit.code == TranCode::kCaptionRows) {
    RunCaptionCommand(unit);
  }
  if (IsStateCommand(unit.code)) {
    writer_.WriteStrokeCount(unit.strokes);
    RunStateCommand(unit);
    // Between two pieces of one entry a command stands in the place of the space.
    const bool joins = in_entry && unit.strokes == 0 && unit.code != TranCode::kFlushCaptions &&
                       unit.code != TranCode::kNothing &&
                       unit.code != TranCode::kPunctuationSuggestion;
    if (joins) state_.previous.separator.clear();
    return UpdateOutputs();
  }
  if (state_.before_script != 0) LeaveScript(unit);
  switch (unit.code) {
    case TranCode::kMarginParagraph:
    case TranCode::kParagraph:
      WriteParagraph(unit);
      break;
    case TranCode::kPrintCommand:
      WritePrintCommand(unit);
      break;
    case TranCode::kInclude:
    case TranCode::kAutoBlock:
      WriteInclusion(unit);
      break;
    case TranCode::kCaptionCredit:
      SendCaptionCredit(unit);
      break;
    case TranCode::kFont:
    case TranCode::kFontNumber:
    case TranCode::kFontAttribute:
      ChangeFont(unit);
      if (writer_.writes_at_end()) SendPendingChanges(writer_.at());
      return UpdateOutputs();
    default: {
      const bool redact = state_.redact;
      state_.redact |= unit.takes_hidden_place;
      WriteText(unit);
      state_.redact = redact;
      break;
    }
  }
  Finish(unit);
}

/// Whether somebody has typed behind the last unit, begun a paragraph there, joined the one that it
/// has begun, or deleted some of it.
bool UnitWriter::FollowsOthersText() const {
  if (!writer_.writes_at_end() || state_.before_script != 0) return false;
  const TranCode previous = state_.previous.code;
  const bool is_start = previous >= TranCode::kParagraph && previous <= TranCode::kPrintCommand;
  if (writer_.IsAtTextStart()) {
    return !is_start && previous != TranCode::kNone && previous < TranCode::kCapitalsOn;
  }
  const CDocHandle last = LetterBefore(writer_.at());
  if (is_start && last.GetChar() >= u' ') return true;
  const bool is_mark = (previous == TranCode::kCommaMark || previous == TranCode::kTerminalMark) &&
                       state_.previous.text.find_first_of(".,?!;:") != std::string::npos;
  const bool had_mark = is_mark || (state_.sentence_begins && state_.previous.text == "\"");
  const CodedText& text = writer_.at().GetParagraph().text();
  const int end = FindEndOfSentence(text, text.size());
  const bool has_mark = end == -1 || IsMarkOfWord(text.At(end));
  const char left = writer_.GetPreviousChar();
  const bool is_left_alone = IsOpeningMark(left) || IsOneOf(left, ".?!:;,");
  const bool has_lost_word = state_.previous.HasWord() && !state_.previous.IsInclusion() &&
                             is_left_alone && !state_.previous.text.ends_with(left);
  if (HasLeftBlank() || has_lost_word || (had_mark && !has_mark)) return true;
  // A period behind a typed "p.m." writes nothing, and yet ends the sentence.
  const bool is_ended = previous == TranCode::kTerminalMark && last.GetChar() == u'.' &&
                        text.FindCode(last.index(), kStrokesCode) != -1;
  // A mark that the program has put before a paragraph is the last one when that was deleted.
  const int type = last.GetTextType();
  return (IsTypedText(type) || type == kAutoText) && !is_ended;
}

/// Whether the text ends in a blank that the last unit hasn't written.
bool UnitWriter::HasLeftBlank() const {
  return writer_.GetPreviousChar() == ' ' && !state_.previous.text.ends_with(' ');
}

/// Lets the text itself say how the next unit joins it, with a blank, with a capital, what its
/// numbers mean, and who speaks on. It joins nothing that somebody types beside the testimony.
void UnitWriter::GoOnWithText() {
  const TranState read = ReadStateOfText(writer_.at());
  if (!IsInAsideOfOthers()) {
    // Somebody may have deleted the mark: then the sentence is still to be closed.
    if (state_.previous.code == TranCode::kTerminalMark || state_.sentence_begins) {
      state_.closing_mark = read.closing_mark;
      state_.sentence = read.sentence;
    }
    state_.previous = read.previous;
    state_.sentence_begins = read.sentence_begins;
    if (read.sentence_begins) state_.number_style = 0;
    state_.hyphen_behind_number = false;
    state_.date = read.date;
    state_.topic = read.topic;
    state_.question = read.question;
  }
  if (IsForTestimony(writer_.document(), read.next_format)) state_.next_format = read.next_format;
}

void UnitWriter::Finish(CTranEntry& unit) {
  if (stage_.aids()) stage_.aids()->OnWritten(stage_);
  if (!unit.glue && !unit.IsParagraph() && state_.template_used) {
    state_.letter_template.clear();
    state_.template_used = false;
  }
  if (unit.capitalize_next) state_.number_style = 0;
  if (!unit.IsParagraph() && unit.HasWord()) state_.guessed_paragraph = false;
  unit.number_format = state_.number_format = CTranEntry::kNoNumberFormat;
  ChooseClosingMark(unit);
  const bool ends_sentence =
      unit.IsParagraph() || unit.code == TranCode::kTerminalMark || unit.IsInclusion();
  state_.sentence_begins =
      unit.capitalize_next && (ends_sentence || (state_.sentence_begins && !unit.HasWord()));
  CTranEntry word = unit;
  // "date" and "ed" are "dated".
  if (unit.code == TranCode::kSuffix) word.text = writer_.GetWordBefore();
  state_.question = FollowQuestion(state_, word);
  state_.topic = FollowTopic(state_, word);
  state_.date = FollowDate(state_, word);
  state_.hyphen_behind_number = state_.previous.separator == "-" && writer_.writes_at_end();
  state_.previous = unit;
  unit.word_class = 0;
  if (writer_.writes_at_end()) {
    BreakTeletextLine();
    SendPendingChanges(writer_.at());
  }
  UpdateOutputs();
}

/// Follows the sentence word by word: "Did you" comes in one piece when its entry also begins a
/// paragraph.
void UnitWriter::FollowWords(CTranEntry& unit) {
  const std::vector<std::string> words = SplitString(unit.text, ' ');
  for (std::size_t i = 0; i < words.size() && state_.closing_mark.empty(); ++i) {
    const int word_class = i == 0 ? unit.GetWordClass() : GuessWordClass(words[i]);
    state_.closing_mark = FollowSentence(words[i], word_class, state_.sentence);
  }
}

void UnitWriter::ChooseClosingMark(CTranEntry& unit) {
  switch (unit.code) {
    case TranCode::kParagraph:
    case TranCode::kTerminalMark:
    case TranCode::kInclude:
      state_.grammar = {};
      state_.closing_mark.clear();
      state_.sentence = 0;
      break;
    case TranCode::kCommaMark:
    case TranCode::kDashMark:
      break;
    default:
      if (!state_.closing_mark.empty()) return;
      if (!(writer_.document().GetPghFormat(FindFormatOfSpeech()).flags & kPghAutoPunctuate)) {
        return;
      }
      FollowWords(unit);
      break;
  }
}

}  // namespace quorvex
