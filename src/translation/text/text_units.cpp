// Text: how a unit meets what stands before it, which letters it has, what it counts as.

#include <algorithm>

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "core/time/clock.h"
#include "document/editing/change_scope.h"
#include "document/editing/letter_case.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"
#include "document/model/redaction.h"
#include "document/model/text_codes.h"
#include "document/model/word_moves.h"
#include "settings/user_set.h"
#include "translation/text/earlier_number.h"
#include "translation/text/open_marks.h"
#include "translation/text/unit_writer.h"
#include "translation/translation_aids.h"

namespace quorvex {

namespace {

/// Whether a suffix may change how a word of this kind is spelled.
bool TakesSuffix(TranCode code) {
  switch (code) {
    case TranCode::kText:
    case TranCode::kWrittenNumber:
    case TranCode::kOrdinalWord:
    case TranCode::kNumberCommand:
    case TranCode::kSingularMeasure:
    case TranCode::kPluralMeasure:
    case TranCode::kPrefix:
    case TranCode::kSuffix:
      return true;
    default:
      return false;
  }
}

bool IsWord(TranCode code) {
  return code == TranCode::kText || code == TranCode::kSingularMeasure ||
         code == TranCode::kPluralMeasure;
}

bool IsQuotationEnd(std::string_view text) {
  return text == "\"" || text == "\x94" || text == "\xBB" ||
         (text.size() == 1 && IsApostrophe(text.front()));
}

/// Behind an apostrophe, the next letter gets the capital.
template <typename Text>
void CapitalizeFirst(Text& text) {
  auto& letter = text.size() > 1 && text.front() == '\'' ? text[1] : text.front();
  letter = ToUpperChar(letter);
}

template <typename Text>
void LowercaseFirst(Text& text) {
  text.front() = ToLowerChar(text.front());
}

/// "Dr." has the plural "Drs.", which asks for a name too.
int JoinPluralOfTitle(CTranEntry& unit, const CTranEntry& title) {
  unit.text = unit.text.substr(1) + '.';
  unit.separator = title.separator;
  unit.capitalize_next = true;
  return 1;
}

}  // namespace

/// For whom the unit is, which may go on with a word of before output was switched.
AirMark UnitWriter::FindAirMark(const CTranEntry& unit, int replaced) const {
  const AirMark now = writer_.document().GetAirMark();
  if (unit.space_before || !IsWordChar(writer_.GetPreviousChar())) return now;
  const AirMark last = writer_.at().GetParagraph().air().At(LetterBefore(writer_.at()).index());
  // A word stays whole for those who have it when an ending off the record changes its letters.
  const bool is_one_word = unit.text.find(' ') == std::string::npos;
  if (replaced > 0 && now == AirMark::kOffAir && is_one_word) return last;
  // An ending is for whoever has the word, but letters are said one by one.
  if (unit.code == TranCode::kSuffix) return now.After(last.switchings);
  if (now < AirMark::kOnAir || last < AirMark::kOnAir) return now;
  const AirMark joined = JoinAirMarks(last, now, stage_.host().outputs());
  return joined < AirMark::kOnAir ? joined : now.After(joined.switchings);
}

void UnitWriter::WriteText(CTranEntry& unit) {
  const TranslationSettings& translation = settings().translation;
  if (unit.code == TranCode::kTogglingEntry) Toggle(unit);
  const bool plain_digits = unit.code == TranCode::kDigits && !translation.number_bar_untranslates;
  if (unit.text_type == kUntranslated && (translation.suppress_untranslates || plain_digits)) {
    unit.text_type = kPlainText;
  }
  if (!unit.text.empty()) LeaveAside(unit);
  EraseSoftMark(unit);
  UnhyphenateMeasure(unit);
  MatchNumbers(unit);
  ChangePreviousWord(unit);
  const int replaced = JoinAffix(unit);
  JoinGlue(unit);
  const EarlierAirMark mark(writer_.document(), FindAirMark(unit, replaced));
  if (unit.space_before) {
    WriteSeparator(unit);
  } else {
    AdjustTextBefore(unit, replaced);
  }
  state_.redact |= JoinsRedacted(unit);
  writer_.WriteStrokeCount(unit.strokes);
  if (!unit.text.empty()) SetLetterCase(unit);
  CountAndFrame(unit);
  state_.last_text_time = GetTimeOfDayMs();
  WriteWithRaisedEnding(unit.text, unit.text_type);
  if (unit.code == TranCode::kSuffix) RepeatGrammar(unit);
}

/// Whether the unit goes on with a redacted word, as endings and spelled letters do. It is
/// redacted, too.
bool UnitWriter::JoinsRedacted(const CTranEntry& unit) const {
  const CDocHandle& at = writer_.at();
  const bool is_in_word = unit.HasWord() || (unit.text.size() == 1 && IsWordChar(unit.text[0]));
  return is_in_word && !writer_.IsAtTextStart() && writer_.GetPreviousChar() != ' ' &&
         writer_.GetPreviousChar() != kTieSpace && FollowsRedacted(at.GetParagraph(), at.index());
}

bool UnitWriter::Closes(const CTranEntry& unit) const {
  CDocHandle end = writer_.at();
  CParagraph* const spoken = IsInAsideOfOthers() ? FindSpokenParagraph() : nullptr;
  if (spoken) end.MoveTo(*spoken, spoken->GetTextLength());
  return HasOpenMark(end, unit.text, unit.alt_text);
}

/// Quotation marks and the like: the first of two opens, the second closes.
void UnitWriter::Toggle(CTranEntry& unit) {
  CTranEntry& previous = state_.previous;
  if (Closes(unit)) {
    unit.code = TranCode::kText;
    unit.text = unit.alt_text;
    unit.space_before = false;
    unit.separator = previous.separator;
  } else {
    unit.separator.clear();
    // Texts that bring their own space don't want another.
    if (unit.text.starts_with(' ')) pending_.clear();
  }
  unit.capitalize_next = std::exchange(previous.capitalize_next, false);
  unit.lowercase_next = std::exchange(previous.lowercase_next, false);
}

/// Makes room for the unit's mark. The period of "Inc." is enough.
void UnitWriter::EraseComma(CTranEntry& unit) {
  writer_.EraseChar();
  if (unit.text.starts_with('.') && FollowsAbbreviation(writer_.at())) unit.text.erase(0, 1);
}

/// A comma that was only wanted where no other mark stands gives way to one: "Did you, sir?" In
/// front of a quotation's end it does so when the mark comes behind that.
void UnitWriter::EraseSoftMark(CTranEntry& unit) {
  constexpr std::string_view kStrongerMarks = ".?!,;:)]";
  const CTranEntry& previous = state_.previous;
  if (!previous.takes_comma_away || writer_.IsAtTextStart()) return;
  const bool is_quoted = EndsInQuotedComma();
  if (!is_quoted && writer_.GetPreviousChar() != ',' && previous.text != ";") return;
  const bool is_mark = !unit.space_before && !unit.HasWord() &&
                       unit.text.find_first_of(kStrongerMarks) != std::string::npos;
  if (is_mark || unit.code == TranCode::kDashMark) {
    is_quoted ? EraseQuotedComma() : EraseComma(unit);
  } else if (!unit.space_before && IsQuotationEnd(unit.text)) {
    unit.takes_comma_away = true;
  }
}

/// Whether the text ends in a comma and the end of a quotation: "Yes, sir,"
bool UnitWriter::EndsInQuotedComma() const {
  return writer_.GetCharBeforePrevious() == ',' &&
         IsQuotationEnd(std::string(1, writer_.GetPreviousChar()));
}

void UnitWriter::EraseQuotedComma() { writer_.ReplaceText(2, 1, ""); }

/// "a 6-mile walk" has its hyphen, until a stroke for the plural makes it "6 miles", or inches
/// "6 foot 2".
void UnitWriter::UnhyphenateMeasure(const CTranEntry& unit) {
  const CTranEntry& measure = state_.previous;
  const bool has_inches = measure.text == "foot" && HasDigit(unit.text);
  if (!unit.IsPluralEnding() && !has_inches) return;
  if (measure.code != TranCode::kSingularMeasure || !state_.hyphen_behind_number) return;
  if (!stage_.CanTakeBackText() || !writer_.GetTextBefore().ends_with('-' + measure.text)) return;
  const char blank = settings().translation.tie_related_items ? kTieSpace : ' ';
  writer_.ReplaceText(static_cast<int>(measure.text.size()) + 1, 1, std::string(1, blank));
}

/// Numbers next to each other show what they are: "230" becomes an hour before "in the afternoon",
/// and "1030" behind "from nine to".
void UnitWriter::MatchNumbers(CTranEntry& unit) {
  const bool is_wanted = settings().numbers.use_number_rules &&
                         settings().translation.language == kEnglish && writer_.writes_at_end();
  if (!is_wanted) return;
  const bool is_amount = state_.last_number == NumberSense::kAmount;
  if (std::string number = ReadSecondNumber(writer_.GetTextBefore(), unit.text, is_amount);
      !number.empty()) {
    unit.text = std::move(number);
  }
  if (!stage_.CanTakeBackText()) return;
  while (auto found = FindEarlierNumber(writer_.GetTextBefore(), unit.text,
                                        state_.last_number == NumberSense::kHour)) {
    CDocHandle start = writer_.at();
    start.MoveChars(-found->characters_before);
    if (IsSentenceStart(start)) CapitalizeFirst(found->text);  // "3" had none
    if (!writer_.ReplaceText(found->characters_before, found->size, found->text)) return;
  }
}

/// "{|-}" gives the word before it a capital.
void UnitWriter::ChangePreviousWord(const CTranEntry& unit) {
  if (!unit.capitalize_previous && !unit.lowercase_previous) return;
  std::u16string word = GetWordBefore(writer_.at());
  if (word.empty() || writer_.at().GetPreviousChar() != word.back()) return;
  const std::u16string before = word;
  if (unit.capitalize_previous) {
    CapitalizeFirst(word);
  } else {
    LowercaseFirst(word);
  }
  const auto letter = std::ranges::mismatch(word, before).in1;
  if (letter == word.end()) return;
  writer_.ReplaceLetter(CountCharacters({letter, word.end()}), *letter);
}

/// Joins prefixes and suffixes with the word on the other side. Gives the number of characters in
/// the transcript that the unit's text replaces.
int UnitWriter::JoinAffix(CTranEntry& unit) {
  switch (unit.code) {
    case TranCode::kOrdinalSuffixWord:
      unit.space_before = false;
      if (unit.text.starts_with('^')) unit.text.erase(0, 1);
      break;
    case TranCode::kPrefix:
      // A session has joined the prefix with the next word before it comes here.
      if (!writer_.writes_at_end()) {
        writer_.EraseAhead(AttachSuffix(writer_.GetWordAhead(), unit.text));
      }
      if (unit.text.ends_with('^')) unit.text.pop_back();
      break;
    case TranCode::kSuffix:
      return JoinSuffix(unit);
    default:
      break;
  }
  return 0;
}

int UnitWriter::JoinSuffix(CTranEntry& unit) {
  const CTranEntry& before = state_.previous;
  if (unit.IsPluralEnding() && before.code == TranCode::kTitle && before.text.ends_with('.')) {
    return JoinPluralOfTitle(unit, before);
  }
  std::string tucked;
  if (settings().translation.quote_tuck && !writer_.IsAtTextStart() &&
      writer_.GetPreviousChar() == '"') {
    writer_.EraseChar();
    tucked = '"';
  }
  int replaced = 0;
  // "two twenty" and "s": a number of several words may end in one.
  const bool follows_word =
      TakesSuffix(before.code) ||
      (before.code == TranCode::kDigits && !before.text.empty() && IsLetter(before.text.back()));
  std::string word = follows_word ? writer_.GetWordBefore() : std::string();
  if (!word.empty() && unit.text != "^") {
    const bool had_capital = IsUpperLetter(word.front());
    const std::string lower = ToLowerCase(word);
    if (SpellCheckWord(lower)) {
      word = lower;
    } else if (state_.capitals != CapitalsMode::kNormal) {
      word.replace(1, std::string::npos, lower, 1);  // a name is known by its capital
    }
    const auto blank = std::min(unit.text.find(' '), unit.text.size());
    std::string suffix = unit.text.substr(0, blank);
    replaced = AttachSuffix(word, suffix);
    unit.text.replace(0, blank, suffix);
    if (had_capital && replaced == static_cast<int>(word.size()) && !unit.text.empty()) {
      CapitalizeFirst(unit.text);
    }
  }
  unit.text += tucked;
  if (unit.text.starts_with('^')) unit.text.erase(0, 1);
  return replaced;
}

void UnitWriter::JoinGlue(CTranEntry& unit) {
  if (state_.glue) {
    unit.glue = true;
    std::erase(unit.text, ' ');
  }
  const CTranEntry& previous = state_.previous;
  if (!previous.glue || previous.code == TranCode::kOrdinalDigits || !unit.glue) return;
  // Digits that belong together have come as one number: what follows a finished one is another.
  const bool are_numbers = previous.code != TranCode::kGlue && unit.code != TranCode::kGlue;
  if (are_numbers && settings().numbers.use_number_rules && !state_.glue) return;
  if (unit.dash != 0 && unit.dash != writer_.GetPreviousChar()) {
    pending_ = unit.dash;
  } else {
    unit.space_before = false;
  }
}

void UnitWriter::WriteSeparator(CTranEntry& unit) {
  if (pending_.starts_with('^')) EraseForCarets(unit);
  // No space is due when somebody has begun a new paragraph behind the last word.
  const bool is_blank = pending_.find_first_not_of({' ', kTieSpace}) == std::string::npos;
  if (is_blank && writer_.writes_at_end() && writer_.IsAtTextStart()) pending_.clear();
  // A redaction begins with its first word, not with the blank before it. Blanks inside it are
  // hidden, since they show where its words begin and end.
  const CDocHandle& at = writer_.at();
  const bool begins_redaction =
      state_.redact && is_blank && !FollowsRedacted(at.GetParagraph(), at.index());
  begins_redaction ? writer_.Write(pending_, kPlainText) : WriteRun(pending_, kPlainText);
}

/// Each caret of a separator takes a character away, of a set in brackets when there is one: "^^ "
/// or "^[,] ". What is left of it is written in their place.
void UnitWriter::EraseForCarets(CTranEntry& unit) {
  const auto carets = std::min(pending_.find_first_not_of('^'), pending_.size());
  pending_.erase(0, carets);
  unit.space_before = false;
  std::optional<std::string> allowed;
  if (const auto end = pending_.find(']'); pending_.starts_with('[') && end != std::string::npos) {
    allowed = pending_.substr(1, end - 1);
    pending_.erase(0, end + 1);
  }
  if (!writer_.writes_at_end()) writer_.EraseBlanks();
  for (std::size_t i = 0; i < carets && !writer_.IsAtTextStart(); ++i) {
    if (allowed && allowed->find(writer_.GetPreviousChar()) == std::string::npos) continue;
    writer_.EraseChar();
  }
  unit.lead_text = pending_;
  if (!state_.previous.separator.empty()) return;
  if (!writer_.writes_at_end() && pending_.size() == 1 && pending_.front() == kTieSpace) {
    unit.space_before = true;
  } else {
    unit.lead_text.clear();
    pending_.clear();
  }
}

/// Erases what is in the way of a unit that joins the text before it: spaces, and the letters that
/// a suffix replaces.
void UnitWriter::AdjustTextBefore(CTranEntry& unit, int replaced) {
  pending_.clear();
  if (writer_.IsAtTextStart()) return;
  const bool is_suffix =
      unit.code == TranCode::kSuffix || unit.code == TranCode::kOrdinalSuffixWord;
  const bool can_erase = stage_.CanTakeBackText();
  const bool ends_clause =
      unit.code == TranCode::kCommaMark || unit.code == TranCode::kTerminalMark;
  const bool is_mark = ends_clause && (unit.text == "." || unit.text == ",");
  if (writer_.writes_at_end() && settings().translation.quote_tuck && is_mark) {
    const bool inches = IsDigitChar(writer_.GetCharBeforePrevious());
    if (writer_.GetPreviousChar() == '"' && !inches && can_erase) {
      writer_.EraseChar();
      unit.text += '"';
    }
    return;
  }
  const bool joins = is_suffix || !writer_.writes_at_end() || (ends_clause && HasLeftBlank());
  // The record is right in any case: readers for whom nothing can be erased get the word once more.
  if (!joins || state_.previous.text == " " || (!can_erase && !is_suffix)) return;
  while (!writer_.IsAtTextStart()) {
    const char character = writer_.GetPreviousChar();
    const bool is_space = character == ' ' || character == kTieSpace;
    if (!is_space && replaced <= 0) return;
    writer_.EraseChar();
    if (character != ' ') --replaced;
  }
}

void UnitWriter::SetLetterCase(CTranEntry& unit) {
  if (state_.number_style != 0 && IsWord(unit.code)) {
    const int word_class = unit.GetWordClass();
    if (word_class != kConjunction && word_class != kPreposition) state_.number_style = 0;
  }
  SetFirstLetter(unit);
  const bool inside_word =
      unit.code == TranCode::kSuffix || state_.previous.code == TranCode::kPrefix;
  switch (state_.capitals) {
    case CapitalsMode::kCapitalized:
      if (!inside_word) {
        unit.text = CapitalizeWords(pending_ + unit.text).substr(pending_.size());
      }
      break;
    case CapitalsMode::kAllCaps:
      unit.text = ToUpperCase(unit.text);
      break;
    case CapitalsMode::kLowerCase:
      unit.text = ToLowerCase(unit.text);
      break;
    default:
      break;
  }
}

void UnitWriter::SetFirstLetter(CTranEntry& unit) {
  const CTranEntry& previous = state_.previous;
  const bool is_glue = unit.code == TranCode::kGlue;
  std::string& text = unit.text;
  if (unit.code == TranCode::kSuffix && previous.code == TranCode::kTitle) return;
  if (previous.capitalize_next) {
    // Small words stay small in the name that a title asks for.
    const bool is_in_name = previous.HasWord() && !state_.sentence_begins && !is_glue;
    if (!is_in_name || !IsNonCapWord(text)) CapitalizeFirst(text);
  } else if (previous.lowercase_next) {
    LowercaseFirst(text);
  }
  if (is_glue || previous.capitalize_next) return;

  // French "l'avant-" and its like
  const bool elided_prefix =
      previous.code == TranCode::kPrefix && previous.text.find('-') != std::string::npos &&
      previous.text.find('\'') != std::string::npos && IsWordChar(previous.text.back());
  const bool joined = !previous.space_before && !previous.space_after && previous.text.empty() &&
                      previous.code == TranCode::kText && text != ToUpperCase(text);
  if (elided_prefix || joined) LowercaseFirst(text);
}

void UnitWriter::CountAndFrame(CTranEntry& unit) {
  const auto count = [this](DocInfoKey key) { stage_.AdjustDocCounter(key, 1); };
  switch (unit.text_type) {
    case kUntranslated: {
      if (unit.is_counted) count(DocInfoKey::kUntranslated);
      const std::string& borders = settings().translation.untran_borders;
      if (!borders.empty()) unit.text.insert(0, 1, borders[0]);
      if (borders.size() > 1) unit.text += borders[1];
      break;
    }
    case kAutoSelected:
      count(DocInfoKey::kConflictsSelected);
      count(DocInfoKey::kConflicts);
      break;
    case kConflict:
      count(DocInfoKey::kConflicts);
      break;
    default:
      break;
  }
}

void UnitWriter::WriteRun(std::string_view text, int type) {
  if (state_.redact) {
    type = kRedactedText;
  } else if (type == kUntranslated && text.find('\\') != std::string_view::npos) {
    type = kConflict;
  }
  writer_.Write(text, type);
}

/// "1{xord}st": the ending of an ordinal number stands higher, and keeps its small letters.
void UnitWriter::WriteWithRaisedEnding(std::string_view text, int type) {
  const auto mark = text.find(kRaisedEnding);
  WriteRun(text.substr(0, mark), type);
  if (mark == std::string_view::npos) return;
  text.remove_prefix(mark + kRaisedEnding.size());
  const std::string_view ending = text.substr(0, text.find(','));
  text.remove_prefix(ending.size());

  const int font_before = writer_.at().GetRunAttributes().font;
  FontEntry raised = writer_.document().GetFont(
      font_before != 0 ? font_before : writer_.at().GetFormatDefinition().font);
  raised.vertical = settings().document.superscript_rise;
  writer_.WriteFont(AddFont(raised));
  WriteRun(
      std::string{static_cast<char>(kLiteralOn)}.append(ending) + static_cast<char>(kLiteralOff),
      type);
  writer_.WriteFont(font_before);
  WriteRun(text, type);
}

/// A suffix may have made another word of the one before it, which has to agree once more.
void UnitWriter::RepeatGrammar(const CTranEntry& unit) {
  const bool has_agreed = unit.text.find(' ') != std::string::npos;
  if (!stage_.aids() || settings().translation.language != kFrench || has_agreed) return;
  state_.grammar.ForgetLastWord();
  const std::string word = writer_.GetWordBefore();
  const std::string agreed = GetReader().ReadText(word, unit).text;
  if (word.empty() || agreed == word || writer_.GetPreviousChar() != word.back()) return;
  const auto same = static_cast<std::size_t>(
      std::mismatch(word.begin(), word.end(), agreed.begin(), agreed.end()).first - word.begin());
  for (std::size_t i = same; i < word.size(); ++i) writer_.EraseChar();
  WriteRun(std::string_view(agreed).substr(same), unit.text_type);
}

}  // namespace quorvex
