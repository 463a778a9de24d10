#include "settings/keys/key_assignment.h"

#include <algorithm>

#include "core/prompts.h"
#include "settings/user_set.h"
#include "string_ids/settings.h"

namespace quorvex {

void ModifyShortcut(CUserSet& user, KeyTable table, std::size_t place, const Accelerator& changed) {
  const std::vector<Accelerator> before = user.Keys(table);
  std::vector<Accelerator> after;
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (i == place) {
      after.push_back(changed);
    } else if (!before[i].SameKeys(changed)) {
      after.push_back(before[i]);
    } else if (ShowAlert(str::kKeystrokeInUse, Buttons::kYesNo,
                         user.GetCommandDescription(before[i])) != Answer::kYes) {
      return;
    }
  }
  user.Keys(table) = std::move(after);
}

void ReplaceShortcutOfCommand(CUserSet& user, KeyTable table, const Accelerator& entry) {
  std::vector<Accelerator>& keys = user.Keys(table);
  const auto old = std::ranges::find(keys, entry.command, &Accelerator::command);
  if (entry.key == 0) {
    if (old != keys.end()) keys.erase(old);
  } else if (old == keys.end()) {
    user.SetAccelerator(entry, table, true);
  } else {
    ModifyShortcut(user, table, static_cast<std::size_t>(old - keys.begin()), entry);
  }
}

}  // namespace quorvex
