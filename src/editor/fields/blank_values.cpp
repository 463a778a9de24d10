#include "editor/fields/blank_values.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/expr_parser.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

constexpr std::size_t kLongestNumber = 63;
constexpr int kFirstYear = 1900;  // from which std::tm counts
constexpr auto kNowhere = std::u16string_view::npos;

bool IsNumberVariable(std::u16string_view name, std::u16string_view value) {
  const auto is_letter = [](char16_t c) { return c < 0x80 && IsLetter(c); };
  return !name.empty() && std::ranges::all_of(name, is_letter) && !value.empty() &&
         value.size() <= kLongestNumber && value.find_first_not_of(u"0123456789.") == kNowhere;
}

/// The number of pages. They are counted in the background, so for a new transcript the last one is
/// used.
int CountPages(CEngDoc& document) {
  if (const int counted = document.GetInfoInt(DocInfoKey::kPagesBilled)) return counted;
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return end.GetAbsPage();
}

/// The next separator in the text. Behind a "_" it is an ordinary character and doesn't count.
std::size_t FindSeparator(std::u16string_view text, char16_t separator, std::size_t from) {
  std::size_t place = text.find(separator, from);
  while (place != kNowhere && place > 0 && text[place - 1] == u'_') {
    place = text.find(separator, place + 1);
  }
  return place;
}

}  // namespace

std::u16string EvaluateFormula(std::u16string_view formula, const CDocHandle& at) {
  const std::tm today = LocalTime(GetUnixTime());
  const StrokeTime time = at.GetTime().time;
  const std::pair<std::string, int> known[] = {{"PAGES", CountPages(at.GetDocument())},
                                               {"PAGE", at.GetPage()},
                                               {"YEAR", today.tm_year + kFirstYear},
                                               {"MONTH", today.tm_mon + 1},
                                               {"DAY", today.tm_mday},
                                               {"HOUR", time.hour},
                                               {"MINUTE", time.minute},
                                               {"SECOND", time.second}};
  ExprParser parser;
  for (const auto& [name, value] : known) parser.Evaluate(name + '=' + IntToString(value));
  for (const auto& [name, value] : at.GetDocument().header().user_data) {
    if (IsNumberVariable(name, value)) parser.Evaluate(WStringToStdString(name + u'=' + value));
  }
  const std::string result = parser.Evaluate(WStringToStdString(formula));
  return result.starts_with("Error") ? u"" : StdStringToWString(result);
}

std::u16string CountOn(std::u16string_view variable, std::u16string value) {
  if (value.empty()) return value;
  const bool by_value = variable.ends_with(u"AUTO");
  if (variable.ends_with(u"NUM") || (by_value && IsDigitChar(value.front()))) {
    const std::int64_t number = WStringToInt(value);
    return number >= 1 ? IntToWideText(number + 1) : value;
  }
  if (!by_value && !variable.ends_with(u"ALPHA")) return value;
  if (ToUpperChar(value.front()) == u'Z') return std::u16string(value.size() + 1, u'A');
  for (char16_t& letter : value) ++letter;
  return value;
}

std::u16string ListEntryParts::Begin(std::u16string_view entry) {
  rest_ = entry.substr(FindSeparator(entry, u'@', 1) + 1);
  return TakePart();
}

bool ListEntryParts::HasMore() const {
  const bool is_remark =
      rest_.starts_with(u'[') && (rest_.ends_with(u']') || rest_.ends_with(u"]+"));
  return !rest_.empty() && !is_remark;
}

std::optional<std::u16string> ListEntryParts::TakeNext() {
  if (!HasMore()) return {};
  return TakePart();
}

std::u16string ListEntryParts::TakePart() {
  std::u16string part = rest_.substr(0, FindSeparator(rest_, u'+', 0));
  rest_.erase(0, part.size() + 1);
  ReplaceAllW(part, u"_@", u"@");
  ReplaceAllW(part, u"_+", u"+");
  return part;
}

}  // namespace quorvex
