#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// The kinds of text at which a scan stops. For TextRunType 0 to 7 the flag is 1 << type.
enum ScanFlags : int {
  kScanUntranslated = 1 << kUntranslated,
  kScanConflicts = 1 << kConflict,
  kScanAllConflicts = 1 << kConflict | 1 << kUserSelected | 1 << kAutoSelected,
  kScanFields = 0x100,  ///< also stop at every "{" within a field
  kScanBackward = 0x1000,
};

/// Moves to the next or previous stretch of such text and returns its kind (TextRunType); -1 when
/// there is none. Redacted text stops every scan.
int Scan(CDocHandle& at, int flags);

}  // namespace quorvex
