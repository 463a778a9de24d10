#pragma once

#include <string>

#include "core/steno/steno_outline.h"
#include "document/search/search.h"

namespace quorvex {

/// Where in a word the text has to stand. The user's settings store these numbers.
enum class WordPlace { kByWildcards = -1, kAnywhere, kBeginning, kEnd, kWholeWord };

/// What the user asks for, as he has typed it.
struct FindRequest {
  std::u16string text;
  std::u16string replacement;  ///< empty: only find. "_" is left out, and so can stand for nothing.
  StenoOutline steno;          ///< looked for in place of the text
  WordPlace place = WordPlace::kAnywhere;
  int format = CFindObj::kAnyFormat;  ///< of paragraphs, or a PrintCommandId
  bool case_sensitive = false;
  bool backward = false;
  bool regular_expression = false;

  bool IsEmpty() const {
    return text.empty() && steno.keys.empty() && format == CFindObj::kAnyFormat;
  }
};

/// "*ing" ends a word, "cat" is a whole one, "a cat" stands anywhere.
WordPlace PlaceByWildcards(std::u16string_view text);

/// What the matcher makes of it: wildcards at the ends are gone, "{~}" is a lockspace, "<17>" the
/// unit with that number.
CFindObj MakeCriteria(const FindRequest& request);

}  // namespace quorvex
