#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Tells the user once at the end of an export, however many files it has made, that redacted words
/// were left out.
class RedactionNotice {
 public:
  void Add(const CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  void Tell() const;

 private:
  bool has_left_out_ = false;
};

}  // namespace quorvex
