#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/store/dix_sort_index.h"

namespace quorvex {

// What lists, bars and printouts show of an entry.

/// A column is known by what it sorts by. Settings and tables count them from 0.
inline constexpr int kDixColumns = 10;
constexpr DixSortKind KindOfColumn(int column) { return static_cast<DixSortKind>(column + 1); }
constexpr int ColumnOf(DixSortKind kind) { return static_cast<int>(kind) - 1; }

using ColumnNumbers = std::array<int, kDixColumns>;
/// The stored order if it names every column once, else the plain one.
ColumnNumbers SoundColumnOrder(const ColumnNumbers& stored);

std::string CellText(const DixEntry& entry, DixSortKind column, std::string_view date_format);
/// Without a format, how many days ago. A time of 0 is never.
std::string FormatDateCell(std::int64_t time, std::string_view format);
/// "Sat Dec  5 13:04:05 2026"; empty for 0.
std::string FormatEntryTime(std::int64_t time);
/// The keyboard of the entry, and whether it is a text replacement.
std::string DescribeEntryType(const DixEntry& entry);

/// A line for each stroke; a text key is one line.
std::vector<std::string> StenoLines(const DixEntry& entry, StenoForm form);
/// Drops blanks from the right, and letters only when there are none left.
std::string SqueezeSteno(std::string line, std::size_t columns);

using TextWidth = std::function<int(std::string_view text)>;
/// Breaks behind blanks, or inside a word that is too long. There is always a line.
std::vector<std::string> WrapCellText(std::string_view text, int width, const TextWidth& measure);

}  // namespace quorvex
