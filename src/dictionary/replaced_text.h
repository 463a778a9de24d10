#pragma once

#include "core/findings.h"
#include "dictionary/dix_doc.h"

namespace quorvex {

/// Adds "KAT: cat → kitty" to the findings.
void AddReplacedText(const DixEntry& before, const DixEntry& now, Findings& replaced);

/// Remembers the text that an entry's steno had before the entry was stored, to report what it has
/// replaced.
class ReplacedText {
 public:
  ReplacedText(CDixDoc& dictionary, const DixEntry& entry);

  /// Adds the old text to the findings if the steno has another one now.
  void AddTo(Findings& replaced) const;

 private:
  CDixDoc& dictionary_;
  DixEntry before_;
};

}  // namespace quorvex
