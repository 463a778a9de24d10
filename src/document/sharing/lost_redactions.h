#pragma once

#include <chrono>
#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Redacted words that have left the host's copy, since somebody was cutting or deleting them at
/// the same time: `document.Get<LostRedactions>()`. He may paste them elsewhere or undo it, and his
/// copy of them is open. They are hidden when they come again.
class LostRedactions {
 public:
  explicit LostRedactions(CEngDoc& document) : document_(document) {}

  void Add(std::u16string_view words);
  /// To be called when the change of a peer who doesn't know what is redacted may have erased some.
  void OnChanged(const std::u16string& old_text, const std::u16string& new_text);
  /// Redacts such words in a paragraph that has got them since it had the old text. False if there
  /// are none.
  bool HideIn(CParagraph& paragraph, const std::u16string& old_text);

 private:
  struct Lost {
    std::u16string words;  ///< without capitals
    std::chrono::steady_clock::time_point time;
  };

  CEngDoc& document_;
  std::vector<Lost> lost_;
};

}  // namespace quorvex
