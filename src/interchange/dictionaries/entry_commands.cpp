#include "interchange/dictionaries/entry_commands.h"

#include <algorithm>
#include <string>

#include "core/text/chars.h"
#include "settings/user_set.h"

namespace quorvex {

std::string_view TakeCommand(std::string_view& text) {
  std::size_t end = 0;
  while (end < text.size() && text[end] != '}') end += text[end] == '_' ? 2 : 1;
  const std::string_view command = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  return command;
}

bool IsMarkCommand(std::string_view command) {
  return command.find_first_not_of(".,?!;:\"'-/() ") == std::string::npos;
}

bool HoldsWords(std::string_view command) {
  if (command.empty() || command.starts_with("S:") || command.starts_with('<')) return false;
  if (command.find('^') != std::string::npos) return true;
  const std::string key = '{' + std::string(command) + '}';
  return IsWordChar(command.front()) && GetUserSet().FindEntry(SettingsList::kEntryFormat, key) < 0;
}

}  // namespace quorvex
