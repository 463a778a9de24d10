#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// What a conflict has learned: between words of these two classes, that alternative is right.
struct AIItem {
  static constexpr std::size_t kBytes = 3;

  std::uint8_t left = 0;
  std::uint8_t right = 0;
  int alternative = 0;  ///< from 1

  bool operator==(const AIItem&) const = default;
};
/// With this item a conflict learns no more.
inline constexpr AIItem kConflictLock{};

inline std::size_t CountAIItems(std::string_view data) { return data.size() / AIItem::kBytes; }
std::vector<AIItem> ReadAIItems(std::string_view data);
std::string WriteAIItems(const std::vector<AIItem>& items);

/// What stands behind each backslash.
std::vector<std::string> ConflictAlternatives(std::string_view conflict);
/// The items of a conflict after it was edited. Each goes on meaning the same alternative, wherever
/// that stands now and if it is spelled anew; one that is gone takes its items along.
std::string FollowAlternatives(std::string_view data, std::string_view old_conflict,
                               std::string_view new_conflict);
/// What two dictionaries have learned about the same conflict, each item once.
std::string CombineAIItems(std::string_view stored, std::string_view added);
/// "Noun -- there -- Verb"
std::string DescribeAIItem(const AIItem& item, std::string_view conflict);

}  // namespace quorvex
