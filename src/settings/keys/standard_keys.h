#pragma once

#include <vector>

#include "settings/keys/key_tables.h"

namespace quorvex {

/// The keys that commands have in a table before the user changes any.
std::vector<Accelerator> StandardKeys(KeyTable table);

}  // namespace quorvex
