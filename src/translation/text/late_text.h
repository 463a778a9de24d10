#pragma once

#include <span>
#include <vector>

#include "document/editing/unfinished_text.h"
#include "translation/text/live_pieces.h"

namespace quorvex {

/// What somebody types while people speak, for receivers that take no corrections: half a word
/// would stay there for good. So live text goes out without it, and it follows whole when it's
/// finished. Words go behind the next one and stay with whoever was speaking; headings and
/// parentheticals go before the next paragraph.
class LateText {
 public:
  explicit LateText(CEngDoc& document) : document_(document) {}

  /// What they get of live text that goes out now. `sent` is the last character that has.
  LivePieces PassOver(std::span<const LivePiece> live, const CDocHandle& sent);
  /// What is due in front of the next piece, or at the end.
  LivePieces TakeDue(const LivePiece* next, const CDocHandle& sent);
  /// To be called when pieces were taken back from them. Late text goes with the words before it,
  /// and comes again behind those that follow.
  void PutBack(const LivePieces& erased);
  /// To be called when somebody else has sent all there is.
  void Clear();

 private:
  struct Sent {
    UnfinishedText::Text text;
    int number;  ///< in its pieces
  };

  CEngDoc& document_;
  std::vector<Sent> sent_;  ///< the last of it
  int last_number_ = 0;
};

}  // namespace quorvex
