#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "document/model/doc_handle.h"
#include "translation/text/live_pieces.h"

namespace quorvex {

class NewReading;

/// A piece of the transcript that has been sent, perhaps as another word.
struct ShownPiece : LivePiece {
  /// How many of the `SentPieces` stand before it. None inside of a word that was sent otherwise.
  std::optional<std::size_t> sent_before;
};
using ShownPieces = std::vector<ShownPiece>;

/// Whether the paragraph of something that was sent still stands before the place of writing. It
/// may have been taken back since.
bool IsStillThere(const CParagraph* paragraph, const CDocHandle& writing);

/// How many of the first `kept` pieces can stay: of a word that was sent otherwise nothing does.
std::size_t KeepWholeWords(const ShownPieces& shown, std::size_t kept);

/// What was sent last, as receivers show it. Its words may have become others since, by a global or
/// by hand, and its paragraphs may be gone; it knows where each word stands now.
class SentPieces {
 public:
  static constexpr int kTooLong = 10'000;  ///< for a paragraph to be read while strokes wait

  /// `writing` is where the live text ends.
  explicit SentPieces(const CDocHandle& writing) : writing_(writing) {}

  void Clear() { pieces_.clear(); }
  bool EndInBlank() const { return !pieces_.empty() && pieces_.back().sent.IsBlank(); }
  /// Null when nobody knows.
  const LivePiece* GetLast() const { return pieces_.empty() ? nullptr : &pieces_.back().sent; }
  /// Whether they end in the word that stands there from one letter to another, as far as known.
  /// Somebody may have deleted the one that they end in.
  bool MayEndInWord(const CParagraph& paragraph, int first, int end) const;
  void Add(std::span<const LivePiece> pieces);
  /// How many of a word's first letters receivers show at their very end, and nothing else of it.
  std::size_t CountAtEnd(std::span<const LivePiece> word) const;

  /// Finds the pieces that the transcript has from a line on. `behind` are those that follow, which
  /// were found earlier.
  ShownPieces Find(const LiveLine& from, const LivePieces& pieces, ShownPieces behind) const;
  /// Lets a piece that they lack stand behind all that they show.
  void SetEnd(ShownPiece& lacking) const { lacking.sent_before = pieces_.size(); }
  /// Removes what receivers show behind the first `kept` pieces, and returns it. That number comes
  /// from `KeepWholeWords`.
  LivePieces TakeBehind(const ShownPieces& shown, std::size_t kept);

  /// To be called when receivers have got something else behind all this. It can't be taken back
  /// any more, and a word that changes is sent anew.
  void LetStay();
  bool DoAllStay() const { return !pieces_.empty() && pieces_.back().stays; }
  /// To be called before text goes that other text has taken the place of.
  void PassOn(const NewReading& reading);
  /// To be called when receivers show the paragraph as it is now, whatever was sent.
  void OnResent(CParagraph& paragraph);

 protected:
  struct Piece {
    LivePiece sent;
    std::unique_ptr<CDocHandle> place;  ///< of the first letter of a word, and of a paragraph
    bool stays = false;                 ///< see `LetStay`
  };

  std::vector<Piece> pieces_;

 private:
  void Insert(std::size_t at, std::span<const LivePiece> pieces);
  bool HasAllParagraphs() const;

  const CDocHandle& writing_;
};

}  // namespace quorvex
