#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/sharing/words_of_text.h"

namespace quorvex {

class CParagraph;

/// A change of a paragraph's text, with the text in which its author made it.
struct TextChange {
  /// How much of the text on each side travels with the change. Most paragraphs are shorter.
  static constexpr std::size_t kMostAround = 1000;

  int index = 0;  ///< of the old text in the author's copy
  std::u16string before;
  std::u16string old_text;
  std::u16string new_text;
  std::u16string behind;
  /// Who the letters of `GetTextBefore()` and those of the new text are. Empty when the author
  /// doesn't say.
  LetterIds letters;
  LetterIds new_letters;
  /// From which letters the new ones were copied; empty if none were.
  LetterIds originals;
  /// A letter that the author has erased before, in whose place he writes the new ones; or 0.
  LetterId replaced = 0;

  std::u16string GetTextBefore() const { return before + old_text + behind; }
  std::u16string GetTextAfter() const { return before + new_text + behind; }
  /// Whether all letters have ids.
  bool HasLetters() const;
  LetterIds GetOldLetters() const;
  LetterIds GetLettersAfter() const;
  /// The letters that the change brings, and those that it takes away.
  LetterIds GetAddedLetters() const;
  LetterIds GetErasedLetters() const;
  /// The change that takes this one back.
  TextChange Reverse() const;
};

/// So much text from an index on, unchanged.
TextChange DescribePlace(std::u16string_view text, int index, std::size_t length,
                         const LetterIds& letters = {});

/// What has changed in the paragraph since it was last sent, when its letters were others, too.
TextChange DescribeChange(const CParagraph& paragraph, const LetterIds& sent_letters = {},
                          const LetterIds& letters = {});

/// Makes one change of two that follow each other at one place, such as two typed letters. Empty
/// when they have different places.
std::optional<TextChange> JoinChanges(const TextChange& first, const TextChange& second);

/// The change together with letters that aren't here, behind which its author has typed on. Others
/// may have written beside them in between. Empty when he has done something else.
std::optional<TextChange> WithNewLetters(const TextChange& change, const LetterIds& letters);

/// What to do in another copy to make a change there. Nothing, when it's as it should be.
struct TextReplacement {
  int index = 0;
  int erased = 0;
  std::u16string text;
  LetterIds letters = {};  ///< those of the text; empty when they aren't known
  /// The letters' kind, when the codes between them are others here than the author's, and stay.
  std::optional<int> type = {};

  bool IsNothing() const { return erased == 0 && text.empty(); }
  /// Parts the text by a blank of its own at an index.
  void InsertBlank(std::size_t at);
  void EraseLetter(std::size_t at);
};

/// The part in which two texts differ. Only that is replaced, so that positions in the text around
/// it stay on their letters. It consists of whole codes.
TextReplacement FindDifference(std::u16string_view old_text, std::u16string_view new_text,
                               const LetterIds& old_letters = {},
                               const LetterIds& new_letters = {});

/// The same difference in as many replacements as there are changed places, from the first to the
/// last. Words that both texts have between them stay as they are, and so do positions in them.
/// Where the letters are known, like words are told apart by these.
std::vector<TextReplacement> FindEachDifference(std::u16string_view old_text,
                                                std::u16string_view new_text,
                                                const LetterIds& old_letters = {},
                                                const LetterIds& new_letters = {});

}  // namespace quorvex
