#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// The definition of a blank in a form. It stands in the text as one word, such as {^C|CITY"Place}.
struct BlankDefinition {
  static constexpr int kUsualSize = 20;
  /// These characters end a label, a name or a formula, so they can't be used in one.
  static constexpr std::u16string_view kDelimiters = u"{}^<|\"$";

  bool adjustable = true;  ///< the blank is as long as its contents, whatever `size` says
  int size = kUsualSize;
  bool deletes_empty_line = false;
  bool capitalizes = false;
  bool is_last = false;
  bool right_flush = false;
  bool prompts = false;  ///< ask the user even if the variable has a value
  std::u16string list_file;
  std::u16string variable;
  std::u16string label;
  std::u16string formula;

  static BlankDefinition FromText(std::u16string_view text);
  /// Guesses the definition of a blank that was filled already. Padding is removed from its
  /// contents.
  static BlankDefinition FromContents(std::u16string& contents);
  std::u16string ToText() const;

  /// The entered contents in the form in which they go into the text. "~" stands for a lockspace.
  std::u16string Shape(std::u16string contents) const;

  bool operator==(const BlankDefinition&) const = default;
};

}  // namespace quorvex
