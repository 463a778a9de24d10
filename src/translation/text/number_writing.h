#pragma once

#include <string>
#include <string_view>

#include "settings/user_settings.h"
#include "translation/entries/tran_entry.h"
#include "translation/text/tran_state.h"

namespace quorvex {

struct WrittenNumbers {
  std::string text;
  int first_form;  ///< a CNumStr::Form: the one that commands and currency words have asked for
};

/// Writes the numbers that were said in a row, which `next` has ended, as a clerk would: "$520",
/// "June 5, 2024", "10, 15 minutes".
WrittenNumbers WriteNumbers(std::string_view words, const CTranEntry& next, const TranState& state,
                            const UserSettings& settings);

}  // namespace quorvex
