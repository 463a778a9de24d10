#include "translation/text/number_assembly.h"

#include <algorithm>
#include <utility>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "translation/text/number_writing.h"
#include "translation/text/said_codes.h"
#include "translation/text/said_quantities.h"

namespace quorvex {

namespace {

constexpr int kNone = CTranEntry::kNoNumberFormat;
constexpr std::string_view kSpokenZero = "oh";
constexpr std::string_view kBeforeDecimals = " was is be of blew about over under above below ";

bool IsOrdinal(TranCode code) {
  return code == TranCode::kOrdinalWord || code == TranCode::kOrdinalDigits;
}

/// "1" and its word in the user's language.
bool IsOne(std::string_view text, const NumberSettings& numbers) {
  return text == numbers.words[1] || text == "1";
}

/// "point" as it was said, which is an ordinary word as well.
bool IsDecimalWord(const CTranEntry& unit, const NumberSettings& numbers) {
  return unit.code == TranCode::kDecimalPoint && unit.text == numbers.decimal_word;
}

/// "dollar" and a stroke for the plural are "dollars".
bool MakesCurrencyPlural(const CTranEntry& unit, const TranState& state) {
  return unit.IsPluralEnding() && state.singular_currency &&
         FindCurrency(LastWord(state.held.text)) >= 0;
}

/// Of "nineties" the "ninety"; empty for other words.
std::string TensOfDecade(std::string_view word) {
  if (!word.ends_with("ties")) return {};
  std::string tens(word.substr(0, word.size() - 3));
  tens += 'y';
  return ValueOfWords(tens) != 0 ? tens : std::string();
}

/// "one oh two", "nine oh two one oh"
bool IsSaidDigitByDigit(std::string_view words) {
  constexpr BigNumber kTen = 10;
  return !words.empty() &&
         std::ranges::all_of(SplitString(words, ' '), [](const std::string& word) {
           const BigNumber value = ValueOfWords(word);
           return word == kSpokenZero || word == "zero" || (value > 0 && value < kTen);
         });
}

/// "nineteen oh five", "nine oh two one oh", "point one oh six" and "the nineteen nineties". Other
/// numbers don't go on with these words.
bool GoesOnLikeYear(const CTranEntry& unit, const TranState& state, const UserSettings& settings) {
  constexpr BigNumber kFirstCentury = 13;
  constexpr BigNumber kLastCentury = 20;
  if (settings.translation.language != kEnglish) return false;
  const bool is_zero = unit.text == kSpokenZero;
  if (!is_zero && TensOfDecade(unit.text).empty()) return false;
  const BigNumber value = ValueOfWords(state.held.text);
  if (is_zero) {
    constexpr std::size_t kMonthAndDay = 2;  // "three fifteen oh four"
    return IsSaidDigitByDigit(state.held.text) || (value >= 10 && value < 100) ||
           SplitGroups(state.held.text).size() == kMonthAndDay ||
           state.held.text.find(settings.numbers.decimal_word) != std::string::npos;
  }
  return value >= kFirstCentury && value <= kLastCentury;
}

/// Notes "a hundred" and "a thousand", which begin no number. What goes on with them stays in
/// words too: "a hundred and $50" would be another sum.
void FollowBareMagnitude(const CTranEntry& unit, TranState& state) {
  if (state.held.IsNumber() && !state.held.text.empty()) return;
  const bool goes_on = unit.code == TranCode::kGroupWord || unit.code == TranCode::kWrittenNumber ||
                       unit.code == TranCode::kDigits || unit.text == ",";
  state.number_began_in_words = (state.number_began_in_words && goes_on) ||
                                (unit.code == TranCode::kMagnitude && !state.held.IsNumber());
}

bool IsDayAndYear(int format) {
  return format == CNumStr::kDayAndYear || format == CNumStr::kOrdinalDayAndYear;
}

/// A form that has been asked for gives way only to one that says more.
void OfferNumberFormat(TranState& state, int format) {
  const bool says_more = format == CNumStr::kMoney || format == CNumStr::kOrdinal;
  if (state.number_format == kNone || (state.number_format == CNumStr::kQuantity && says_more)) {
    state.number_format = format;
  }
}

bool ApplyFrenchMagnitude(CTranEntry& unit, const TranState& state) {
  const bool can_begin = unit.text == "cent" || unit.text == "mille";
  const std::string& held = state.held.text;
  const bool follows_magnitude =
      held.ends_with("mille") || held.ends_with("million") || held.ends_with("millions");
  if (state.held.IsNumber() && !(follows_magnitude && can_begin)) return false;
  if (can_begin) {
    unit.kind = UnitKind::kNumber;
    return true;
  }
  unit.code = TranCode::kText;
  return false;
}

/// Quantities decide how French and Italian words behind them agree.
void NoteQuantity(TranState& state, std::string_view text, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  int& flags = state.grammar.flags;
  flags &= ~1;
  if (!IsOne(text, numbers) && text != numbers.words[NumberRules::kFirstOrdinal]) {
    if (settings.translation.language == kItalian) state.grammar.values[2] = 4;
    if (settings.translation.language == kFrench) flags = (flags | 1) & ~8;
  }
  if (settings.translation.language == kFrench && (text == "un" || text == "une")) flags &= ~7;
}

/// Whether the decimals of "5.5" have been written in digits, so that no number word joins them.
bool HasWrittenDecimals(std::string_view held, const NumberSettings& numbers) {
  const auto end = held.find_last_not_of("0123456789 ") + 1;  // of the mark
  const std::string_view mark = LastWord(held.substr(0, end));
  return end < held.size() && (mark == "." || mark == numbers.decimal_word);
}

/// Whether the minutes of "3:30" and "at 9 30" have both digits, so that no number word joins them.
bool HasWrittenMinutes(const TranState& state, const CTranEntry& next) {
  constexpr std::size_t kDigits = 2;
  constexpr BigNumber kLastHour = 12;
  const std::string held = JoinDigits(state.held.text);
  const auto blank = held.find(' ');
  const std::string_view minutes = std::string_view(held).substr(blank + 1);
  if (minutes.size() != kDigits || !std::ranges::all_of(minutes, IsDigitChar)) return false;
  if (blank == held.npos) return state.previous.text == ":";
  const BigNumber hour = ValueOfWords(held.substr(0, blank));
  return hour >= 1 && hour <= kLastHour && MayBeBeforeHour(PlaceOfNumber(state, next));
}

/// Whether "thirty second" is no rank: "a thirty second clip" and "two thirty second clips", but
/// not "the thirty second day" and "a twenty second floor apartment".
bool IsLengthInSeconds(std::string_view said, const CTranEntry& next, const TranState& state) {
  constexpr std::string_view kRanked =
      " floor street avenue birthday anniversary day week year time district circuit century ";
  const bool is_one = said.find(' ') == said.npos;
  const bool is_counted = is_one ? IsAmong(WordBefore(state), " a an minute minutes ")
                                 : ValueOfWords(said.substr(0, said.find(' '))) < 10 &&
                                       (NamesSeveral(next) || said.starts_with("one ")) &&
                                       WordBefore(state) != "the";
  return is_counted && next.code == TranCode::kText && !IsName(next) &&
         !IsAmong(FirstWord(next.text), kRanked);
}

/// Takes a word off the held number that the next unit shows to be no part of it: the "point" of
/// "a ten point lead", the "second" of "thirty seconds". Gives it with its blank. Of
/// "nineteen nineties" it is the "s".
std::string TakeOffOrdinaryWord(const CTranEntry& next, TranState& state,
                                const NumberSettings& numbers) {
  std::string& text = state.held.text;
  const auto blank = text.rfind(' ');
  if (blank == std::string::npos) return {};
  const std::string word = text.substr(blank + 1);
  if (const std::string tens = TensOfDecade(word); !tens.empty()) {
    text.replace(blank + 1, std::string::npos, tens);
    return "s";
  }
  const std::string said = text.substr(0, blank);
  const bool is_length = word == "second" && IsLengthInSeconds(said, next, state);
  if (is_length && said.find(' ') != said.npos) {  // "two thirty-second clips"
    state.number_format = kNone;
    text = said.substr(0, said.find(' '));
    return said.substr(said.find(' ')) + "-second";
  }
  const bool is_seconds = is_length || (word == "second" && next.IsPluralEnding());
  if (!is_seconds && word != numbers.decimal_word && word != kSpokenZero) return {};
  // "five five oh" is 550 and "four point oh" 4.0, while "at ten oh" is an hour and a surprise.
  const std::string_view before = std::string_view(text).substr(0, blank);
  const bool has_digits = before.find(' ') != std::string_view::npos && IsSaidDigitByDigit(before);
  const bool has_point = before.ends_with(' ' + numbers.decimal_word) ||
                         before.find(numbers.decimal_word + ' ') != std::string_view::npos;
  if (word == kSpokenZero && (has_digits || has_point)) return {};
  if (is_seconds) state.number_format = kNone;
  text.resize(blank);
  return (is_length ? '-' : ' ') + word;
}

/// Takes the "point " off "he made a point two men heard". "He blew a point one six" and "it tested
/// at point one five" are decimals.
std::string TakeOffOrdinaryPoint(const CTranEntry& next, TranState& state,
                                 const NumberSettings& numbers) {
  const std::string point = numbers.decimal_word + ' ';
  std::string& text = state.held.text;
  const std::string before = WordBefore(state);
  if (!text.starts_with(point) || IsAmong(before, kBeforeDecimals)) return {};
  const std::string_view places = std::string_view(text).substr(point.size());
  const NumberReading reading = ReadNumber(places);
  const bool has_places = reading.amounts.size() == 1 && reading.amounts[0].Digits().size() > 1 &&
                          (before == "a" || IsSaidDigitByDigit(places));
  // "it draws point five amps", "a point two percent solution", but "he made a point two minutes
  // later"; "I gave her point five milligrams", but "she made her point two minutes later"
  const bool is_measured = NamesMeasure(next) && (!IsAmong(before, " a her ") || !NamesTime(next));
  if ((has_places && !NamesSeveral(next)) || is_measured) return {};
  text.erase(0, point.size());
  return point;
}

/// "May" and "page" ask for the form of what follows. It isn't meant for what is counted: "in May
/// two men came", "they changed the number two years ago".
void KeepFormFromQuantity(const CTranEntry& next, TranState& state) {
  const NumberReading reading = ReadNumber(state.held.text);
  if (reading.is_ordinal || reading.amounts.empty()) return;
  const Amount& amount = reading.amounts[0];
  const bool is_one = amount.groups.size() == 1 && amount.groups[0].from_words;
  if (is_one && state.number_style == CNumStr::kNumerals &&
      IsSurelyCounted(state.held.text, next)) {
    state.number_style = CNumStr::kByRange;
  }
  if (!IsDayAndYear(state.number_format)) return;
  // "on May 15 two weeks later", but "June 20, 12 men" needs its comma.
  const bool is_clear = amount.groups.size() == 1 || CNumStr(LastWord(state.held.text)).IsInRange();
  const bool is_counted =
      is_clear && next.text != "of" && WhatIsCounted(amount, next, state) != Counted::kNothing;
  if (is_counted || state.date == DatePlace::kWithinMonth) state.number_format = kNone;
}

/// "at 2 30 PM"
bool IsHourOfDay(const CTranEntry& next, const TranState& state) {
  return next.text == "PM" || next.text == "AM" || next.text == "pm" ||
         (next.text == "am" && MayBeBeforeHour(state.date));
}

/// "with two T's" and "three five K races", but not "apartment three B"
bool CountsLetters(const CTranEntry& letter, const TranState& state) {
  const CNumStr number(SplitGroups(state.held.text).back());
  return letter.text.size() == 1 && IsLetter(letter.text.front()) && !number.IsBareDigits() &&
         number.IsInRange() && state.number_style == CNumStr::kByRange && !BearsDigits(state) &&
         !IsAmong(WordBefore(state), " a an the ");
}

}  // namespace

bool ApplyNumberRules(CTranEntry& unit, TranState& state, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  if (!numbers.use_number_rules) return false;
  bool needs_one = false;
  if (settings.translation.language != kFrench) FollowBareMagnitude(unit, state);
  switch (unit.code) {
    case TranCode::kDigits:
    case TranCode::kOrdinalDigits:
      unit.kind = UnitKind::kNumber;
      if (unit.code == TranCode::kOrdinalDigits) unit.number_format = CNumStr::kOrdinal;
      break;
    case TranCode::kWrittenNumber:
    case TranCode::kDecimalPoint:
      if (!numbers.ignore_written_numbers) unit.kind = UnitKind::kNumber;
      break;
    case TranCode::kOrdinalWord:
      if (numbers.ignore_written_numbers) {
        unit.code = TranCode::kWrittenNumber;
      } else {
        unit.kind = UnitKind::kNumber;
      }
      if (!unit.text.empty()) unit.number_format = CNumStr::kOrdinal;
      break;
    case TranCode::kOrdinalMagnitude:
      unit.number_format = CNumStr::kOrdinal;
      unit.code = TranCode::kWrittenNumber;
      break;
    case TranCode::kMagnitude:
      unit.takes_group_word = numbers.process_group_word;
      unit.code = TranCode::kDigits;
      if (unit.text != numbers.words[NumberRules::kHundred]) {
        unit.number_format = CNumStr::kQuantity;
        unit.group_digits = true;
      }
      if (settings.translation.language == kFrench) needs_one = ApplyFrenchMagnitude(unit, state);
      break;
    case TranCode::kCurrencyWord:
      unit.number_format = CNumStr::kMoney;
      unit.takes_group_word = numbers.process_group_word;
      break;
    default:
      break;
  }
  const bool begins_in_glue = unit.IsNumber() && !state.held.IsNumber() && state.previous.glue;
  if (begins_in_glue && unit.number_format == kNone) state.number_format = CNumStr::kGeneric;
  return needs_one;
}

bool JoinNumber(const CTranEntry& unit, TranState& state, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  CTranEntry& held = state.held;
  if (MakesCurrencyPlural(unit, state)) return true;
  if (state.number_closed) return false;
  const bool is_date = IsDayAndYear(state.number_format);
  const bool may_be_date =
      is_date || state.number_format == kNone || state.number_format == CNumStr::kQuantity;
  // "since seven twenty seven twenty" goes on with its year.
  const DatePlace place = is_date                        ? DatePlace::kBehindMonth
                          : WordBefore(state) == "since" ? DatePlace::kBeforeYear
                                                         : state.date;
  // "between two thousand and twenty ten"
  const std::string century = ' ' + numbers.group_word + " twenty";
  const bool ends_range = WordBefore(state) == "between" && held.text.ends_with(century);
  if (may_be_date && !ends_range && IsDateComplete(held.text, place, unit)) return false;
  // "At 3:30 two men came."
  const bool is_complete = HasWrittenMinutes(state, unit) || HasWrittenDecimals(held.text, numbers);
  if (unit.code == TranCode::kWrittenNumber && is_complete) return false;
  if (IsOrdinal(held.code)) {
    state.number_format = CNumStr::kOrdinal;
    if (!held.text.empty()) return false;
  }
  if (unit.code == TranCode::kOrdinalWord &&
      (held.code == TranCode::kWrittenNumber || held.code == TranCode::kDigits)) {
    const auto has = [&](std::string_view part) {
      return held.text.find(part) != std::string::npos;
    };
    const std::string_view symbol(&numbers.decimal_symbol, 1);
    // "one third" and "one tenth" are parts of a whole.
    const bool ends_in_one = LastWord(held.text) == numbers.words[1];
    if (ends_in_one || has(symbol) || has(numbers.decimal_word)) return false;
    if (!held.text.empty() && !ContinuesNumber(held.text, unit.text)) return false;
  }
  // "twenty-fifth" is complete.
  const bool is_ordinal = IsOrdinal(unit.code) || unit.number_format == CNumStr::kOrdinal;
  if (is_ordinal && unit.code != TranCode::kNumberCommand) state.number_closed = true;
  if (unit.IsNumber() || GoesOnLikeYear(unit, state, settings)) return true;

  switch (unit.code) {
    case TranCode::kGroupWord:
      return held.takes_group_word;
    case TranCode::kWrittenNumber:
    case TranCode::kDigits:
    case TranCode::kOrdinalDigits:
      return true;
    case TranCode::kSingularMeasure:
      if (numbers.measure_digits) state.number_style = CNumStr::kNumerals;
      // "a 10-minute recess", but "1 minute" and "a 4 by 6 centimeter mass"
      if (!IsOne(held.text, numbers) && !held.text.empty() &&
          state.date != DatePlace::kWithinSize) {
        held.separator = "-";
      }
      return false;
    case TranCode::kPluralMeasure:
      if (numbers.measure_digits) state.number_style = CNumStr::kNumerals;
      if (settings.translation.tie_related_items) held.separator = kTieSpace;
      return false;
    case TranCode::kCurrencyWord: {
      // What the user's list lacks is a word like others: "€250 dollars" would be another sum.
      bool singular = false;
      const int currency = FindCurrency(unit.text, &singular);
      if (currency < 0) return false;
      state.number_format = CNumStr::kMoney;
      const CCurrency& found = numbers.currencies[static_cast<std::size_t>(currency)];
      state.singular_currency = singular;
      if (state.currency < 0) state.currency = currency;
      state.currency_follows |= found.Follows();
      state.number_closed = found.Closes();
      return true;
    }
    case TranCode::kDecimalPoint:
      return true;
    case TranCode::kOrdinalSuffixWord:
      state.number_format = CNumStr::kOrdinal;
      return false;
    default:
      if (unit.glue && state.number_format == kNone && held.code != TranCode::kDecimalPoint &&
          !CountsLetters(unit, state)) {
        state.number_format = CNumStr::kGeneric;
      }
      return false;
  }
}

CTranEntry MergeNumbers(const CTranEntry& unit, TranState& state, const UserSettings& settings) {
  const bool ties = settings.translation.tie_related_items;
  const CTranEntry& held = state.held;
  if (MakesCurrencyPlural(unit, state)) {
    state.singular_currency = false;
    CTranEntry plural = held;
    plural.strokes += unit.strokes;
    plural.takes_hidden_place |= unit.takes_hidden_place;
    return plural;
  }
  OfferNumberFormat(state, held.number_format);
  if (unit.code == TranCode::kNumberCommand) state.number_format = kNone;
  OfferNumberFormat(state, unit.number_format);

  CTranEntry merged = held;
  merged.code = TranCode::kDigits;
  merged.group_word_is_last = held.takes_group_word && unit.code == TranCode::kGroupWord;
  merged.strokes += unit.strokes;
  merged.takes_hidden_place |= unit.takes_hidden_place;
  merged.takes_group_word = unit.takes_group_word;
  merged.number_format = state.number_format;
  merged.group_digits |= unit.group_digits;
  merged.separator = " ";
  // Text that was chosen in a conflict keeps its type, so that it can still be chosen anew.
  const bool is_choice = held.text_type == kAutoSelected || held.text_type == kUserSelected;
  if (!is_choice || unit.text_type != held.text_type) merged.text_type = kPlainText;
  merged.glue = settings.numbers.glue_num;
  merged.dash = 0;
  // A fraction alone is a word of its own: "it was .08".
  const std::string& before = state.previous.text;
  merged.space_before |= held.text == "." && !before.empty() && !IsDigitChar(before.back());
  if (held.text.empty() && unit.text.empty()) {
    merged.separator = held.separator;  // one more command in front of the number
  } else if (held.text.empty()) {
    merged.text = unit.text;
    // A command in front of the number has taken the space that was due.
    if (state.previous.separator.empty() && state.previous.space_after) {
      state.previous.separator = ties ? kTieSpace : ' ';
    }
  } else if (unit.text.empty()) {
    if (ties) merged.separator = kTieSpace;
  } else {
    merged.text += ' ' + unit.text;
  }
  return merged;
}

bool IsOrdinaryWord(const CTranEntry& held, const CTranEntry& next, const TranState& state,
                    const UserSettings& settings) {
  constexpr std::string_view kBeforePlaces =
      " the that this which what some any each every one no my your his our their same ";
  if (!held.IsNumber()) return false;
  const bool is_number = next.text == kSpokenZero || next.code == TranCode::kDigits ||
                         (next.IsNumber() && next.code == TranCode::kWrittenNumber);
  if (held.text == kSpokenZero) return !is_number;
  if (!IsDecimalWord(held, settings.numbers)) return false;
  return settings.translation.language != kEnglish || !is_number ||
         (next.text != kSpokenZero && IsAmong(WordBefore(state), kBeforePlaces));
}

void PartFromLetters(std::string_view letters, const CTranEntry& next, TranState& state) {
  const std::string& number = state.held.text;
  const bool joins = state.previous.glue && state.previous.code == TranCode::kGlue && !state.glue;
  if (!joins || std::ranges::any_of(number, IsDigitChar)) return;
  // "the MRI | one of the nurses", but "Exhibit A1 of the binder" and "look at PX5 more closely"
  const bool may_be_code = IsAmong(next.text, " of more ");
  const bool is_one = number == "one";
  const bool is_measured =
      next.code == TranCode::kPluralMeasure || (is_one && next.code == TranCode::kSingularMeasure);
  // Of several numbers the first may be the letters': "the F-150 two miles away".
  const bool is_count = may_be_code ? is_one && letters.size() > 1
                                    : SplitGroups(number).size() == 1 &&
                                          (is_measured || IsSurelyCounted(number, next));
  const bool is_hour = state.number_format == CNumStr::kTime || IsHourOfDay(next, state);
  if (!is_count && !is_hour) return;
  state.previous.glue = false;
  if (state.number_format == CNumStr::kGeneric) state.number_format = kNone;
}

int ConvertNumber(const CTranEntry& next, TranState& state, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  CTranEntry& held = state.held;
  if (held.group_word_is_last) held.text.resize(held.text.rfind(' '));  // written below
  const std::string ordinary_word = TakeOffOrdinaryWord(next, state, numbers);
  const std::string ordinary_start = TakeOffOrdinaryPoint(next, state, numbers);
  KeepFormFromQuantity(next, state);
  if (IsHourOfDay(next, state) && state.number_format == kNone) {
    state.number_format = CNumStr::kTime;
  }
  int form = state.number_format;
  if (!held.text.empty()) {
    WrittenNumbers written = WriteNumbers(held.text, next, state, settings);
    form = written.first_form;
    const bool is_hour = form == CNumStr::kTime && state.number_format == kNone;
    // "at nine thirty twelfth Street" is still to be mended.
    const NumberSense sense = is_hour                                ? NumberSense::kHour
                              : IsSaidAmount(held.text, next, state) ? NumberSense::kAmount
                                                                     : NumberSense::kOpen;
    if (form != CNumStr::kOrdinal) state.last_number = sense;
    if (form == CNumStr::kQuantity) NoteQuantity(state, held.text, settings);
    held.text = std::move(written.text);
    // "twenty-five hundred-milligram tablets" would be twenty-five of them.
    const auto blank = held.text.rfind(' ');
    const bool is_phrase = blank != held.text.npos && IsLetter(held.text.back());
    if (held.separator == "-" && is_phrase) held.separator = " ";
  }
  held.text.insert(0, ordinary_start).append(ordinary_word);
  constexpr std::string_view kTens[] = {"wentys", "hirtys",  "ortys",  "iftys",
                                        "ixtys",  "eventys", "ightys", "inetys"};  // not "zlotys"
  const auto ends = [&](std::string_view tens) { return held.text.ends_with(tens); };
  if (std::ranges::any_of(kTens, ends)) held.text.replace(held.text.size() - 2, 2, "ies");

  const std::string& text = held.text;
  const bool has_digits_outside =
      !text.empty() && (IsDigitChar(text.front()) || text.front() == numbers.decimal_symbol) &&
      IsDigitChar(text.back());
  held.glue = has_digits_outside && numbers.glue_num && !next.IsNumber();
  held.number_format = state.number_format = kNone;
  if (text.empty()) {
    // "pages three to five"
    if (!next.IsPluralEnding()) state.number_style = CNumStr::kByRange;
  } else {
    state.sticky_number_format = kNone;
  }
  if (held.group_word_is_last) held.text += ' ' + numbers.group_word;
  held.group_word_is_last = false;
  state.currency = -1;
  state.currency_follows = state.singular_currency = state.number_closed = false;
  state.number_began_in_words = false;
  return form;
}

}  // namespace quorvex
