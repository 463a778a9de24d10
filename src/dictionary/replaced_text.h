#pragma once

#include "core/findings.h"
#include "dictionary/dix_doc.h"

namespace quorvex {

/// Watches over the text of an outline while an entry with the same steno comes in.
class ReplacedText {
 public:
  ReplacedText(CDixDoc& dictionary, const DixEntry& entry);

  /// Notes "KAT: cat → kitty" when another text stands there now.
  void AddTo(Findings& replaced) const;

 private:
  CDixDoc& dictionary_;
  DixEntry before_;
};

}  // namespace quorvex
