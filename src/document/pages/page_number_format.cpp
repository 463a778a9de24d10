#include "document/pages/page_number_format.h"

#include <algorithm>
#include <cstddef>

#include "core/numbers/number_forms.h"
#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr std::string_view kPlainParagraphNumber = "{N######}";

/// The number in Roman numerals; empty if it can't be written so.
std::string RomanNumber(int number) {
  return number > 0 && number < 4000 ? RomanNumeral(static_cast<unsigned>(number)) : std::string();
}

/// The field between "{" and "}" in a page number format.
struct NumberField {
  int number = 0;
  bool is_page = true;
  bool roman = false;
  bool small_letters = false;
  std::size_t width = 0;
  char fill_left = 0;
  char fill_right = 0;

  NumberField(std::string_view field, const PagePosition& position) : number(position.page) {
    for (std::size_t i = 0; i < field.size(); ++i) {
      const bool takes_next = i + 1 < field.size();
      switch (field[i]) {
        case 'P':
        case 'p':
          number = position.page;
          is_page = true;
          break;
        case 'N':
        case 'n':
          number = position.paragraph_number;
          is_page = false;
          break;
        case 'V':
        case 'v':
          number = position.volume;
          is_page = false;
          break;
        case 'R':
        case 'r':
          roman = true;
          small_letters = field[i] == 'r';
          break;
        case '#':
          ++width;
          break;
        case '<':
          if (takes_next) fill_left = field[++i];
          break;
        case '>':
          if (takes_next) fill_right = field[++i];
          break;
        default:
          break;
      }
    }
  }

  /// The number as text, without regard to the field's width.
  std::string Number() const {
    const std::string numeral = roman ? RomanNumber(number) : std::string();
    if (numeral.empty()) return IntToString(number);
    return small_letters ? ToLowerCase(numeral) : numeral;
  }

  std::string ToText() const {
    std::string text = Number();
    // Only digits may be cut to the width: the last letters of XVIII would be another number.
    const bool may_be_cut = IsDigitChar(text.back());
    if (may_be_cut && text.size() > width) text.erase(0, text.size() - width);
    const std::size_t missing = width - std::min(text.size(), width);
    if (fill_left != 0) return std::string(missing, fill_left) + text;
    if (fill_right != 0) return text + std::string(missing, fill_right);
    return text;
  }
};

bool IsNamePart(char c) { return IsDigitChar(c) || IsLetter(c); }

/// What belongs to a page's name of the text in front of its number: "B-" of "PAGE (B-".
std::string_view EndOfName(std::string_view text) {
  text.remove_prefix(text.rfind(' ') + 1);
  return {std::ranges::find_if(text, IsNamePart), text.end()};
}

/// The same of the text behind it: "A" of "A. {V}".
std::string_view StartOfName(std::string_view text) {
  text = text.substr(0, text.find_first_of(" {"));
  while (!text.empty() && !IsNamePart(text.back())) text.remove_suffix(1);
  return text;
}

}  // namespace

std::string FormatPageNumber(const PagePosition& position, std::string_view format) {
  if ((position.omitted & kOmitPageNumber) != 0) return {};
  std::string text;
  while (!format.empty()) {
    const std::size_t begin = format.find('{');
    text += format.substr(0, begin);
    if (begin == std::string_view::npos) break;
    format.remove_prefix(begin + 1);
    const std::size_t end = format.find('}');
    text += NumberField(format.substr(0, end), position).ToText();
    format.remove_prefix(end == std::string_view::npos ? format.size() : end + 1);
  }
  return text;
}

PageName NamePage(int page, std::string_view format) {
  PagePosition position;
  position.page = page;
  std::size_t behind = 0;  // the field before
  for (std::size_t begin; (begin = format.find('{', behind)) != format.npos;) {
    const std::string_view before = format.substr(behind, begin - behind);
    const std::size_t end = std::min(format.find('}', begin), format.size());
    const NumberField field(format.substr(begin + 1, end - begin - 1), position);
    behind = std::min(end + 1, format.size());
    if (!field.is_page) continue;
    return {std::string(field.fill_left == ' ' ? "" : EndOfName(before)), field.Number(),
            std::string(field.fill_right == ' ' ? "" : StartOfName(format.substr(behind)))};
  }
  return {.number = IntToString(page)};
}

std::string FormatPageNumber(const CDocHandle& at, std::string_view format) {
  const std::string own = GetDefaultPageNumberFormat(at.GetDocument());
  return FormatPageNumber(at.GetPagePosition(), format.empty() ? own : format);
}

std::string GetDefaultPageNumberFormat(const CEngDoc& document) {
  const std::string& formats = document.header().layout.page_number_format;
  return formats.substr(0, formats.find('|'));
}

std::string GetParagraphNumberFormat(const CEngDoc& document) {
  const std::string& formats = document.header().layout.page_number_format;
  const std::size_t bar = formats.find('|');
  return bar == std::string::npos ? std::string(kPlainParagraphNumber) : formats.substr(bar + 1);
}

}  // namespace quorvex
