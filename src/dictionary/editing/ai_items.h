#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// One thing that a conflict has learned: between words of the classes `left` and `right`, this
/// alternative is right.
struct AIItem {
  static constexpr std::size_t kBytes = 3;

  std::uint8_t left = 0;
  std::uint8_t right = 0;
  int alternative = 0;  ///< counted from 1

  bool operator==(const AIItem&) const = default;
};
/// A conflict that has this item is locked and learns no more.
inline constexpr AIItem kConflictLock{};

inline std::size_t CountAIItems(std::string_view data) { return data.size() / AIItem::kBytes; }
std::vector<AIItem> ReadAIItems(std::string_view data);
std::string WriteAIItems(const std::vector<AIItem>& items);

/// The alternatives of a conflict, each of which has a backslash in front: "\their\there".
std::vector<std::string> ConflictAlternatives(std::string_view conflict);
/// The number of the alternative that a transcript shows as this text, from 1; 0 if it is none of
/// them. A sentence may have given it a capital, and a suffix has lost its braces.
int FindAlternative(std::string_view conflict, std::string_view shown);
/// How well an alternative fits text that a suffix may have changed: one behind it has doubled its
/// last letter, or taken or changed that. 2 for the same letters, 0 for others.
int RateAlternative(std::string_view alternative, std::string_view shown);
/// Adapts what a conflict has learned to its edited text. Each item keeps meaning the same
/// alternative, even if that has moved or is spelled differently now. The items of an alternative
/// that is gone are dropped.
std::string FollowAlternatives(std::string_view data, std::string_view old_conflict,
                               std::string_view new_conflict);
/// Joins what two dictionaries have learned about the same conflict, without duplicates.
std::string CombineAIItems(std::string_view stored, std::string_view added);
/// An item as the user sees it: "Noun -- there -- Verb".
std::string DescribeAIItem(const AIItem& item, std::string_view conflict);

}  // namespace quorvex
