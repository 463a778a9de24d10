#include "settings/keys/key_tables.h"

#include "core/text/strings.h"

namespace quorvex {

CMacro CMacro::FromText(std::string_view text) {
  std::string rest(text);
  CMacro macro;
  macro.name = TakeBeforeSlash(rest);
  macro.command = StringToInt(TakeBeforeSlash(rest));
  macro.value = StringToInt(TakeBeforeSlash(rest));
  const std::string_view keys = rest;
  for (std::size_t i = 0; i + 4 <= keys.size(); i += 4) {
    const int high = HexPairToByte(keys.substr(i, 2));
    const int low = HexPairToByte(keys.substr(i + 2, 2));
    const bool is_command = (high & MacroKey::kCommand) != 0;
    macro.keys.push_back({static_cast<std::uint16_t>(is_command ? high << 8 | low : low),
                          static_cast<std::uint16_t>(is_command ? MacroKey::kCommand : high)});
  }
  return macro;
}

std::string CMacro::ToText() const {
  auto text = name + '/' + IntToString(command) + '/' + IntToString(value) + '/';
  for (const auto& stroke : keys) {
    text += ByteToHex(static_cast<std::uint8_t>(stroke.key >> 8 | stroke.flags));
    text += ByteToHex(static_cast<std::uint8_t>(stroke.key));
  }
  return text;
}

}  // namespace quorvex
