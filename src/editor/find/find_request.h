#pragma once

#include <string>

#include "core/steno/steno_outline.h"
#include "document/search/search.h"

namespace quorvex {

/// Where the text has to be within a word. The numbers are stored in the user's settings.
enum class WordPlace { kByWildcards = -1, kAnywhere, kBeginning, kEnd, kWholeWord };

/// A search as the user has entered it.
struct FindRequest {
  std::u16string text;
  std::u16string replacement;  ///< empty: only find; "_" alone: delete what is found
  StenoOutline steno;          ///< strokes to look for instead of text
  WordPlace place = WordPlace::kAnywhere;
  int format = CFindObj::kAnyFormat;  ///< format of the paragraphs to search, or a PrintCommandId
  bool case_sensitive = false;
  bool backward = false;
  bool regular_expression = false;

  bool IsEmpty() const {
    return text.empty() && steno.keys.empty() && format == CFindObj::kAnyFormat;
  }
};

/// The place that wildcards ask for: "*ing" is the end of a word, "cat" a whole word, "a cat" may
/// be anywhere.
WordPlace PlaceByWildcards(std::u16string_view text);

/// The conditions for the search functions. Wildcards at the ends are removed; "{~}" becomes a
/// lockspace and "<17>" the text unit with that number.
CFindObj MakeCriteria(const FindRequest& request);

}  // namespace quorvex
