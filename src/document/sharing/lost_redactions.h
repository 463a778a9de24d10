#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// Redacted words that would come again without being hidden: `document.Get<LostRedactions>()`.
/// Some have left the host's copy, since somebody was cutting or deleting them at the same time. He
/// may paste them elsewhere or undo it, and his copy of them is open. Or one has moved a passage
/// and another has redacted words in it, and neither knew of the other.
class LostRedactions {
 public:
  explicit LostRedactions(CEngDoc& document) : document_(document) {}

  void Add(std::u16string_view words);
  /// To be called when the change of a peer who doesn't know what is redacted may have erased some.
  void OnChanged(const std::u16string& old_text, const std::u16string& new_text);
  /// Redacts such words in a paragraph that has got them since it had the old text. Whoever has
  /// changed it knew this copy up to the revision `known`. False if there are none.
  bool HideIn(CParagraph& paragraph, const std::u16string& old_text, std::uint64_t known);

  /// To be called when somebody has redacted words of a text, which is given with its codes.
  void OnRedacted(const std::u16string& text);
  /// Redacts the same words in the passages that have been moved since the revision. False if there
  /// are none.
  bool HideInMoved(const std::u16string& text, std::uint64_t known);

 private:
  struct Lost {
    std::u16string words;  ///< without capitals
    std::chrono::steady_clock::time_point time;
  };
  struct Redaction {
    std::u16string text;
    std::uint64_t revision;
    std::chrono::steady_clock::time_point time;
  };
  /// A passage that has come as a whole, from its first letter to the last.
  struct Passage {
    CDocHandle first;
    CDocHandle last;
    std::uint64_t revision;
    std::chrono::steady_clock::time_point time;
  };

  void ForgetOld();

  CEngDoc& document_;
  std::vector<Lost> lost_;
  std::vector<Redaction> redactions_;
  std::vector<Passage> passages_;
};

}  // namespace quorvex
