#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace quorvex {

/// The lines "key=value" of a settings file, in their order.
class SettingsFile {
 public:
  struct Line {
    std::string key;
    std::string value;
    bool has_value = true;  ///< false: `key` is the whole line
    bool known = false;     ///< whether somebody has asked for it
    std::string list = {};  ///< of an item: the key that counts the items
  };

  SettingsFile() = default;
  static SettingsFile Parse(std::string_view text);
  std::string ToText() const;
  /// With marks that tell whoever reads it whether its end is there.
  std::string ToMarkedText() const;
  /// Whether its text had the first mark and lacked the last.
  bool IsCutShort() const { return is_cut_short_; }

  /// The value of a key. From then on the key counts as known.
  std::optional<std::string_view> Take(std::string_view key);
  bool Has(std::string_view key) const { return index_.contains(key); }

  /// Brings the file up to date. Lines stay where they are; new ones follow the line they come
  /// after in `fresh`. Known keys that `fresh` lacks go, everything else is kept as it stands.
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

}  // namespace quorvex
