#pragma once

#include "core/findings.h"
#include "dictionary/dix_doc.h"

namespace quorvex {

/// Remembers the text that an entry's steno had before the entry was stored, to report what it has
/// replaced.
class ReplacedText {
 public:
  ReplacedText(CDixDoc& dictionary, const DixEntry& entry);

  /// Adds "KAT: cat → kitty" to the findings if the steno has another text now.
  void AddTo(Findings& replaced) const;

 private:
  CDixDoc& dictionary_;
  DixEntry before_;
};

}  // namespace quorvex
