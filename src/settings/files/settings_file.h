#pragma once

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/result.h"

namespace quorvex {

/// The lines of a settings file, such as "UserName=Smith", in their order.
class SettingsFile {
 public:
  struct Line {
    std::string key;
    std::string value;
    bool has_value = true;  ///< false for a line without "="; `key` is the whole line then
    bool known = false;     ///< whether this version uses the key, which Take has been asked for
    std::string list = {};  ///< of a list's line: the key that counts the list's items
  };

  SettingsFile() = default;
  static SettingsFile Parse(std::string_view text);
  std::string ToText() const;
  /// The text between a first and a last line, by which IsCutShort notices that the end is missing.
  std::string ToMarkedText() const;
  /// Whether the file was read from a text that had the mark of its beginning but not that of its
  /// end.
  bool IsCutShort() const { return is_cut_short_; }

  /// The value of a key. From then on the key counts as known.
  std::optional<std::string_view> Take(std::string_view key);
  bool Has(std::string_view key) const { return index_.contains(key); }

  /// Replaces the known lines by `fresh`. A line that was there keeps its place; a new one goes
  /// behind the line that precedes it in `fresh`. Known keys that `fresh` lacks are removed, and
  /// lines with unknown keys stay as they are.
  void Update(std::vector<Line> fresh);

  const std::vector<Line>& lines() const { return lines_; }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  void Add(Line line);

  bool is_cut_short_ = false;
  std::vector<Line> lines_;
  std::unordered_map<std::string, std::size_t, Hash, std::equal_to<>> index_;
};

/// Reads a settings file. One that is empty, damaged or of an older form is a failure.
Result ReadSettingsFile(const std::filesystem::path& path, SettingsFile& file);

}  // namespace quorvex
