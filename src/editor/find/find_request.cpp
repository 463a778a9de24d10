#include "editor/find/find_request.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/model/print_command.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {
namespace {

constexpr char16_t kWildcard = u'*';

/// Replaces "<17>" by the text unit with that number. True when there was one.
bool ReplaceUnitNumbers(std::u16string& text) {
  bool replaced = false;
  for (auto open = text.find(u'<'); open != text.npos; open = text.find(u'<', open + 1)) {
    const auto close = text.find_first_not_of(u"0123456789", open + 1);
    if (close == text.npos || close == open + 1 || text[close] != u'>') continue;
    const int unit = WStringToInt(std::u16string_view(text).substr(open + 1));
    text.replace(open, close + 1 - open, 1, static_cast<char16_t>(unit));
    replaced = true;
  }
  return replaced;
}

}  // namespace

WordPlace PlaceByWildcards(std::u16string_view text) {
  const auto fits_word = [](char16_t c) { return c == kWildcard || IsWordChar(c); };
  if (text.empty() || !std::ranges::all_of(text, fits_word)) return WordPlace::kAnywhere;
  if (text.starts_with(kWildcard)) {
    return text.ends_with(kWildcard) ? WordPlace::kAnywhere : WordPlace::kEnd;
  }
  return text.ends_with(kWildcard) ? WordPlace::kBeginning : WordPlace::kWholeWord;
}

CFindObj MakeCriteria(const FindRequest& request) {
  CFindObj search;
  search.strokes = request.steno.keys;
  search.case_sensitive = request.case_sensitive;
  search.backward = request.backward;
  search.regular_expression = request.regular_expression && !request.backward;
  const bool whole = request.place == WordPlace::kWholeWord;
  search.word_start = whole || request.place == WordPlace::kBeginning;
  search.word_end = whole || request.place == WordPlace::kEnd;
  // Header and footer commands are stored as paragraphs with these formats.
  search.format = request.format == kHeaderCommand   ? kHeaderFormat
                  : request.format == kFooterCommand ? kFooterFormat
                                                     : request.format;

  std::u16string& text = search.find_text = request.text;
  if (!search.regular_expression) {
    if (text.size() > 1 && !search.word_start && text.starts_with(kWildcard)) text.erase(0, 1);
    const bool ends_open = text.ends_with(kWildcard) && !text.ends_with(u"_*");
    if (text.size() > 1 && !search.word_end && ends_open) text.pop_back();
  }
  search.replace_template = request.replacement;
  std::erase(search.replace_template, u'_');
  for (std::u16string* const typed : {&text, &search.replace_template}) {
    ReplaceAllW(*typed, u"{~}", std::u16string(1, kLockSpace));
  }
  search.printable_only = !ReplaceUnitNumbers(text);
  return search;
}

}  // namespace quorvex
