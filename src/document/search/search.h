#pragma once

#include <memory>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

class SearchExpression;

/// What to look for, and what the last match was.
struct CFindObj {
  static constexpr int kAnyFormat = -1;

  /// "?" stands for any character, "#" for any digit; "_" takes the next one as it is.
  std::u16string find_text;
  /// Looked for instead of text when not empty; six bytes for each stroke.
  std::string strokes;
  /// Only in paragraphs of this format. Print commands carry 1000 plus their number.
  int format = kAnyFormat;
  bool print_command = false;  ///< `format` may be a command's number without the 1000
  bool case_sensitive = true;  ///< of no concern to regular expressions
  bool regular_expression = false;
  bool backward = false;  ///< regular expressions are taken as plain text then
  bool word_start = false;
  bool word_end = false;
  bool printable_only = false;  ///< codes between the letters don't matter
  /// What a regular expression's match is replaced by: "\0" is the match, "\1" its first group.
  std::u16string replace_template;

  /// Of the last match of a regular expression, in printable characters.
  int match_length = 0;
  std::u16string expanded_replacement;

  /// Made from the text when first needed.
  std::shared_ptr<const SearchExpression> expression;
  /// The expression was at fault, which the user has been told.
  bool failed = false;
};

inline constexpr int kNotFound = -1;

/// The index of the next match in one paragraph, or its stroke number when strokes are looked for;
/// else kNotFound. An empty text is found where the search starts.
int FindInParagraph(const CParagraph& paragraph, CFindObj& search, int start);

/// Backward only the very label counts, forward every one that holds the text, or whose speaker is
/// of the group with that number.
bool LabelMatches(const CDocHandle& at, const CFindObj& search);

/// Moves to the next match in the document. Paragraphs of the wanted format are also found by their
/// label: the position ends before their text then. False when there is none; it stands at the end
/// or the start of the document then.
bool Find(CDocHandle& at, CFindObj& search);

}  // namespace quorvex
