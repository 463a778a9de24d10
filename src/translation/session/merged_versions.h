#pragma once

#include <string>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What two versions have otherwise, though both have changed it.
struct VersionConflicts {
  std::vector<CDocHandle> places;
  std::vector<std::u16string> names;  ///< of speakers and settings

  bool IsEmpty() const { return places.empty() && names.empty(); }
};

/// Brings into a transcript what has changed from `common` to `later`, two other versions of it: in
/// the paragraphs before `end` there, or in all. What the transcript has changed itself since the
/// common version stays.
VersionConflicts MergeVersions(CEngDoc& transcript, const CEngDoc& common, const CEngDoc& later,
                               const CParagraph* end = nullptr);

}  // namespace quorvex
