#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Finds text keys by the last word of the key. A text that contains a key, or ends with it, always
/// contains that word too.
class DixTextKeys {
 public:
  void Clear() { by_last_word_.clear(); }
  void Add(const DixEntry& entry, std::uint32_t id);
  void Remove(const DixEntry& entry, std::uint32_t id);

  /// Appends the ids of all entries that may apply to a text. Some of them don't.
  void CollectFor(std::string_view text, std::vector<std::uint32_t>& ids) const;
  bool IsEmpty() const { return by_last_word_.empty(); }

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::unordered_map<std::string, std::vector<std::uint32_t>, Hash, std::equal_to<>> by_last_word_;
};

}  // namespace quorvex
