#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// What a blank of a form is to be filled with. It stands in the text as one word: {^C|CITY"Place}.
struct BlankDefinition {
  static constexpr int kUsualSize = 20;
  /// These end a label, a name or a formula, and so can't be a part of one.
  static constexpr std::u16string_view kDelimiters = u"{}^<|\"$";

  bool adjustable = true;  ///< as long as its contents, whatever the size
  int size = kUsualSize;
  bool deletes_empty_line = false;
  bool capitalizes = false;
  bool is_last = false;
  bool right_flush = false;
  bool prompts = false;  ///< also when the variable has a value
  std::u16string list_file;
  std::u16string variable;
  std::u16string label;
  std::u16string formula;

  static BlankDefinition FromText(std::u16string_view text);
  /// What can be told from a blank that has been filled. Its contents lose their padding.
  static BlankDefinition FromContents(std::u16string& contents);
  std::u16string ToText() const;

  /// What the user has entered, as it is to stand in the text. "~" is a lockspace.
  std::u16string Shape(std::u16string contents) const;

  bool operator==(const BlankDefinition&) const = default;
};

}  // namespace quorvex
