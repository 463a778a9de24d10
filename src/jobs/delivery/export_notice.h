#pragma once

#include <string>
#include <vector>

#include "document/model/doc_handle.h"
#include "layout/layout_options.h"

namespace quorvex {

/// Remembers during an export what its readers will miss, and tells the user once at the end,
/// however many files were made: redacted words that were left out, an index that no longer fits
/// the text, blanks of a form that nobody has filled in, headers that mark pages as confidential
/// or as a draft, and letters for which plain text has only "?". An automatic index is text of its
/// own, which stays as it was when the testimony changes. Also tells of redacted words that readers
/// will see since a colleague's transcript shows them.
class ExportNotice {
 public:
  void Add(CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  /// What only pages of this look lack.
  void AddPages(CEngDoc& document, const LayoutOptions& look);
  void Tell() const;

  std::u16string lost_letters;  ///< for those who write plain text

 private:
  void AddShown(const CDocHandle& start, const CDocHandle& end);

  bool has_left_out_ = false;
  bool has_index_ = false;
  std::vector<std::string> with_redacted_;
  std::vector<std::string> with_old_index_;
  std::vector<std::string> with_empty_blanks_;
  std::vector<std::string> without_marking_;
};

}  // namespace quorvex
