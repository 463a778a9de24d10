#include "suggest/list/number_forms.h"

#include "command_ids.h"
#include "core/numbers/marked_digits.h"
#include "core/numbers/num_str.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

constexpr std::size_t kDigitsOfSmallNumber = 3;
constexpr std::size_t kDigitsOfTime = 4;
constexpr std::size_t kDigitsOfDate = 8;

std::u16string AsRead(std::string converted) {
  ReplaceAll(converted, kRaisedEnding, "");
  std::erase_if(converted, IsLiteralMark);
  return StdStringToWString(converted);
}

}  // namespace

void AddNumberForms(SuggestionList& list, const std::string& text, bool at_text_start,
                    const CUserSet& user) {
  if (text.empty()) return;
  CNumStr number(text, at_text_start);
  const bool is_money = number.kind == NumberRules::kMoney;
  const auto offer = [&](int form) {
    // "50 cents" must not be offered as "50", which would lose that it is money.
    if (!FitsMarkedDigits(text, form) || (is_money && form != CNumStr::kMoney)) return;
    const std::string converted = number.Convert(form);
    const std::u16string label = AsRead(converted);
    if (label.empty() || label == AsRead(text)) return;
    list.Add(
        {.code = SuggestionList::kNumber, .label = label, .value = StdStringToWString(converted)});
  };

  const std::size_t digits = number.digits().size();
  if (digits > kDigitsOfSmallNumber || !number.decimals().empty()) {
    number.style = CNumStr::kNumerals;
    for (const int form : {CNumStr::kQuantity, CNumStr::kMoney, CNumStr::kGeneric}) offer(form);
    const auto& rules = user.settings.numbers.digit_rules;
    if (digits < rules.size() && rules[digits] > CNumStr::kQuantity) offer(rules[digits]);
  } else {
    const bool is_figure = IsDigitChar(text.front());
    number.style = is_figure ? CNumStr::kWrittenOut : CNumStr::kNumerals;
    offer(number.kind == NumberRules::kOrdinal ? CNumStr::kOrdinal : CNumStr::kQuantity);
    if (is_figure && !IsDigitChar(text.back())) offer(CNumStr::kOrdinal);
    number.kind = NumberRules::kMoney;
    number.style = CNumStr::kByRange;
    number.style = number.IsInRange() ? CNumStr::kWrittenOut : CNumStr::kNumerals;
    offer(CNumStr::kMoney);
  }
  if (digits > 1 && digits <= kDigitsOfDate) offer(CNumStr::kDate);
  if (digits > 0 && digits <= kDigitsOfTime) offer(CNumStr::kTime);
  offer(CNumStr::kRoman);
  list.AddCommand(cmd::kConvertNumbers);
}

}  // namespace quorvex
