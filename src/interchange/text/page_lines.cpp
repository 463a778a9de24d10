#include "interchange/text/page_lines.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kDigits = u"0123456789";

std::vector<ForeignLine> CutIntoLines(std::u16string_view text) {
  std::vector<ForeignLine> lines(1);
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == u'\r' || text[i] == u'\n') {
      if (text.substr(i).starts_with(u"\r\n")) ++i;
      lines.emplace_back();
    } else if (text[i] == u'\v' || text[i] == u'\f') {
      // A break within a paragraph, or of the page, also ends a word.
      if (!lines.back().text.empty()) lines.emplace_back();
    } else if (text[i] == u'\t') {
      lines.back().text += u"   ";
    } else if (text[i] >= u' ') {
      lines.back().text += text[i];
    }
  }
  for (ForeignLine& line : lines) line.text.erase(line.text.find_last_not_of(u' ') + 1);
  return lines;
}

/// "0" in the pattern stands for a digit.
bool Matches(std::u16string_view text, std::u16string_view pattern) {
  return text.size() >= pattern.size() &&
         std::equal(pattern.begin(), pattern.end(), text.begin(),
                    [](char16_t p, char16_t c) { return p == u'0' ? IsDigitChar(c) : p == c; });
}

struct Timecode {
  std::size_t at;
  std::size_t length;
  StrokeTime time;
  bool is_certain;  ///< it doesn't look like the first or last word of a line
};

/// "10:15:22", also with frames or, by a clock of twelve hours, " 9:15:22 AM".
std::optional<Timecode> ReadTime(std::u16string_view line, std::size_t colon) {
  const std::size_t digits = colon > 1 && IsDigitChar(line[colon - 2]) ? 2 : 1;
  const std::u16string_view rest = line.substr(colon);
  if (!IsDigitChar(line[colon - 1]) || !Matches(rest, u":00:00")) return std::nullopt;
  const auto number = [](std::u16string_view text) {
    return static_cast<std::uint8_t>(WStringToInt(text));
  };
  Timecode code{.at = colon - digits, .length = digits + 6};
  code.time = {number(line.substr(code.at, digits)), number(rest.substr(1, 2)),
               number(rest.substr(4, 2)), 0};
  code.is_certain = Matches(rest, u":00:00:00") || Matches(rest, u":00:00.00");
  if (code.is_certain) code.length += 3;

  const std::u16string_view behind = line.substr(code.at + code.length);
  const std::u16string half = ToUpperW(behind.substr(0, 3));
  if ((half == u" AM" || half == u" PM") && (behind.size() == 3 || !IsLetter(behind[3]))) {
    code.time.hour = static_cast<std::uint8_t>(code.time.hour % 12 + (half == u" PM" ? 12 : 0));
    code.length += 3;
  }
  // The time since the start of a recording may follow directly.
  std::u16string_view second = line.substr(code.at + code.length);
  const std::size_t sign = second.starts_with(u'-') ? 1 : 0;
  second.remove_prefix(sign);
  if (Matches(second, u"00:00:00")) {
    code.length += sign + (Matches(second, u"00:00:00:00") ? 11 : 8);
  }
  return code;
}

std::optional<Timecode> FindTimeInMargin(std::u16string_view line) {
  for (std::size_t colon = 1; (colon = line.find(u':', colon)) != npos; ++colon) {
    std::optional<Timecode> code = ReadTime(line, colon);
    if (!code) continue;
    const std::u16string_view before = line.substr(0, code->at);
    const std::u16string_view behind = line.substr(code->at + code->length);
    if (before.find_first_not_of(u" 0123456789") == npos && (behind.empty() || behind[0] == u' ')) {
      code->is_certain |= behind.empty() || behind.starts_with(u"  ") || Matches(behind, u" 0");
      return code;
    }
    if (behind.empty() && before.ends_with(u"  ")) {
      code->is_certain = true;
      return code;
    }
  }
  return std::nullopt;
}

void TakeTimes(std::vector<ForeignLine>& lines) {
  const auto filled = std::ranges::count_if(lines, [](auto& line) { return !line.text.empty(); });
  const auto timed = std::ranges::count_if(
      lines, [](const ForeignLine& line) { return FindTimeInMargin(line.text).has_value(); });
  const bool file_is_timed = timed > 1 && timed * 4 >= filled;
  for (ForeignLine& line : lines) {
    const std::optional<Timecode> code = FindTimeInMargin(line.text);
    if (!code || !(code->is_certain || file_is_timed)) continue;
    line.time = code->time;
    line.text.replace(code->at, code->length, code->length, u' ');
    line.text.erase(line.text.find_last_not_of(u' ') + 1);
  }
}

/// One or two digits by themselves in front.
std::optional<int> LeadingNumber(std::u16string_view line) {
  line.remove_prefix(std::min(line.find_first_not_of(u' '), line.size()));
  const std::size_t digits = std::min(line.find_first_not_of(kDigits), line.size());
  if (digits == 0 || digits > 2 || (digits < line.size() && line[digits] != u' ')) {
    return std::nullopt;
  }
  return WStringToInt(line.substr(0, digits));
}

bool LooksNumbered(const std::vector<ForeignLine>& lines) {
  constexpr int kConvincingRun = 10;
  int filled = 0;
  int numbered = 0;
  int run = 0;
  int last = 0;
  bool set_apart = false;
  for (const ForeignLine& line : lines) {
    const std::size_t first = line.text.find_first_not_of(u' ');
    const std::size_t word = line.text.find_first_not_of(u" 0123456789");
    const std::optional<int> number = LeadingNumber(line.text);
    if (word != npos) ++filled;
    if (!number) continue;
    run = *number == last + 1 ? run + 1 : 1;
    last = *number;
    if (run >= kConvincingRun) return true;
    if (word == npos) continue;
    ++numbered;
    set_apart = set_apart || run > 1 || line.text.find(u"  ", first) < word;
  }
  return set_apart && numbered * 2 > filled;
}

}  // namespace

std::vector<ForeignLine> ReadForeignLines(std::u16string_view text, bool is_numbered) {
  std::vector<ForeignLine> lines = CutIntoLines(text);
  TakeTimes(lines);
  if (is_numbered || LooksNumbered(lines)) {
    for (ForeignLine& line : lines) line.number = LeadingNumber(line.text);
  }
  return lines;
}

}  // namespace quorvex
