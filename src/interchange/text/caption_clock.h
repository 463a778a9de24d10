#pragma once

#include <cstdint>
#include <optional>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The times of captions in a file. They count on over midnight and over all sittings: without a
/// recording each of these begins at 0 again, and the time of day tells how much lies between two.
class CaptionClock {
 public:
  enum class Shows { kElapsed, kTimeOfDay };

  explicit CaptionClock(Shows shows = Shows::kElapsed) : shows_(shows) {}

  /// In milliseconds, with the offset of the document.
  std::int64_t Read(const CDocHandle& at);

 private:
  ParagraphTime FollowTimeOfDay(const CDocHandle& at, ParagraphTime said);

  Shows shows_;
  ParagraphTime last_;
  std::int64_t before_ = 0;
  std::optional<CDocHandle> last_sound_;  ///< found when it is needed
};

}  // namespace quorvex
