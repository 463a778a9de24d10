#pragma once

#include <memory>
#include <string>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

class SearchExpression;

/// The conditions of a search, and the results of the last match.
struct CFindObj {
  static constexpr int kAnyFormat = -1;

  /// In the text, "?" stands for any character and "#" for any digit. "_" in front of a character
  /// takes that one literally.
  std::u16string find_text;
  /// If not empty, these strokes are looked for instead of text. Each takes six bytes.
  std::string strokes;
  /// Only search in paragraphs of this format. For a print command it is 1000 plus the command's
  /// number.
  int format = kAnyFormat;
  bool print_command = false;  ///< `format` may be a command's number without the 1000
  bool case_sensitive = true;  ///< has no effect on regular expressions
  bool regular_expression = false;
  bool backward = false;  ///< towards the start; regular expressions become plain text
  bool word_start = false;
  bool word_end = false;
  bool printable_only = false;  ///< ignore codes between the letters
  /// The replacement for a match of a regular expression: "\0" stands for the match, "\1" for its
  /// first group.
  std::u16string replace_template;

  /// Length of the last match of a regular expression, in printable characters.
  int match_length = 0;
  std::u16string expanded_replacement;

  /// The compiled regular expression, made when first needed.
  std::shared_ptr<const SearchExpression> expression;
  /// The search has ended because of an error in the expression, of which the user has been told.
  bool failed = false;
};

inline constexpr int kNotFound = -1;

/// The index of the next match in one paragraph, or its stroke number in a search for strokes;
/// kNotFound if there is none. An empty text is found at the start of the search.
int FindInParagraph(const CParagraph& paragraph, CFindObj& search, int start);
/// The same for any text, whatever its format.
int FindInText(const CodedText& text, CFindObj& search, int start);

/// Whether the paragraph's label matches the search. Backwards, the label has to be exactly the
/// text. Forwards, it is enough that it contains the text, or that the text is the number of its
/// speaker's group.
bool LabelMatches(const CDocHandle& at, const CFindObj& search);

/// The labels in use that hold the text in any letter case. A search that wants no format passes
/// them over, and whoever has to be sure that a name is gone must hear of them.
std::vector<std::string> FindPassedLabels(const CEngDoc& document, CFindObj search);

/// Moves to the next match in the document. Paragraphs of the wanted format are also found by their
/// label; then the position is in front of their text. False when there is no match; the position
/// is then at the document's end or start.
bool Find(CDocHandle& at, CFindObj& search);

}  // namespace quorvex
