#include "translation/text/unit_placement.h"

#include <algorithm>

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/entry_pieces.h"
#include "document/editing/change_scope.h"
#include "document/eng_doc.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/entries/conflict.h"
#include "translation/text/number_assembly.h"
#include "translation/text/said_quantities.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

/// Whether the unit writes letters, as opposed to marks and commands.
bool IsWordLike(const CTranEntry& unit) {
  return unit.code <= TranCode::kArticleConflict || unit.code == TranCode::kGlue;
}

bool IsDigits(const CTranEntry& unit) {
  return unit.code == TranCode::kDigits && std::ranges::all_of(unit.text, IsDigitChar);
}

/// Whether the unit comes between an article and its word without deciding anything: "an "apple"",
/// "an English man" with a command for the capital.
bool IsBeforeWord(const CTranEntry& unit, const UnitWriter& writer) {
  if (unit.IsWaiting()) return false;
  switch (unit.code) {
    case TranCode::kNone:
    case TranCode::kText: {
      if (unit.text.find_first_not_of({' ', static_cast<char>(kLockSpace)}) == std::string::npos) {
        return true;
      }
      const bool opens = unit.space_before && !unit.space_after;
      return opens && std::ranges::all_of(unit.text, [](char c) { return IsOpeningMark(c); });
    }
    case TranCode::kTogglingEntry:
      return !writer.Closes(unit);
    case TranCode::kFont:
    case TranCode::kFontNumber:
    case TranCode::kFontAttribute:
      return true;
    default:
      return unit.code >= TranCode::kCapitalsOn && unit.code <= TranCode::kRedactToggle;
  }
}

/// Whether the text ends like "555-" and "555,", behind which "oh" goes on with a telephone number.
bool FollowsDigits(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  const int mark = text.PreviousText(at.index());
  const int digit = mark == -1 ? -1 : text.PreviousText(mark);
  if (digit == -1 || !IsDigitChar(text.At(digit))) return false;
  return text.At(mark) == u'-' || text.At(mark) == u',';
}

/// Digits behind an article, which may come one by one.
std::string DigitsBehindConflict(const TranState& state) {
  std::string digits;
  for (const WaitingUnit& waiting : state.behind_conflict) {
    if (IsDigits(waiting.unit)) digits += waiting.unit.text;
  }
  return digits;
}

}  // namespace

void UnitPlacement::Tell(std::string_view what, const CTranEntry& unit) const {
  if (!stage_.trace()) return;
  stage_.trace()(std::string(what) + " '" + unit.text + "' (" +
                 IntToString(static_cast<int>(unit.code)) + ")");
}

void UnitPlacement::Place(CTranEntry unit, bool in_entry) {
  in_entry_ = in_entry;
  if (unit.air_mark == AirMark::kUnknown) unit.air_mark = document().GetAirMark();
  if (state_.conflict.IsWaiting()) {
    if (WaitsForWord(unit)) {
      Tell("hold", unit);
      state_.behind_conflict.push_back({std::move(unit), in_entry});
      return;
    }
    SettleConflict(unit);
  }
  CTranEntry& held = state_.held;
  if (IsOrdinaryWord(held, unit, state_, settings())) {
    held.code = TranCode::kText;
    WriteHeld();
  }
  // "at oh six hundred hours", "the oh six hundred note", "my code is oh one four six"
  const bool may_begin_number =
      state_.date == DatePlace::kBehindCode || IsAnswerTo(Question::kAnswersCode, state_) ||
      WordBefore(state_) == "the" ||
      (MayBeBeforeHour(state_.date) && IsAmong(WordBefore(state_), " at about around until by "));
  const bool answers_code = held.IsParagraph() && state_.question == Question::kAsksCode;
  if (unit.text == "oh" &&
      (answers_code ||
       (!held.IsWaiting() && (may_begin_number || FollowsDigits(stage_.position()))))) {
    unit.code = TranCode::kWrittenNumber;
    unit.kind = UnitKind::kNumber;
  }
  // "and" can't begin a number.
  if (unit.IsNumber() && unit.takes_group_word && !held.IsNumber()) unit.kind = UnitKind::kPlain;
  if (unit.kind == UnitKind::kConflict) {
    Tell("hold conflict", unit);
    state_.conflict = std::move(unit);
    return;
  }
  RecallSpeaker(unit);
  switch (held.kind) {
    case UnitKind::kPrefix:
      SettlePrefix(unit);
      break;
    case UnitKind::kNumber:
      SettleNumber(unit);
      break;
    case UnitKind::kParagraph:
      SettleParagraph(unit);
      break;
    default:
      break;
  }
  if (settings().translation.language != kEnglish && IsOrdinaryWord(unit, {}, state_, settings())) {
    unit.code = TranCode::kText;
    unit.kind = UnitKind::kPlain;
  }
  if (unit.IsWaiting()) {
    Tell("hold", unit);
    if (unit.IsNumber() && !held.IsWaiting()) writer_.FollowTextWithNumber();
    held = std::move(unit);
  } else {
    Tell("write", unit);
    writer_.Write(unit, in_entry_);
  }
}

void UnitPlacement::WriteHeld() {
  Tell("write held", state_.held);
  CTranEntry unit = std::move(state_.held);
  state_.held = {};
  writer_.Write(unit, in_entry_);
}

void UnitPlacement::Agree(CTranEntry& unit) {
  if (stage_.aids()) stage_.aids()->ApplyGrammar(unit, state_);
}

bool UnitPlacement::WaitsForWord(const CTranEntry& unit) const {
  if (IsBeforeWord(unit, writer_)) return true;
  if (state_.conflict.code != TranCode::kArticleConflict || !IsDigits(unit)) return false;
  // "an 11-year-old", but "a 112-page report"
  const std::string digits = DigitsBehindConflict(state_) + unit.text;
  return digits == "1" || digits == "11" || digits == "18";
}

void UnitPlacement::SettleConflict(CTranEntry& unit) {
  CTranEntry conflict = std::move(state_.conflict);
  state_.conflict = {};
  const std::string digits = DigitsBehindConflict(state_);
  const std::vector<WaitingUnit> waiting = std::exchange(state_.behind_conflict, {});
  const CTranEntry& left = state_.held.IsWaiting() ? state_.held : state_.previous;
  if (conflict.code == TranCode::kArticleConflict && !digits.empty()) {
    CTranEntry number;
    number.code = TranCode::kDigits;
    number.text = IsDigits(unit) ? digits + unit.text : digits;
    ResolveArticle(conflict, number);
  } else if (conflict.code == TranCode::kArticleConflict) {
    ResolveArticle(conflict, unit);
  } else {
    ResolveConflict(conflict, left, unit, settings().translation.first_conflict);
  }
  Tell("conflict becomes", conflict);
  const EarlierAirMark mark(document(), conflict.air_mark);
  // The "a" of "a hundred" is only written now that "hundred" has been read. Writing it must not
  // make the state forget that.
  const bool begins_number =
      conflict.code == TranCode::kArticleConflict && state_.number_began_in_words;
  apply_({.text = conflict.text,
          .conflict_data = {},
          .time = conflict.time,
          .strokes = conflict.strokes,
          .text_type = conflict.text_type,
          .takes_hidden_place = conflict.takes_hidden_place});
  state_.number_began_in_words |= begins_number;
  for (const WaitingUnit& one : waiting) Place(one.unit, one.in_entry);
  in_entry_ = true;
  Agree(unit);
}

void UnitPlacement::SettlePrefix(CTranEntry& unit) {
  if (IsWordLike(unit) && !unit.text.empty()) {
    const int consumed = AttachSuffix(unit.text, state_.held.text);
    const int length = static_cast<int>(unit.text.size());
    if (consumed > 0 && consumed <= length) unit.text.erase(0, static_cast<std::size_t>(consumed));
  }
  WriteHeld();
}

void UnitPlacement::SettleNumber(CTranEntry& unit) {
  CTranEntry& held = state_.held;
  if (JoinNumber(unit, state_, settings())) {
    Tell("number goes on with", unit);
    const AirMark mark = JoinAirMarks(held.air_mark, unit.air_mark, stage_.host().outputs());
    unit = MergeNumbers(unit, state_, settings());
    unit.air_mark = mark;
    return;
  }
  CTranEntry& previous = state_.previous;
  int form = CTranEntry::kNoNumberFormat;
  bool ends_date = false;
  if (!held.text.empty()) held.capitalize_next = false;
  if (held.text == ".") {
    // A decimal point without a number
    held.space_before = held.space_after = previous.space_after = false;
    held.separator.clear();
    previous.separator.clear();
  } else {
    if (held.text.empty() && !previous.separator.empty()) held.separator.clear();
    const bool follows_day = state_.date == DatePlace::kBehindDay && previous.separator == " " &&
                             previous.text != "," && previous.text != "of";
    PartFromLetters(WStringToStdString(GetWordBefore(stage_.position())), unit, state_);
    form = ConvertNumber(unit, state_, settings());
    // "March third nineteen ninety"
    ends_date = follows_day && !NamesSeveral(unit) && MayBeYear(held.text, state_.date);
    if (ends_date) previous.separator = ", ";
  }
  WriteHeld();
  Agree(unit);
  if (form == CNumStr::kOrdinal) previous.glue = false;
  const bool is_date = form == CNumStr::kDayAndYear || form == CNumStr::kOrdinalDayAndYear;
  // "June 5, 2019, he left", but not "June 14, 12 men"
  const std::size_t year = LastWord(previous.text).size();
  const bool has_year = year == 4 || (year == 2 && !NamesSeveral(unit));
  ends_date |= is_date && has_year && year < previous.text.size();
  if (ends_date && IsWordLike(unit)) apply_({.text = "{,?}"});
}

void UnitPlacement::SettleParagraph(CTranEntry& unit) {
  CTranEntry& held = state_.held;
  const bool is_paragraph = unit.IsParagraph() && unit.IsWaiting();
  const bool speaker_has_spoken = held.paragraph_format == kSpeakerFormat && !unit.NamesSpeaker();
  if (is_paragraph && !speaker_has_spoken) {
    WritePair(unit);
    return;
  }
  if (unit.code == TranCode::kInclude && writer_.CanInclude(unit)) {
    // What is included brings its own paragraphs. Whoever was to speak in this one does so behind
    // it.
    const bool names_speaker = unit.strokes > 0 && held.NamesSpeaker();
    if (names_speaker) {
      std::swap(unit.strokes, held.strokes);
    } else {
      unit.strokes += held.strokes;
      held = {};
    }
    return;
  }
  if (NeedsByLine()) {
    WriteWithByLine();
  } else {
    WriteHeld();
    const int base = stage_.position().GetFormatDefinition().base;
    state_.speaker_seen |= base == kPghSpeaker || base == kPghParenthetical;
  }
  Agree(unit);
}

}  // namespace quorvex
