#include "dictionary/editing/ai_items.h"

#include <algorithm>

#include "core/language/word_class.h"
#include "core/resources.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "string_ids/core.h"

namespace quorvex {

std::vector<AIItem> ReadAIItems(std::string_view data) {
  std::vector<AIItem> items;
  for (; data.size() >= AIItem::kBytes; data.remove_prefix(AIItem::kBytes)) {
    items.push_back(
        {static_cast<std::uint8_t>(data[0]), static_cast<std::uint8_t>(data[1]), data[2] - '0'});
  }
  return items;
}

std::string WriteAIItems(const std::vector<AIItem>& items) {
  std::string data;
  for (const AIItem& item : items) {
    data += {static_cast<char>(item.left), static_cast<char>(item.right),
             static_cast<char>('0' + item.alternative)};
  }
  return data;
}

std::vector<std::string> ConflictAlternatives(std::string_view conflict) {
  std::vector<std::string> pieces = SplitString(conflict, '\\');
  pieces.erase(pieces.begin());
  return pieces;
}

int FindAlternative(std::string_view conflict, std::string_view shown) {
  const std::vector<std::string> alternatives = ConflictAlternatives(conflict);
  const auto find = [&](const auto& read) {
    const std::string text = read(shown);
    const auto found = std::ranges::find(alternatives, text, read);
    return text.empty() || found == alternatives.end()
               ? 0
               : static_cast<int>(found - alternatives.begin()) + 1;
  };
  // Of "its" and "it's", letters alone would always find the first. A mark has none.
  const int same = find([](std::string_view text) { return std::string(text); });
  if (same > 0) return same;
  const int written = find([](std::string_view text) {
    std::string plain = ToLowerCase(text);
    std::erase_if(plain, [](char c) { return c == '{' || c == '^' || c == '}'; });
    return plain;
  });
  return written > 0 ? written : find(LettersAlone);
}

int RateAlternative(std::string_view alternative, std::string_view shown) {
  const std::string own = LettersAlone(alternative);
  const std::string letters = LettersAlone(shown);
  if (own == letters) return 2;
  if (own.empty() || letters.empty()) return 0;
  const bool has_lost_end =
      letters.size() > 2 && own.starts_with(letters.substr(0, letters.size() - 1));
  return letters.ends_with(own) || has_lost_end ? 1 : 0;
}

std::string FollowAlternatives(std::string_view data, std::string_view old_conflict,
                               std::string_view new_conflict) {
  if (!old_conflict.starts_with('\\') || !new_conflict.starts_with('\\')) return std::string(data);
  const std::vector<std::string> before = ConflictAlternatives(old_conflict);
  const std::vector<std::string> now = ConflictAlternatives(new_conflict);
  std::vector<AIItem> items;
  for (AIItem item : ReadAIItems(data)) {
    const auto place = static_cast<std::size_t>(item.alternative - 1);  // too large for the lock
    if (place < before.size()) {
      const auto found = std::ranges::find(now, before[place]);
      const bool is_respelled =
          now.size() == before.size() && std::ranges::count(before, now[place]) == 0;
      if (found != now.end()) item.alternative = static_cast<int>(found - now.begin()) + 1;
      if (found == now.end() && !is_respelled) continue;
    }
    items.push_back(item);
  }
  return WriteAIItems(items);
}

std::string CombineAIItems(std::string_view stored, std::string_view added) {
  std::vector<AIItem> items = ReadAIItems(stored);
  if (std::ranges::count(items, kConflictLock) > 0) return WriteAIItems(items);
  for (const AIItem& item : ReadAIItems(added)) {
    if (std::ranges::count(items, item) == 0) items.push_back(item);
  }
  return WriteAIItems(items);
}

std::string DescribeAIItem(const AIItem& item, std::string_view conflict) {
  if (item == kConflictLock) return LoadResString(str::kClassConflictLocked);
  const std::vector<std::string> alternatives = ConflictAlternatives(conflict);
  const auto chosen = static_cast<std::size_t>(item.alternative - 1);
  return WordClassName(item.left) + " -- " +
         (chosen < alternatives.size() ? alternatives[chosen] : std::string()) + " -- " +
         WordClassName(item.right);
}

}  // namespace quorvex
