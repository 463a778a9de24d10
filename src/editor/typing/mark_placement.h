#pragma once

#include <string>
#include <string_view>

#include "editor/typing/mark_format.h"

namespace quorvex {

/// What stands between the last letter and the next word: ",  \"". A typed mark finds its place in
/// it, replaces what it can't stand beside, and brings its spaces along.
struct MarkContext {
  std::u16string text;
  bool at_text_start = false;       ///< nothing stands before it in the paragraph
  bool after_abbreviation = false;  ///< whose period stays, and may end the sentence too
  bool capitalize_next = false;     ///< the next word begins a sentence now
  bool lowercase_next = false;      ///< it no longer does
  bool binds = false;               ///< the mark stands in the place of a blank and joins two words
};

/// Whether a character belongs to what stands between words.
bool StandsBetweenWords(char16_t character);
/// Whether a typed character looks for its place. Others are typed where the cursor stands.
bool FindsItsPlace(char16_t character);

/// `toggles`: a mark that is there already goes when it is typed again.
void PlaceMark(MarkContext& context, char16_t mark, const MarkFormat& format, bool toggles);

}  // namespace quorvex
