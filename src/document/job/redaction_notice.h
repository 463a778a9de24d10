#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Remembers during an export whether redacted words were left out, and tells the user once at the
/// end, however many files were made.
class RedactionNotice {
 public:
  void Add(const CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  void Tell() const;

 private:
  bool has_left_out_ = false;
};

}  // namespace quorvex
