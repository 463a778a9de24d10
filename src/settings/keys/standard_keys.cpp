#include "settings/keys/standard_keys.h"

#include "core/resources.h"

namespace quorvex {

std::vector<Accelerator> StandardKeys(KeyTable table) {
  std::vector<Accelerator> entries;
  for (const auto& command : AllCommands()) {
    for (const auto& stroke : table == KeyTable::kStandard ? command.keys : command.letter_keys) {
      Accelerator entry;
      // The command table has the modifiers in the same order as Accelerator, two bits lower.
      entry.flags |= static_cast<std::uint8_t>(stroke.modifiers << 2);
      entry.key = stroke.key;
      entry.command = static_cast<std::uint16_t>(command.id);
      entries.push_back(entry);
    }
  }
  return entries;
}

}  // namespace quorvex
