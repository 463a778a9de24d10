#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A line of the metadictionary: the text or command that an entry contains, and the rows that the
/// translator reads in its place.
struct MetaRule {
  enum class Kind { kText, kCommand };

  Kind kind = Kind::kText;
  std::string match;  ///< a command is kept without its braces
  /// Commands in braces and the plain text between them, exactly as the line has them.
  std::vector<std::string> rows;

  static MetaRule Read(std::string_view line);
  std::string Line() const;
};

/// One row of a rule, with its texts as the user means them.
struct MetaRow {
  enum class Left { kDefault, kForce, kDelete };
  enum class Right { kDefault, kForce, kDelete, kUsePrevious };
  enum class CaseBefore { kDefault, kCap, kUncap };
  enum class CaseAfter { kDefault, kCap, kUncap, kCapThrough };

  static constexpr std::string_view kPlainText = "TXT";

  /// The kind of entry in three letters. Without one, the row is just `text` as the user typed it,
  /// and the other members don't count.
  std::optional<std::string> mnemonic;
  Left left = Left::kDefault;
  std::string left_text;
  int deleted_characters = 0;
  std::string text;
  std::string alternate_text;
  Right right = Right::kDefault;
  std::string right_text;
  CaseBefore case_before = CaseBefore::kDefault;
  CaseAfter case_after = CaseAfter::kDefault;

  static MetaRow Read(std::string_view row);
  std::string Text() const;
};

}  // namespace quorvex
