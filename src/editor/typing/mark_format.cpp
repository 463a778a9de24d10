#include "editor/typing/mark_format.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "document/model/text_codes.h"
#include "settings/user_set.h"
#include "translation/entries/entry_command.h"

namespace quorvex {

namespace {

/// The text with lockspaces for "~".
std::u16string ToSpace(const std::string& text) {
  std::u16string space = StdStringToWString(text);
  std::replace(space.begin(), space.end(), u'~', kLockSpace);
  return space;
}

std::string SpaceBefore(std::string text) {
  std::erase(text, '^');
  const auto condition_end = text.find(']');
  if (text.starts_with('[') && condition_end != std::string::npos) text.resize(condition_end + 1);
  return text;
}

}  // namespace

MarkFormat GetMarkFormat(char16_t mark, const CEngDoc& document) {
  MarkFormat format;
  format.mark = format.closing_mark = std::u16string(1, mark);
  const std::string typed = WStringToStdString(format.mark);
  const std::string key = mark == u'-' ? "{--}" : '{' + typed + '}';
  auto command = document.user().FindValue(SettingsList::kEntryFormat, key);
  if (!command) return format;
  if (command->size() >= 2 && command->front() == '{' && command->back() == '}') {
    *command = command->substr(1, command->size() - 2);
  }

  const CTranEntry unit = ReadEntryCommand(*command, document);
  if (!unit.text.empty()) format.mark = StdStringToWString(unit.text);
  if (!unit.alt_text.empty()) format.closing_mark = StdStringToWString(unit.alt_text);
  format.space_before = ToSpace(SpaceBefore(unit.lead_text));
  format.space_after = ToSpace(unit.separator);
  format.capitalize_next = unit.capitalize_next;
  return format;
}

}  // namespace quorvex
