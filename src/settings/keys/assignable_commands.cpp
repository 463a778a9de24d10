#include "settings/keys/assignable_commands.h"

#include "command_ids.h"
#include "core/resources.h"

namespace quorvex {
namespace {

void Collect(std::span<const MenuNode> items, std::vector<int>& commands) {
  for (const MenuNode& item : items) {
    if (item.kind == MenuNode::Kind::kList || IsMacroVariable(item.command)) continue;
    commands.push_back(item.command);
    Collect(item.items, commands);
  }
}

}  // namespace

const std::vector<int>& AssignableCommands() {
  static const std::vector<int> commands = [] {
    std::vector<int> all;
    Collect(FindMenu(kMainMenu)->items, all);
    for (int id = cmd::kMacroVariable1; id <= cmd::kMacroVariable5; ++id) all.push_back(id);
    return all;
  }();
  return commands;
}

bool IsMacroVariable(int command) {
  return command >= cmd::kMacroVariable1 && command <= cmd::kMacroVariable5;
}

}  // namespace quorvex
