#pragma once

#include <cstddef>

#include "settings/keys/key_tables.h"

namespace quorvex {

class CUserSet;

// Before a key is taken from another command the user is asked. After a No nothing has changed.

/// Puts `changed` in the place of an entry.
void ModifyShortcut(CUserSet& user, KeyTable table, std::size_t place, const Accelerator& changed);

/// The entry takes the place of the first one that its command has in the table. One without a key
/// only takes that away.
void ReplaceShortcutOfCommand(CUserSet& user, KeyTable table, const Accelerator& entry);

}  // namespace quorvex
