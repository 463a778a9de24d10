#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// A section of a script, as a list names it: "Weather <File: evening>".
struct ScriptSection {
  /// Reads an entry of a list. Nothing when it names no file.
  static std::optional<ScriptSection> Parse(std::string_view entry);
  std::string ToText() const;

  std::string name;
  std::string file;  ///< a transcript among the user's jobs, without its extension
};

/// The sections of a programme in the order in which they go on the air, one of them selected.
class ScriptList {
 public:
  static constexpr int kNone = -1;

  const std::vector<std::string>& entries() const { return entries_; }
  int size() const { return static_cast<int>(entries_.size()); }
  int selected() const { return selected_; }
  /// Selects an entry. A row that doesn't exist changes nothing.
  void Select(int row);
  /// Selects the entry of the section, or else one with the same name. Without either, the
  /// selection stays.
  void Select(const ScriptSection& section);

  /// Whether the list has the section, in whatever letter case.
  bool Contains(const ScriptSection& section) const {
    return Find(section.ToText(), true) != kNone;
  }
  /// Adds an entry at the end, and selects it.
  void Add(const ScriptSection& section);
  void RemoveSelected();
  void Clear();
  /// Swaps the selected entry with another one. It stays selected.
  void SwapSelectedWith(int row);

  /// A line for each entry.
  std::string ToText() const;
  /// False, and nothing changes, when the file is no script list.
  bool Load(const std::filesystem::path& file);
  Result Save(const std::filesystem::path& file) const;

 private:
  int Find(std::string_view text, bool whole) const;

  std::vector<std::string> entries_;
  int selected_ = kNone;
};

}  // namespace quorvex
