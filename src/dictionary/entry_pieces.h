#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

class CUserSet;

/// A word, a command or a stretch of plain text that becomes one unit.
struct EntryPiece {
  std::string text;
  bool is_command = false;   ///< stood in braces, which are gone
  bool is_conflict = false;  ///< the whole rest of the entry: texts to choose from
};

/// The pieces of one entry get times a little apart.
StrokeTime TimeOfNextPiece(StrokeTime time);
/// Whether it may be the time of a later piece of the entry that this stroke has written.
bool IsTimeOfLaterPiece(StrokeTime time, StrokeTime stroke);

/// Cuts the text of a dictionary entry into pieces. Where a line of the user's metadictionary
/// matches a piece, the line's text takes its place and may hold further pieces:
///
///   "where were you{?}" gives "where", "were", "you", then "/</"?/>  /|>/?TPC" as a command.
class EntryPieces {
 public:
  EntryPieces(std::string text, const CUserSet& user);

  std::optional<EntryPiece> Next();
  /// Whether the whole text has been read.
  bool IsAtEnd() const { return place_ >= text_.size(); }

 private:
  std::optional<EntryPiece> Cut();
  bool Substitute(const EntryPiece& piece, std::size_t start);

  const CUserSet& user_;
  std::string text_;
  std::size_t place_ = 0;
  bool in_braces_ = false;
  int substitutions_ = 0;            ///< so many lines have led to the next one
  std::size_t substituted_end_ = 0;  ///< where the text that they put in ends
};

}  // namespace quorvex
