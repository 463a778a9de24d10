#include "spelling/phonetic_index.h"

#include <algorithm>

namespace quorvex {

PhoneticIndex::PhoneticIndex(const PhoneticRules& rules, std::vector<std::string> words,
                             std::stop_token stop) {
  entries_.reserve(words.size());
  for (std::string& word : words) {
    if (stop.stop_requested()) {
      entries_.clear();
      return;
    }
    std::string code = rules.Code(word);
    entries_.emplace_back(std::move(code), std::move(word));
  }
  std::sort(entries_.begin(), entries_.end());
}

bool PhoneticIndex::Find(std::string_view code, std::vector<std::string>& words) const {
  auto entry = std::lower_bound(entries_.begin(), entries_.end(), code,
                                [](const auto& entry, std::string_view wanted) {
                                  return std::string_view(entry.first) < wanted;
                                });
  for (; entry != entries_.end() && entry->first == code; ++entry) words.push_back(entry->second);
  return entry != entries_.end() && entry->first.starts_with(code);
}

}  // namespace quorvex
