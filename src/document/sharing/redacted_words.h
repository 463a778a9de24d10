#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "document/sharing/text_change.h"
#include "document/sharing/words_of_text.h"

namespace quorvex {

/// Words that a peer has redacted without changing them. They are known by their letters and by the
/// words around them, so they are found wherever somebody else has put them meanwhile. Strokes
/// wouldn't tell it: what was typed has none, and among live text neither has what was pasted.
class RedactedWords {
 public:
  /// Those of a change; none if it does anything else.
  static std::optional<RedactedWords> In(const TextChange& change);

  /// Which ends of a text are still those of the author's paragraph.
  struct SameEnds {
    bool start = true;
    bool end = true;
  };
  struct Place {
    /// Where the words stand, with whatever has taken the place of some. Empty if they are gone.
    TextStretch text;
    std::vector<TextStretch> missing;  ///< the words that have left it, by their letters
    bool is_whole = true;              ///< whether the words are all there
  };
  /// Looks for the words in the author's paragraph as it is here, where somebody is `typing`.
  Place FindPlace(std::u16string_view own, int typing, SameEnds same_ends) const;

  /// All words, by their letters.
  TextStretch all() const { return letters_; }
  std::u16string_view GetWords(TextStretch letters) const { return base_.Get(letters); }

  struct Moved {
    TextStretch text;
    // Whether the words beside them are those that the author saw, or at least one of them is.
    bool has_neighbours = false;
    bool has_neighbour = false;
  };
  /// Each place of a text where missing words may have gone. `is_home` says that it's the author's
  /// paragraph, in which like words may be others.
  std::vector<Moved> FindMoved(const WordsOfText& own, TextStretch missing, bool is_home) const;

  struct Part {
    int words = 0;
    std::vector<TextStretch> places;
  };
  /// The most of the missing words, from the first on or back from the last, that have gone into a
  /// text together: whoever moves a block may begin or end it among them.
  Part FindMovedPart(const WordsOfText& own, TextStretch missing, int step, bool is_home) const;
  int CountWords(TextStretch letters) const;
  std::vector<TextStretch> ListWords(TextStretch letters) const;

  /// How many of the words around them a text has, too.
  int CountCommonWords(const WordsOfText& own) const;
  /// Whether a text with so many of them must be the author's.
  bool AreMost(int common_words) const;

 private:
  RedactedWords(const TextChange& change, TextStretch letters);

  bool IsSame(const std::vector<int>& matches, int word) const {
    return matches[word] != -1 && HasWord(base_[word]);
  }
  std::optional<TextStretch> FindPlaceOf(int word, int end, const WordsOfText& own,
                                         const std::vector<int>& matches, SameEnds same_ends) const;

  const TextChange change_;
  const WordsOfText base_;  ///< the author's text, without capitals
  const TextStretch letters_;
};

}  // namespace quorvex
