#pragma once

#include <string>
#include <string_view>

#include "editor/typing/mark_format.h"

namespace quorvex {

/// The text between the last letter and the next word, such as ",  \"". A typed mark is put into
/// its right place there. It replaces marks that can't stand beside it and adds its blanks.
struct MarkContext {
  std::u16string text;
  bool at_text_start = false;       ///< there is no text before it in the paragraph
  bool after_abbreviation = false;  ///< its period stays, and may also end the sentence
  bool capitalize_next = false;     ///< result: the next word begins a sentence now
  bool lowercase_next = false;      ///< result: the next word no longer begins a sentence
  bool binds = false;               ///< result: the mark has replaced a blank and joins two words
};

/// Whether a character belongs to what stands between words.
bool StandsBetweenWords(char16_t character);
/// Whether a typed character is put into its right place. Others are typed at the cursor.
bool FindsItsPlace(char16_t character);

/// Puts a mark into its place. With `toggles`, a mark that is there already is removed.
void PlaceMark(MarkContext& context, char16_t mark, const MarkFormat& format, bool toggles);

}  // namespace quorvex
