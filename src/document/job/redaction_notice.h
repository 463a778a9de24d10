#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Remembers during an export whether redacted words were left out, and tells the user once at the
/// end, however many files were made. An automatic index is text of its own, which stays as it was
/// when the testimony is redacted later.
class RedactionNotice {
 public:
  void Add(const CEngDoc& document);
  void Add(const CDocHandle& start, const CDocHandle& end);
  void Tell() const;

 private:
  void NoteLeftOut(const CEngDoc& document);

  bool has_left_out_ = false;
  bool has_index_ = false;
};

}  // namespace quorvex
