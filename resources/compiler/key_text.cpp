#include "key_text.h"

#include <utility>

#include "source.h"

namespace resources {
namespace {

constexpr std::pair<std::string_view, std::uint8_t> kModifiers[] = {
    {"Shift+", 1}, {"Ctrl+", 2}, {"Alt+", 4}};

constexpr std::pair<std::string_view, std::uint8_t> kNamedKeys[] = {
    {"Backspace", 0x08}, {"Tab", 0x09},  {"Enter", 0x0D}, {"Pause", 0x13}, {"Esc", 0x1B},
    {"Space", 0x20},     {"PgUp", 0x21}, {"PgDn", 0x22},  {"End", 0x23},   {"Home", 0x24},
    {"Left", 0x25},      {"Up", 0x26},   {"Right", 0x27}, {"Down", 0x28},  {"Ins", 0x2D},
    {"Del", 0x2E},       {"Num*", 0x6A}, {"Num+", 0x6B},  {"Num-", 0x6D},  {"Num.", 0x6E},
    {"Num/", 0x6F},      {";", 0xBA},    {"=", 0xBB},     {",", 0xBC},     {"-", 0xBD},
    {".", 0xBE},         {"/", 0xBF},    {"`", 0xC0},     {"[", 0xDB},     {"\\", 0xDC},
    {"]", 0xDD},         {"'", 0xDE}};

/// "F1" to "F24", "Num0" to "Num9".
std::optional<std::uint8_t> NumberedKey(std::string_view name, std::string_view prefix, int first,
                                        int last, int code_of_first) {
  if (!name.starts_with(prefix)) return std::nullopt;
  const std::optional<int> number = ParseId(name.substr(prefix.size()));
  if (!number || *number < first || *number > last) return std::nullopt;
  return static_cast<std::uint8_t>(code_of_first + *number - first);
}

std::optional<std::uint8_t> KeyCode(std::string_view name) {
  const auto is_between = [&](char first, char last) {
    return name.size() == 1 && name[0] >= first && name[0] <= last;
  };
  if (is_between('A', 'Z') || is_between('0', '9')) return static_cast<std::uint8_t>(name[0]);
  for (const auto& [known, code] : kNamedKeys) {
    if (name == known) return code;
  }
  if (const auto code = NumberedKey(name, "F", 1, 24, 0x70)) return code;
  return NumberedKey(name, "Num", 0, 9, 0x60);
}

}  // namespace

std::optional<Key> ParseKey(std::string_view text) {
  Key key;
  for (bool found = true; found;) {
    found = false;
    for (const auto& [name, bit] : kModifiers) {
      if (!text.starts_with(name) || (key.modifiers & bit)) continue;
      key.modifiers |= bit;
      text.remove_prefix(name.size());
      found = true;
    }
  }
  const std::optional<std::uint8_t> code = KeyCode(text);
  if (!code) return std::nullopt;
  key.code = *code;
  return key;
}

}  // namespace resources
