#pragma once

#include <string>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Remembers during an export what its readers will miss, and tells the user once at the end,
/// however many files were made: redacted words that were left out, an index that names other pages
/// than those on which its items stand, and blanks of a form that nobody has filled in. An
/// automatic index is text of its own, which stays as it was when the testimony changes.
class ExportNotice {
 public:
  void Add(CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  void Tell() const;

 private:
  bool has_left_out_ = false;
  bool has_index_ = false;
  std::vector<std::string> with_old_index_;
  std::vector<std::string> with_empty_blanks_;
};

}  // namespace quorvex
