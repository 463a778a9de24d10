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

  /// The command without the "x", and the index where the user goes on typing in it.
  std::pair<std::string, int> Insertion() const;
};
std::span<const SpecialEntry> SpecialEntries();
inline constexpr std::string_view kSlopCommand = "{=x}";
inline constexpr std::string_view kIncludeCommand = "{<x}";

/// What a button makes of the text when it is pressed again and again: a title, capitals, small
/// letters. `press` is counted from 0.
std::string CycleCapitals(std::string_view text, int press);

/// What a button makes of blanks when it is pressed again and again: lock spaces, hyphens, and
/// blanks again. It remembers the text, whose own hyphens have to stay.
class LockSpaceCycle {
 public:
  /// A text that has been changed since the last press begins with the first form.
  std::string Press(const std::string& text);

 private:
  std::string text_;
  std::string shown_;
  int press_ = 0;
};

/// Exchange "{~}" for the character that it stands for in a transcript, and back.
std::string WithLockSpaces(std::string text);
std::string WithLockSpaceCommands(std::string text);

/// Closes every brace that is left open.
std::string BalanceBraces(std::string_view text);
/// The words outside braces that are misspelled.
std::vector<std::string> FindMisspellings(std::string_view text);

/// Doubles each "_" outside braces that was typed as a letter, as in "john_doe": entries take one
/// as a sign that the next character is meant as it stands, and wouldn't show it.
std::string KeepUnderscores(std::string_view text);

/// Takes "~~" and the comment behind it out of the text; nothing when there is none.
std::optional<std::string> TakeComment(std::string& text);
/// "btw=by the way" gives "by the way".
std::optional<std::string> ReadAutoreplacement(std::string_view text);

/// The letters of an outline as they are said.
std::string SoundsOf(const DixEntry& entry);

}  // namespace quorvex
