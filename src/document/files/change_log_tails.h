#pragma once

#include <unordered_map>

#include "document/files/transcript_data.h"

namespace quorvex {

/// Live text is logged with every stroke, and a captioner's paragraph may go on for hours. So a
/// long paragraph goes into the log whole only once after each full save, and from then on from
/// the place where it differs. The log never needs the transcript's file to be understood.
class LoggedTails {
 public:
  /// Takes out of a record what those before it have said.
  void Shorten(TranscriptData& record);
  /// To be called when the records so far can't be relied on.
  void Forget() { logged_.clear(); }

 private:
  void Shorten(StoredParagraph& paragraph);

  int save_id_ = 0;
  std::unordered_map<int, ParagraphContent> logged_;
};

}  // namespace quorvex
