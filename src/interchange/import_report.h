#pragma once

#include <string>

#include "core/findings.h"

namespace quorvex {

/// All that a user should know after an import, in one message.
class ImportReport {
 public:
  /// `value` takes the place of "%s" in the text with this id.
  void Add(int text, std::u16string_view value = {});
  /// Adds how many findings there were, with the first few below. Adds nothing when there were
  /// none.
  void Add(int text, const Findings& findings);

  bool IsEmpty() const { return message_.empty(); }
  /// Shows nothing when there is nothing to tell.
  void Show() const;

 private:
  std::u16string message_;
};

}  // namespace quorvex
