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
  /// Nothing when the line names no file.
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
  /// A row that there isn't changes nothing.
  void Select(int row);
  /// The entry of the section, or else one of its name; without either the selection stays.
  void Select(const ScriptSection& section);

  /// Whether the list has the section, in whatever letter case.
  bool Contains(const ScriptSection& section) const {
    return Find(section.ToText(), true) != kNone;
  }
  /// At the end, and selected.
  void Add(const ScriptSection& section);
  void RemoveSelected();
  void Clear();
  /// The selected entry changes places with another one, and stays selected.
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
