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
  /// Redacts such words in a paragraph that has got them since it had the old text. False if there
  /// are none.
  bool HideIn(CParagraph& paragraph, const std::u16string& old_text);

  /// To be called when a peer has redacted words of a text, given with its codes, of which some
  /// have left their place here. Redacts them in the passages that have been moved since the
  /// revision `known`, the last one that he knew. False if there are none.
  bool HideInMoved(const std::u16string& text, std::uint64_t known);

 private:
  struct Lost {
    std::u16string words;  ///< without capitals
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
  std::vector<Passage> passages_;
};

}  // namespace quorvex
