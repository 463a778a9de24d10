#pragma once

#include <string>
#include <vector>

#include "editor/spelling/fault.h"

namespace quorvex {

struct ErrorRow {
  Fault fault;
  /// "recieve[0002]" for the second of its kind. What is no word begins with "zz ", to come last.
  std::u16string label;
  /// The label without its number, in small letters: the same for all rows of one error.
  std::u16string error;
};

/// The faults of the block, or else of the transcript, in the order of their labels. When the user
/// cancels, those found so far.
std::vector<ErrorRow> ListErrors(EditSession& edit);

}  // namespace quorvex
