#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What a peer has as one paragraph. In this copy it may have been split since.
class PeerParagraph {
 public:
  /// `next` is the id of the paragraph that followed in the peer's copy; 0 when it was the last.
  /// `old_text` is what he has changed there, with the text around it.
  PeerParagraph(const CDocHandle& first, int next, std::u16string_view old_text);
  /// Takes just this paragraph.
  explicit PeerParagraph(const CDocHandle& all);

  /// All of it, with a paragraph separator where it was split.
  const std::u16string& text() const { return text_; }
  /// The place of an index in that text.
  CDocHandle GetPlace(int index) const;
  /// The index of a place in that text; -1 if it isn't there.
  int FindIndex(const CDocHandle& place) const;
  /// The part that follows the one in which a place is; null if that is the last.
  const CParagraph* GetPartBehind(const CDocHandle& at) const;

 private:
  std::vector<CDocHandle> parts_;
  std::u16string text_;
};

}  // namespace quorvex
