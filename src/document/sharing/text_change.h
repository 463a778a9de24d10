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
  /// Whether the author types on where the change before this one has ended.
  bool goes_on = false;

  std::u16string GetTextBefore() const { return before + old_text + behind; }
  std::u16string GetTextAfter() const { return before + new_text + behind; }
};

/// So much text from an index on, unchanged.
TextChange DescribePlace(std::u16string_view text, int index, std::size_t length);

/// What has changed in the paragraph since it was last sent.
TextChange DescribeChange(const CParagraph& paragraph);

/// Makes one change of two that follow each other at one place, such as two typed letters. Empty
/// when they have different places.
std::optional<TextChange> JoinChanges(const TextChange& first, const TextChange& second);

/// The words that a change takes away and those that it brings: without codes or capitals, which
/// they get and lose with their places.
struct ChangedWords {
  std::u16string old_words;
  std::u16string new_words;
};
ChangedWords FindChangedWords(const TextChange& change);

/// What to do in another copy to make a change there. Nothing, when it's as it should be.
struct TextReplacement {
  int index = 0;
  int erased = 0;
  std::u16string text;

  bool IsNothing() const { return erased == 0 && text.empty(); }
};

/// Where somebody who has made this change types on: behind the letters that were added, but in
/// front of a blank that was typed to part them from the next word.
int FindTypingPlace(const TextReplacement& change);

/// The part in which two texts differ. Only that is replaced, so that positions in the text around
/// it stay on their letters. It consists of whole codes.
TextReplacement FindDifference(std::u16string_view old_text, std::u16string_view new_text);

/// The same difference in as many replacements as there are changed places, from the first to the
/// last. Words that both texts have between them stay as they are, and so do positions in them.
std::vector<TextReplacement> FindEachDifference(std::u16string_view old_text,
                                                std::u16string_view new_text);

/// Makes a change in a text that somebody else has changed, too. What both have done alike is done
/// once, and different words that both have added stay side by side. Empty when the two contradict
/// each other, or seem to be two forms of one thing. While live text `goes_on` at the end, words
/// there are new ones, even if they read like what the author has added.
std::optional<TextReplacement> MergeTextChange(std::u16string_view own, const TextChange& change,
                                               bool goes_on = false);

/// The stretch of a copy that belongs to the text around a change.
std::optional<TextStretch> FindWindow(std::u16string_view own, const TextChange& change);

/// The index at which a change begins in a text that somebody else has changed, too. Empty when the
/// words around that place are others now.
std::optional<int> FindPlaceOfChange(std::u16string_view own, const TextChange& change);

}  // namespace quorvex
