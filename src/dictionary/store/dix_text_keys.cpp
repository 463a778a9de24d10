#include "dictionary/store/dix_text_keys.h"

#include <algorithm>

#include "core/text/chars.h"

namespace quorvex {
namespace {

/// Takes the last run of letters before `end`, and moves `end` to its start.
std::string_view TakeLastWord(std::string_view text, std::size_t& end) {
  std::size_t last = end;
  while (last > 0 && !IsLetter(text[last - 1])) --last;
  std::size_t first = last;
  while (first > 0 && IsLetter(text[first - 1])) --first;
  end = first;
  return text.substr(first, last - first);
}

std::string_view LastWordOrSign(std::string_view key) {
  std::size_t end = key.size();
  const std::string_view word = TakeLastWord(key, end);
  return word.empty() ? key.substr(key.size() - 1) : word;
}

}  // namespace

void DixTextKeys::Add(const DixEntry& entry, std::uint32_t id) {
  if (entry.IsTextKey() && !entry.key.empty()) {
    by_last_word_[std::string(LastWordOrSign(entry.key))].push_back(id);
  }
}

void DixTextKeys::Remove(const DixEntry& entry, std::uint32_t id) {
  if (!entry.IsTextKey() || entry.key.empty()) return;
  const auto found = by_last_word_.find(LastWordOrSign(entry.key));
  if (found == by_last_word_.end()) return;
  std::erase(found->second, id);
  if (found->second.empty()) by_last_word_.erase(found);
}

void DixTextKeys::CollectFor(std::string_view text, std::vector<std::uint32_t>& ids) const {
  const auto collect = [&](std::string_view word) {
    const auto found = by_last_word_.find(word);
    if (found != by_last_word_.end()) {
      ids.insert(ids.end(), found->second.begin(), found->second.end());
    }
  };
  for (std::size_t end = text.size(); end > 0;) {
    const std::string_view word = TakeLastWord(text, end);
    if (!word.empty()) collect(word);
  }
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (!IsLetter(text[i])) collect(text.substr(i, 1));
  }
}

}  // namespace quorvex
