#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "document/editing/change_scope.h"
#include "document/sharing/text_change.h"

namespace quorvex {

class CEngDoc;

/// Gives letters that a peer has moved, copied or brought back the air marks that they have here.
/// To be made before they are put into a paragraph.
class KeptAirMarks {
 public:
  KeptAirMarks(CEngDoc& document, CParagraph& paragraph, const TextReplacement& change);

  /// Whether all letters have stood here before.
  bool AreKnown() const {
    return !marks_.empty() && std::ranges::count(marks_, AirMark::kUnknown) == 0;
  }
  /// To be called when the letters stand there, from this index on.
  void Set(int index) const;

 private:
  CParagraph& paragraph_;
  const bool begins_paragraph_;
  const std::vector<AirMark> marks_;
  std::optional<EarlierAirMark> off_air_;
};

/// Gives the punctuation and blanks where text has come back, which ends at this index, the air
/// mark of its last word. They may have been written while it was gone.
void MarkEndLikeText(CParagraph& paragraph, int index);

}  // namespace quorvex
