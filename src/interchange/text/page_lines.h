#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// A line of a printed page, without control characters and blanks at its end.
struct ForeignLine {
  std::u16string text;  ///< blanks stand where its time stood
  std::optional<StrokeTime> time = {};
  std::optional<int> number = {};  ///< still in the text
  bool begins_page = false;        ///< behind a form feed, or the number of a page stood here
};

/// Whether digits are a line's number or time, or testimony, is decided by the file as a whole:
/// "12 jurors were sworn" keeps its jurors. `is_numbered`: the user says that there are numbers.
std::vector<ForeignLine> ReadForeignLines(std::u16string_view text, bool is_numbered);

}  // namespace quorvex
