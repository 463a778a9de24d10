#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The text of a dictionary entry while the user writes it.

namespace quorvex {

struct DixEntry;

/// A command that can be chosen from a list. An "x" in it stands for what the user adds.
struct SpecialEntry {
  std::string_view name;
  std::string_view command;

  /// Without the "x", and where the user goes on typing in it.
  std::pair<std::string, int> Insertion() const;
};
std::span<const SpecialEntry> SpecialEntries();
inline constexpr std::string_view kSlopCommand = "{=x}";
inline constexpr std::string_view kIncludeCommand = "{<x}";

/// The form that one press of a button after the other gives, counted from 0.
std::string CycleCapitals(std::string_view text, int press);

/// The same for blanks: lock spaces, hyphens, and blanks again. Hyphens of the text's own stay, so
/// it has to be remembered.
class LockSpaceCycle {
 public:
  /// A text that has been changed since the last press begins with the first form.
  std::string Press(const std::string& text);

 private:
  std::string text_;
  std::string shown_;
  int press_ = 0;
};

/// "{~}" and the character that it stands for in a transcript.
std::string WithLockSpaces(std::string text);
std::string WithLockSpaceCommands(std::string text);

/// Every brace that is left open gets closed.
std::string BalanceBraces(std::string_view text);
/// Of the words outside braces.
std::vector<std::string> FindMisspellings(std::string_view text);

/// Takes "~~" and what follows out of the text.
std::optional<std::string> TakeComment(std::string& text);
/// "btw=by the way" gives "by the way".
std::optional<std::string> ReadAutoreplacement(std::string_view text);

/// The letters of an outline as they are said.
std::string SoundsOf(const DixEntry& entry);

}  // namespace quorvex
