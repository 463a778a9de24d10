#pragma once

#include "document/files/transcript_data.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// Finds who speaks where a division begins: its first words stand under the label that they have
/// in the job, however far above that is.
class DivisionStart {
 public:
  /// `says_who` also names who goes on, as in "MR. SMITH:  (continuing)".
  DivisionStart(const CDocHandle& at, bool says_who);

  const CDocHandle& at() const { return at_; }
  TranscriptData TakeTextTo(const CDocHandle& end) const;

 private:
  bool TouchesLabel() const;
  bool IsSpeaker(const CParagraph& paragraph) const;

  const CEngDoc& document_;
  CDocHandle at_;
  const bool says_who_;
  const CParagraph* labelled_ = nullptr;  ///< gets the label of ...
  const CParagraph* speaker_ = nullptr;
};

}  // namespace quorvex
