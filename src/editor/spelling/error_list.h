#pragma once

#include <string>
#include <vector>

#include "editor/spelling/fault.h"

namespace quorvex {

struct ErrorRow {
  Fault fault;
  /// The error with a number, such as "recieve[0002]" for its second occurrence. Errors that aren't
  /// words begin with "zz ", so that they come last.
  std::u16string label;
  /// The label without its number, in small letters: the same for all rows of one error.
  std::u16string error;
};

/// The errors in the block or, without one, in the transcript, sorted by their labels. If the user
/// cancels, only those found by then.
std::vector<ErrorRow> ListErrors(EditSession& edit);

}  // namespace quorvex
