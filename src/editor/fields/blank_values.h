#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

// Work out the contents of blanks.

/// Works out a formula, which may use PAGES, PAGE, YEAR, MONTH, DAY, HOUR, MINUTE, SECOND and the
/// job variables that are numbers. Empty when that isn't possible.
std::u16string EvaluateFormula(std::u16string_view formula, const CDocHandle& at);

/// The next value of a variable that counts, whose name ends in NUM, ALPHA or AUTO: exhibit 7
/// follows 6, C follows B. Other values are returned unchanged.
std::u16string CountOn(std::u16string_view variable, std::u16string value);

/// The parts of a list file's entry, "key@name+role", which fill one blank after the other.
class ListEntryParts {
 public:
  /// Sets the entry and returns its first part.
  std::u16string Begin(std::u16string_view entry);
  /// The next part; nothing when all were taken or only a remark in brackets is left.
  std::optional<std::u16string> TakeNext();
  bool HasMore() const;

 private:
  std::u16string TakePart();

  std::u16string rest_;
};

}  // namespace quorvex
