#include "editor/fields/blank_definition.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/model/text_codes.h"

namespace quorvex {
namespace {

constexpr std::pair<char16_t, bool BlankDefinition::*> kOptions[] = {
    {u'^', &BlankDefinition::adjustable},  {u'D', &BlankDefinition::deletes_empty_line},
    {u'C', &BlankDefinition::capitalizes}, {u'L', &BlankDefinition::is_last},
    {u'R', &BlankDefinition::right_flush}, {u'P', &BlankDefinition::prompts}};

constexpr std::pair<char16_t, std::u16string BlankDefinition::*> kParameters[] = {
    {u'<', &BlankDefinition::list_file},
    {u'|', &BlankDefinition::variable},
    {u'"', &BlankDefinition::label},
    {u'$', &BlankDefinition::formula}};

constexpr std::u16string_view kBlanks = u" \x10";
constexpr std::size_t kLeastPadding = 3;

std::u16string TakeValue(std::u16string_view& text) {
  std::u16string value(text.substr(0, text.find_first_of(BlankDefinition::kDelimiters)));
  text.remove_prefix(value.size());
  value.erase(value.find_last_not_of(kBlanks) + 1);
  std::ranges::replace(value, kLockSpace, u' ');
  return value;
}

}  // namespace

BlankDefinition BlankDefinition::FromText(std::u16string_view text) {
  BlankDefinition blank{.adjustable = false, .size = CountCharacters(text)};
  while (!text.empty() && text.front() != u'}') {
    const char16_t key = text.front();
    text.remove_prefix(1);
    for (const auto& [letter, option] : kOptions) blank.*option |= letter == key;
    for (const auto& [sign, parameter] : kParameters) {
      if (sign == key) blank.*parameter = TakeValue(text);
    }
  }
  return blank;
}

BlankDefinition BlankDefinition::FromContents(std::u16string& contents) {
  BlankDefinition blank{.size = CountCharacters(contents)};
  blank.capitalizes = contents == ToUpperW(contents) && contents != ToLowerW(contents);
  const std::size_t end = contents.find_last_not_of(kBlanks) + 1;
  const std::size_t first = contents.find_first_not_of(kBlanks);
  if (contents.size() - end >= kLeastPadding) {
    blank.adjustable = false;
    contents.erase(end);
  } else if (first != std::u16string::npos && first >= kLeastPadding) {
    blank.adjustable = false;
    blank.right_flush = true;
    contents.erase(0, first);
  }
  return blank;
}

std::u16string BlankDefinition::ToText() const {
  std::u16string text = u"{";
  for (const auto& [letter, option] : kOptions) {
    if (this->*option) text += letter;
  }
  for (const auto& [sign, parameter] : kParameters) {
    if (!(this->*parameter).empty()) text += sign + this->*parameter;
  }
  if (!adjustable) text.append(std::max(size - 1 - CountCharacters(text), 0), u' ');
  std::ranges::replace(text, u' ', kLockSpace);
  return text + u'}';
}

std::u16string BlankDefinition::Shape(std::u16string contents) const {
  ReplaceAllW(contents, u"{~}", u"~");
  for (char16_t& unit : contents) {
    // Values from a file may have units that would be codes in the text.
    if (!IsText(unit)) unit = u' ';
    // A line may only break within an adjustable blank.
    if (unit == u'~' || (unit == u' ' && !adjustable)) unit = kLockSpace;
  }
  if (!adjustable) {
    while (CountCharacters(contents) > size) contents.pop_back();
    contents.insert(right_flush ? 0 : contents.size(), size - CountCharacters(contents),
                    kLockSpace);
  }
  return capitalizes ? ToUpperW(contents) : contents;
}

}  // namespace quorvex
