#include "interchange/text/page_lines.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

constexpr std::u16string_view kDigits = u"0123456789";
constexpr std::u16string_view kBlanksAndDigits = u" 0123456789";
constexpr std::size_t kLongestPageNumber = 5;

using Lines = std::vector<ForeignLine>;

/// Whether this is a blank that never breaks. Text from web pages and word processors is often
/// indented with such blanks.
constexpr bool IsWideBlank(char16_t c) {
  return c == u'\u00A0' || (c >= u'\u2000' && c <= u'\u200A') || c == u'\u202F';
}

/// Whether the blank here ties a mark to its word, or stands within quotation marks, as in French.
bool TiesMark(std::u16string_view text, std::size_t blank) {
  return (blank + 1 < text.size() && IsOneOf(text[blank + 1], u"?!;:»")) ||
         (blank > 0 && text[blank - 1] == u'«');
}

Lines CutIntoLines(std::u16string_view text) {
  Lines lines(1);
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == u'\r' || text[i] == u'\n') {
      if (text.substr(i).starts_with(u"\r\n")) ++i;
      lines.emplace_back();
    } else if (text[i] == u'\v' || text[i] == u'\f') {
      // A break within a paragraph, or of the page, also ends a word.
      if (!lines.back().text.empty()) lines.emplace_back();
      lines.back().begins_page |= text[i] == u'\f';
    } else if (text[i] == u'\t') {
      lines.back().text += u"   ";
    } else if (text[i] >= u' ') {
      const char16_t blank = TiesMark(text, i) ? kLockSpace : u' ';
      lines.back().text += IsWideBlank(text[i]) ? blank : text[i];
    }
  }
  for (ForeignLine& line : lines) line.text.erase(line.text.find_last_not_of(u' ') + 1);
  return lines;
}

/// Whether the text begins like the pattern, in which "0" stands for any digit.
bool Matches(std::u16string_view text, std::u16string_view pattern) {
  return text.size() >= pattern.size() &&
         std::equal(pattern.begin(), pattern.end(), text.begin(),
                    [](char16_t p, char16_t c) { return p == u'0' ? IsDigitChar(c) : p == c; });
}

struct Timecode {
  std::size_t at;
  std::size_t length;
  StrokeTime time;
  bool is_certain = false;  ///< it doesn't look like the first or last word of a line
};

enum class Clock { kMinutes, kSeconds };

/// Reads the time that has its first colon here: "10:15" or "10:15:22", also with frames or, by a
/// clock of twelve hours, " 9:15:22 AM".
std::optional<Timecode> ReadTime(std::u16string_view line, std::size_t colon, Clock clock) {
  const std::size_t digits = colon > 1 && IsDigitChar(line[colon - 2]) ? 2 : 1;
  const std::u16string_view rest = line.substr(colon);
  const std::u16string_view pattern = clock == Clock::kSeconds ? u":00:00" : u":00";
  if (!IsDigitChar(line[colon - 1]) || !Matches(rest, pattern)) return std::nullopt;
  const auto number = [](std::u16string_view text) {
    return static_cast<std::uint8_t>(WStringToInt(text));
  };
  Timecode code{.at = colon - digits, .length = digits + pattern.size()};
  code.time = {number(line.substr(code.at, digits)), number(rest.substr(1, 2)), 0, 0};
  if (clock == Clock::kSeconds) {
    code.time.second = number(rest.substr(4, 2));
    code.is_certain = Matches(rest, u":00:00:00") || Matches(rest, u":00:00.00");
    if (code.is_certain) code.length += 3;
  }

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

enum class Margin { kLeft, kRight };

std::optional<Timecode> FindTime(std::u16string_view line, Clock clock, Margin margin) {
  for (std::size_t colon = 1; (colon = line.find(u':', colon)) != npos; ++colon) {
    std::optional<Timecode> code = ReadTime(line, colon, clock);
    if (!code) continue;
    const std::u16string_view before = line.substr(0, code->at);
    const std::u16string_view behind = line.substr(code->at + code->length);
    if (margin == Margin::kRight) {
      if (!behind.empty() || !before.ends_with(u"  ")) continue;
      code->is_certain = true;
      return code;
    }
    if (before.find_first_not_of(kBlanksAndDigits) != npos) return std::nullopt;
    if (!behind.empty() && behind[0] != u' ') continue;
    // Behind the line's number, "10:15:22 12 jurors" is testimony.
    const bool is_before_number = Matches(behind, u" 0") && before.find_first_not_of(u' ') == npos;
    code->is_certain |= behind.empty() || behind.starts_with(u"  ") || is_before_number;
    return code;
  }
  return std::nullopt;
}

std::ptrdiff_t CountTimes(const Lines& lines, Clock clock, Margin margin) {
  return std::ranges::count_if(lines, [&](const ForeignLine& line) {
    return FindTime(line.text, clock, margin).has_value();
  });
}

/// The margin in which most times stand. One on the other side was spoken.
Margin FindMargin(const Lines& lines, Clock clock) {
  const auto left = CountTimes(lines, clock, Margin::kLeft);
  return CountTimes(lines, clock, Margin::kRight) > left ? Margin::kRight : Margin::kLeft;
}

std::ptrdiff_t CountFilled(const Lines& lines) {
  return std::ranges::count_if(lines, [](auto& line) { return !line.text.empty(); });
}

void TakeTime(ForeignLine& line, const Timecode& code) {
  line.time = code.time;
  line.text.replace(code.at, code.length, code.length, u' ');
  line.text.erase(line.text.find_last_not_of(u' ') + 1);
}

void TakeTimes(Lines& lines) {
  const Margin margin = FindMargin(lines, Clock::kSeconds);
  const auto timed = CountTimes(lines, Clock::kSeconds, margin);
  const bool file_is_timed = timed > 1 && timed * 4 >= CountFilled(lines);
  for (ForeignLine& line : lines) {
    const std::optional<Timecode> code = FindTime(line.text, Clock::kSeconds, margin);
    if (code && (code->is_certain || file_is_timed)) TakeTime(line, *code);
  }
}

/// The one or two digits that stand by themselves at the start of the line.
std::optional<int> LeadingNumber(std::u16string_view line) {
  line.remove_prefix(std::min(line.find_first_not_of(u' '), line.size()));
  const std::size_t digits = std::min(line.find_first_not_of(kDigits), line.size());
  if (digits == 0 || digits > 2 || (digits < line.size() && line[digits] != u' ')) {
    return std::nullopt;
  }
  return WStringToInt(line.substr(0, digits));
}

bool LooksNumbered(const Lines& lines) {
  constexpr int kConvincingRun = 10;
  int filled = 0;
  int numbered = 0;
  int run = 0;
  int filled_in_run = 0;
  int last = 0;
  bool set_apart = false;
  for (const ForeignLine& line : lines) {
    const std::size_t first = line.text.find_first_not_of(u' ');
    const std::size_t word = line.text.find_first_not_of(kBlanksAndDigits);
    const std::optional<int> number = LeadingNumber(line.text);
    if (word != npos) ++filled;
    if (first != npos) ++filled_in_run;
    if (!number) continue;
    const bool goes_on = *number == last + 1;
    run = goes_on ? run + 1 : 1;
    if (!goes_on) filled_in_run = 1;
    last = *number;
    // The numbers of pages go on as well, with all the text of a page in between.
    if (run >= kConvincingRun && run * 3 > filled_in_run) return true;
    if (word == npos) continue;
    ++numbered;
    set_apart = set_apart || run > 1 || line.text.find(u"  ", first) < word;
  }
  return set_apart && numbered * 2 > filled;
}

struct PageAndLine {
  int page = 0;
  int line = 0;
  std::size_t end_of_page = 0;  ///< in the text
};

/// Reads the page and line number at the start of the text: "12:07" or "12  7".
std::optional<PageAndLine> ReadPageAndLine(std::u16string_view text) {
  const std::size_t first = text.find_first_not_of(u' ');
  const std::size_t end = std::min(text.find_first_not_of(kDigits, first), text.size());
  if (first == npos || end == first || end - first > kLongestPageNumber) return std::nullopt;
  const std::size_t behind = end + (text.substr(end).starts_with(u':') ? 1 : 0);
  const std::optional<int> line = LeadingNumber(text.substr(behind));
  if (!line) return std::nullopt;
  return PageAndLine{WStringToInt(text.substr(first, end - first)), *line, behind};
}

void TakePageNumber(ForeignLine& line, const PageAndLine& place) {
  line.text.replace(0, place.end_of_page, place.end_of_page, u' ');
}

/// Takes away page numbers that only the first line of each page has: "00012:01", and then "02".
/// These are longer than a time, and the next line goes on with the number.
void TakePageNumbersOfFirstLines(Lines& lines) {
  constexpr std::u16string_view kPage = u"000:";
  std::optional<int> next;
  for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
    if (line->text.empty()) continue;
    const std::optional<PageAndLine> place = ReadPageAndLine(line->text);
    if (place && next == place->line + 1 && place->end_of_page >= kPage.size() &&
        Matches(line->text.substr(place->end_of_page - kPage.size()), kPage)) {
      TakePageNumber(*line, *place);
      line->begins_page = true;
    }
    next = LeadingNumber(line->text);
  }
}

/// Takes away page numbers. Some files have them in front of every line's number, or of each page's
/// first.
void TakePageNumbers(Lines& lines) {
  int filled = 0;
  int in_order = 0;
  PageAndLine last;
  for (const ForeignLine& line : lines) {
    if (!line.text.empty()) ++filled;
    const std::optional<PageAndLine> place = ReadPageAndLine(line.text);
    if (!place) continue;
    if (place->page == last.page && place->line == last.line + 1) ++in_order;
    last = *place;
  }
  if (in_order * 2 <= filled) return TakePageNumbersOfFirstLines(lines);
  for (ForeignLine& line : lines) {
    if (const auto place = ReadPageAndLine(line.text)) TakePageNumber(line, *place);
  }
}

/// Takes times such as "10:15". They are those of a margin where numbered lines have them, each
/// later than the last.
void TakeTimesWithoutSeconds(Lines& lines) {
  const Margin margin = FindMargin(lines, Clock::kMinutes);
  std::vector<std::pair<std::size_t, Timecode>> found;
  std::ptrdiff_t in_order = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const std::optional<Timecode> code = FindTime(lines[i].text, Clock::kMinutes, margin);
    if (!code || !code->is_certain) continue;
    if (!found.empty() && code->time >= found.back().second.time) ++in_order;
    found.emplace_back(i, *code);
  }
  const std::ptrdiff_t count = std::ssize(found);
  if (count < 2 || count * 10 < CountFilled(lines) || in_order * 10 < (count - 1) * 9) return;
  Lines without_times = lines;
  for (const auto& [line, code] : found) TakeTime(without_times[line], code);
  TakePageNumbers(without_times);
  if (LooksNumbered(without_times)) lines = std::move(without_times);
}

/// Empties lines that hold only the number of a page. Such numbers go on from page to page; others
/// may be testimony.
void DropPageNumbers(Lines& lines) {
  constexpr int kFewestLinesOfPage = 10;
  ForeignLine* last = nullptr;
  int last_number = 0;
  int filled = 0;
  for (ForeignLine& line : lines) {
    if (line.text.empty()) continue;
    ++filled;
    const std::size_t first = line.text.find_first_not_of(u' ');
    const bool is_number = line.text.find_first_not_of(kDigits, first) == npos;
    if (!is_number || line.text.size() - first > kLongestPageNumber) continue;
    const int number = WStringToInt(line.text.substr(first));
    if (last && number == last_number + 1 && filled > kFewestLinesOfPage) {
      last->text.clear();
      line.text.clear();
      last->begins_page = line.begins_page = true;
    }
    last = &line;
    last_number = number;
    filled = 0;
  }
}

}  // namespace

std::vector<ForeignLine> ReadForeignLines(std::u16string_view text, bool is_numbered) {
  Lines lines = CutIntoLines(text);
  TakeTimes(lines);
  TakePageNumbers(lines);  // before "12:07" is a time
  TakeTimesWithoutSeconds(lines);
  if (is_numbered || LooksNumbered(lines)) {
    for (ForeignLine& line : lines) line.number = LeadingNumber(line.text);
  } else {
    DropPageNumbers(lines);
  }
  return lines;
}

}  // namespace quorvex
