#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

// Where the contents of blanks come from.

/// Knows PAGES, PAGE, YEAR, MONTH, DAY, HOUR, MINUTE, SECOND and the job variables that are
/// numbers. Empty when it can't be worked out.
std::u16string EvaluateFormula(std::u16string_view formula, const CDocHandle& at);

/// The next value of a variable whose name ends in NUM, ALPHA or AUTO: exhibit 7 after 6, C after
/// B. Others stay.
std::u16string CountOn(std::u16string_view variable, std::u16string value);

/// An entry of a list file, "key@name+role", fills one blank after the other.
class ListEntryParts {
 public:
  /// The first part.
  std::u16string Begin(std::u16string_view entry);
  /// None when all have been used, or only a remark in brackets is left.
  std::optional<std::u16string> TakeNext();
  bool HasMore() const;

 private:
  std::u16string TakePart();

  std::u16string rest_;
};

}  // namespace quorvex
