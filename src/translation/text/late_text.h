#pragma once

#include <functional>
#include <span>
#include <vector>

#include "document/editing/unfinished_text.h"
#include "realtime/held_words.h"
#include "translation/text/live_pieces.h"

namespace quorvex {

/// A text that waits, for a session that follows a crash.
struct WaitingText {
  int paragraph;        ///< its id
  HeldParagraph place;  ///< somebody may edit the paragraph before that session begins
  bool lacks_head;      ///< see `UnfinishedText::Text`
};

/// What somebody types while people speak, for receivers that take no corrections: half a word
/// would stay there for good. So live text goes out without it, and it follows whole when it's
/// finished. Words go behind the next one. Those in whose midst somebody is when another person
/// begins to speak follow him before the next paragraph, under their own speaker's label. So do
/// headings and parentheticals, and those right below each other together.
class LateText {
 public:
  explicit LateText(CEngDoc& document) : document_(document) {}

  /// What they get when live text goes out. `sent` is the last character that has.
  LivePieces Arrange(std::span<const LivePiece> live, const CDocHandle& sent);
  /// All that still waits.
  LivePieces TakeAll(const CDocHandle& sent);
  /// To be called when pieces were taken back from them. Late text goes with the words before it,
  /// and comes again behind those that follow.
  void PutBack(const LivePieces& erased);
  /// To be called when somebody else has sent all there is.
  void Clear();

  std::vector<WaitingText> GetWaiting(const CDocHandle& sent) const;
  void Recall(const std::vector<WaitingText>& waiting);

 private:
  struct Sent {
    UnfinishedText::Text text;
    int number;  ///< in its pieces
  };

  using IsDue = std::function<bool(const UnfinishedText::Text& text)>;
  LivePieces PassOver(std::span<const LivePiece> live, const CDocHandle& sent);
  /// `line`: see `ReadPieces`.
  void Take(const IsDue& is_due, const CParagraph* line, LivePieces& pieces);

  CEngDoc& document_;
  std::vector<Sent> sent_;  ///< the last of it
  int last_number_ = 0;
};

}  // namespace quorvex
