#pragma once

#include <cstddef>

#include "settings/keys/key_tables.h"

namespace quorvex {

class CUserSet;

// Changes of the user's key tables. Before a key is taken from another command the user is asked;
// if the answer is No, nothing has changed.

/// Puts `changed` in the place of entry `place`.
void ModifyShortcut(CUserSet& user, KeyTable table, std::size_t place, const Accelerator& changed);

/// Replaces the first key that the entry's command has in the table. An entry without a key only
/// removes that one.
void ReplaceShortcutOfCommand(CUserSet& user, KeyTable table, const Accelerator& entry);

}  // namespace quorvex
