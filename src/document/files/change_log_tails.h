#pragma once

#include <unordered_map>

#include "document/files/transcript_data.h"

namespace quorvex {

/// Shortens the records of a change log. Live text is logged with every stroke, and a captioner's
/// paragraph may last for hours. So a long paragraph is written whole only once after each full
/// save; later records hold just its end, from the first difference on. The log can always be read
/// without the transcript's file.
class LoggedTails {
 public:
  /// Removes from a record what earlier records hold already.
  void Shorten(TranscriptData& record);
  /// To be called when the earlier records may not be readable. The next ones hold whole paragraphs
  /// again.
  void Forget() { logged_.clear(); }

 private:
  void Shorten(StoredParagraph& paragraph);

  int save_id_ = 0;
  std::unordered_map<int, ParagraphContent> logged_;
};

}  // namespace quorvex
