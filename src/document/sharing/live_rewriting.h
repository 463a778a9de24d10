#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "document/model/paragraph_content.h"
#include "document/model/text_codes.h"

namespace quorvex {

class CEngDoc;

/// What a guest's global makes of strokes that have only just been translated.
struct LiveRewriting {
  struct Entry {
    std::string text;  ///< as a dictionary has it
    std::string conflict_data = {};
    int strokes = 0;
    int type = kPlainText;  ///< of the text
  };

  std::vector<ParagraphUnit> strokes;
  std::vector<Entry> entries;
  bool only_as_written = false;  ///< only text that an entry has written is replaced
  /// Set: not these very strokes are meant but all like them behind this one, which is the last
  /// that the guest has words for. An empty one if he has none yet.
  std::optional<ParagraphUnit> since = {};
};

/// Writes such words anew: `document.Get<LiveRewriter>()`. Only the host's translation knows how
/// they go on, so in her copy it's that which does it, and in a guest's the session asks her.
struct LiveRewriter {
  explicit LiveRewriter(CEngDoc& /*document*/) {}

  /// False if this side has to do it by itself.
  std::function<bool(const LiveRewriting& words)> write;
};

}  // namespace quorvex
