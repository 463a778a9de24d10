#pragma once

#include <functional>
#include <span>
#include <vector>

#include "document/editing/unfinished_text.h"
#include "document/model/stretch.h"
#include "realtime/held_words.h"
#include "translation/text/sent_pieces.h"

namespace quorvex {

/// What receivers show that take no corrections. Half a word would stay there for good, so live
/// text goes out without what somebody is typing (`UnfinishedText`), and that follows whole when
/// it's finished. Words go behind the next one, but never among those of one outline. Those in
/// whose midst somebody is when another person begins to speak follow him before the next
/// paragraph, under their own speaker's label. So do headings and parentheticals, and those right
/// below each other together.
class UncorrectedPieces : public SentPieces {
 public:
  explicit UncorrectedPieces(const CDocHandle& writing)
      : SentPieces(writing), document_(writing.GetDocument()) {}

  /// Adds what they get when live text goes out, and returns it. `sent` is the last character that
  /// has.
  LivePieces AddFinished(std::span<const LivePiece> live, const CDocHandle& sent);
  /// The same of all that still waits. `is_over`: also of what somebody is typing.
  LivePieces AddWaiting(const CDocHandle& sent, bool is_over);
  /// The same of words that have become others above what was written last. Where these receivers
  /// have nothing behind a word that goes on, its ending is enough.
  LivePieces AddAgain(const Stretch& words, const CDocHandle& sent);
  /// To be called when others have edited. Words that somebody has deleted and brought back stand
  /// in another paragraph then.
  void FindReturned();
  /// To be called before typed text goes out, or words are taken back. What was typed off the
  /// record corrects words that these receivers keep, whatever is erased there afterwards.
  void LeaveCorrections(const CDocHandle& sent);
  /// Late text goes with the words before it, and comes again behind those that follow.
  LivePieces TakeBehind(const ShownPieces& shown, std::size_t kept);

 private:
  using IsDue = std::function<bool(const UnfinishedText::Text& text)>;
  /// Lets `late` follow the pieces. `text` is what it belongs to.
  void AddLate(LivePieces late, const UnfinishedText::Text& text, LivePieces& pieces) const;
  /// Behind a break or a crash nothing joins what they have, and elsewhere only the word that they
  /// have last: another one that goes on comes whole.
  void AddWordStart(LivePieces& live) const;
  LivePieces PassOver(std::span<const LivePiece> live, const CDocHandle& sent);
  bool IsLeft(const CDocHandle& letter) const;
  bool HasShownBehind(const CDocHandle& place) const;
  bool KeepDeletedWordAt(const CDocHandle& place) const;
  /// Whether text waits in this paragraph.
  bool HasUnfinished(const CParagraph& paragraph) const;
  /// Which of the pieces goes first when what is shown behind `kept` does. What somebody has
  /// deleted stays, unless words before it change.
  std::size_t FindFirstToGo(const ShownPieces& shown, std::size_t kept) const;
  bool NameOtherSpeaker(LivePieces& pieces) const;
  void AddNamed(LivePieces& pieces);
  /// `line`: see `ReadPieces`.
  void Take(const IsDue& is_due, const CParagraph* line, LivePieces& pieces);

  CEngDoc& document_;
  LetterSet left_;  ///< typed off the record in place of words that they keep
  /// A global has put a mark in front of a paragraph that they had. When both come again, the mark
  /// would stand alone.
  bool lacks_mark_ = false;
};

/// A text that waits, for a session that follows a crash.
struct WaitingText {
  int paragraph;        ///< its id
  HeldParagraph place;  ///< somebody may edit the paragraph before that session begins
};
/// What still has to follow behind `sent`.
std::vector<WaitingText> ReadWaitingText(const CDocHandle& sent);
void RecallWaitingText(CEngDoc& document, const std::vector<WaitingText>& waiting);

}  // namespace quorvex
