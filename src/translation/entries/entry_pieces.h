#pragma once

#include <optional>
#include <string>

namespace quorvex {

class CUserSet;

/// A word, a command or a stretch of plain text that becomes one unit.
struct EntryPiece {
  std::string text;
  bool is_command = false;   ///< stood in braces, which are gone
  bool is_conflict = false;  ///< the whole rest of the entry: texts to choose from
};

/// Cuts the text of a dictionary entry into its pieces, in the words of the user's metadictionary:
/// what a line of it matches is replaced by what the line says, which may hold further pieces.
///
///   "where were you{?}" gives "where", "were", "you", then "/</"?/>  /|>/?TPC" as a command.
class EntryPieces {
 public:
  EntryPieces(std::string text, const CUserSet& user);

  std::optional<EntryPiece> Next();
  /// Whether nothing but the end follows.
  bool IsAtEnd() const { return place_ >= text_.size(); }

 private:
  std::optional<EntryPiece> Cut();
  bool Substitute(const EntryPiece& piece, std::size_t start);

  const CUserSet& user_;
  std::string text_;
  std::size_t place_ = 0;
  bool in_braces_ = false;
  int substitutions_ = 0;            ///< one inside the other
  std::size_t substituted_end_ = 0;  ///< where what they gave ends
};

}  // namespace quorvex
