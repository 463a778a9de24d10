#include "translation/text/number_assembly.h"

#include <vector>

#include "core/language/language_rules.h"
#include "core/numbers/num_str.h"
#include "core/numbers/number_reader.h"
#include "core/text/chars.h"

namespace quorvex {

namespace {

constexpr char kTieSpace = static_cast<char>(kLockSpace);
constexpr int kNone = CTranEntry::kNoNumberFormat;

bool IsOrdinal(TranCode code) {
  return code == TranCode::kOrdinalWord || code == TranCode::kOrdinalDigits;
}

/// "1" and its word in the user's language.
bool IsOne(std::string_view text, const NumberSettings& numbers) {
  return text == numbers.words[1] || text == "1";
}

std::size_t CountNumbers(const std::string& text) {
  std::size_t count = 0;
  for (const Amount& amount : ReadNumber(text).amounts) count += amount.groups.size();
  return count;
}

/// "twenty" goes on with "fifth", but "two thirds" and "505 Fifth Street" are two numbers each.
bool GoesOn(const std::string& number, const std::string& more) {
  return CountNumbers(number + more) == CountNumbers(number);
}

/// "five hundred and ten" is one number, "one hundred and two hundred" are two.
std::vector<std::string> SplitNumbers(const std::string& text, const std::string& link) {
  std::vector<std::string> numbers;
  std::size_t from = 0;
  while (from != std::string::npos) {
    const std::size_t end = text.find(link, from);
    const std::string number = text.substr(from, end - from);
    if (!numbers.empty() && GoesOn(numbers.back(), link + number)) {
      numbers.back() += link + number;
    } else {
      numbers.push_back(number);
    }
    from = end == std::string::npos ? end : end + link.size();
  }
  return numbers;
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

}  // namespace

bool ApplyNumberRules(CTranEntry& unit, TranState& state, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  if (!numbers.use_number_rules) return false;
  bool needs_one = false;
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
  if (state.number_closed) return false;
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
    if (has(numbers.words[1]) || has(symbol) || has(numbers.decimal_word)) return false;
    if (!held.text.empty() && !GoesOn(held.text, ' ' + unit.text)) return false;
  }
  // "twenty-fifth" is complete.
  const bool is_ordinal = IsOrdinal(unit.code) || unit.number_format == CNumStr::kOrdinal;
  if (is_ordinal && unit.code != TranCode::kNumberCommand) state.number_closed = true;
  if (unit.IsNumber()) return true;

  switch (unit.code) {
    case TranCode::kGroupWord:
      return held.takes_group_word;
    case TranCode::kWrittenNumber:
    case TranCode::kDigits:
    case TranCode::kOrdinalDigits:
      return true;
    case TranCode::kSingularMeasure:
      // "a 10-minute recess", but "one minute"
      if (IsOne(held.text, numbers)) return false;
      if (numbers.measure_digits) state.number_style = CNumStr::kNumerals;
      held.separator = "-";
      return false;
    case TranCode::kPluralMeasure:
      if (numbers.measure_digits) state.number_style = CNumStr::kNumerals;
      if (settings.translation.tie_related_items) held.separator = kTieSpace;
      return false;
    case TranCode::kCurrencyWord: {
      state.number_format = CNumStr::kMoney;
      bool singular = false;
      const int currency = FindCurrency(unit.text, &singular);
      if (currency < 0) return false;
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
      if (unit.glue && state.number_format == kNone && held.code != TranCode::kDecimalPoint) {
        state.number_format = CNumStr::kGeneric;
      }
      return false;
  }
}

CTranEntry MergeNumbers(const CTranEntry& unit, TranState& state, const UserSettings& settings) {
  const bool ties = settings.translation.tie_related_items;
  const CTranEntry& held = state.held;
  OfferNumberFormat(state, held.number_format);
  if (unit.code == TranCode::kNumberCommand) state.number_format = kNone;
  OfferNumberFormat(state, unit.number_format);

  CTranEntry merged = held;
  merged.code = TranCode::kDigits;
  merged.group_word_is_last = held.takes_group_word && unit.code == TranCode::kGroupWord;
  merged.strokes += unit.strokes;
  merged.takes_group_word = unit.takes_group_word;
  merged.number_format = state.number_format;
  merged.group_digits |= unit.group_digits;
  merged.separator = " ";
  merged.text_type = kPlainText;
  merged.glue = settings.numbers.glue_num;
  merged.dash = 0;
  if (held.text.empty()) {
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

int ConvertNumber(TranState& state, const UserSettings& settings) {
  const NumberSettings& numbers = settings.numbers;
  CTranEntry& held = state.held;
  const bool at_sentence_start =
      state.previous.separator == "  " || state.previous.code == TranCode::kParagraph;
  const std::string link = ' ' + numbers.group_word + ' ';
  const std::vector<std::string> said = SplitNumbers(held.text, link);

  int form = state.number_format;
  if (form == kNone) {
    const std::size_t digits = CNumStr(said.front(), at_sentence_start).digits().size();
    form = digits == 0                           ? CNumStr::kQuantity
           : digits < numbers.digit_rules.size() ? numbers.digit_rules[digits]
                                                 : CNumStr::kGeneric;
  }
  if (form == CNumStr::kQuantity && !held.text.empty()) NoteQuantity(state, held.text, settings);
  if (!held.text.empty()) {
    held.text.clear();
    for (const std::string& one : said) {
      const bool is_first = &one == &said.front();
      CNumStr number(one, at_sentence_start && is_first);
      number.style = state.number_style;
      number.group_digits = numbers.currency_comma || held.group_digits;
      number.currency = is_first ? state.currency : -1;
      number.singular_currency = state.singular_currency && &one == &said.back();
      number.month_names = state.month_names;
      const bool is_plain = form == CNumStr::kMoney && number.kind != NumberRules::kMoney;
      if (!is_first) held.text += link;
      held.text += number.Convert(is_plain && !is_first ? CNumStr::kQuantity : form);
    }
  }

  const std::string& text = held.text;
  const bool has_digits_outside =
      !text.empty() && (IsDigitChar(text.front()) || text.front() == numbers.decimal_symbol) &&
      IsDigitChar(text.back());
  held.glue = has_digits_outside && numbers.glue_num;
  held.number_format = state.number_format = kNone;
  if (text.empty()) {
    state.number_style = CNumStr::kByRange;
  } else {
    state.sticky_number_format = kNone;
  }
  if (held.group_word_is_last) held.text += ' ' + numbers.group_word;
  held.group_word_is_last = false;
  state.currency = -1;
  state.currency_follows = state.singular_currency = state.number_closed = false;
  return form;
}

}  // namespace quorvex
