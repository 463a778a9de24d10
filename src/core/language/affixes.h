#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Joins a suffix ("^ing") or a prefix ("re^") to a word as spelling demands: "make" and "^ing"
/// give 1 and leave "ing" in the affix, "stop" and "^ed" give 0 and "ped".
///
/// Returns how many characters the word loses at the joint: at its end for a suffix, at its start
/// for a prefix. The affix comes back without "^", as the text to join.
int AttachSuffix(std::string_view word, std::string& affix);

}  // namespace quorvex
