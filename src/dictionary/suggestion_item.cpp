#include "dictionary/suggestion_item.h"

#include <algorithm>

#include "core/resources.h"

namespace quorvex {
namespace {

constexpr char16_t kLockspace = 0x10;

/// The short name of a command, which is the second line of its string.
std::u16string ShortName(int id) {
  const std::u16string text = LoadResStringW(id);
  const std::size_t line_end = text.find(u'\n');
  return line_end == text.npos ? text : text.substr(line_end + 1);
}

}  // namespace

SuggestionItem::Caption SuggestionItem::GetCommandText() const {
  Caption caption;
  if (IsCommand()) {
    caption.text = label.empty() ? ShortName(label_id != 0 ? label_id : command) : label;
    caption.icon_command = command;
  } else {
    caption.text = LoadResStringW(code) + label;
    std::ranges::replace(caption.text, kLockspace, u' ');
  }
  if (const std::size_t bracket = caption.text.find(u'['); bracket != caption.text.npos) {
    caption.shortcut = caption.text.substr(bracket);
  }
  return caption;
}

}  // namespace quorvex
