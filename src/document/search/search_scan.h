#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Which kinds of text to stop at: 1 << TextRunType for the kinds 0 to 7.
enum ScanFlags : int {
  kScanUntranslated = 1 << kUntranslated,
  kScanConflicts = 1 << kConflict,
  kScanAllConflicts = 1 << kConflict | 1 << kUserSelected | 1 << kAutoSelected,
  kScanFields = 0x100,  ///< stops at every "{" of a field too
  kScanBackward = 0x1000,
};

/// Moves to the next or previous stretch of such text and returns its kind (TextRunType); -1 when
/// there is none. Redacted text stops every scan.
int Scan(CDocHandle& at, int flags);

}  // namespace quorvex
