#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/store/dix_sort_index.h"

namespace quorvex {

// The texts that lists, bars and printouts show for an entry.

/// The columns of the dictionary list, each named by the sorting that belongs to it. Settings and
/// tables count them from 0.
inline constexpr int kDixColumns = 10;
constexpr DixSortKind KindOfColumn(int column) { return static_cast<DixSortKind>(column + 1); }
constexpr int ColumnOf(DixSortKind kind) { return static_cast<int>(kind) - 1; }

using ColumnNumbers = std::array<int, kDixColumns>;
/// The stored order of columns, if it has each column once; otherwise the standard order.
ColumnNumbers SoundColumnOrder(const ColumnNumbers& stored);

std::string CellText(const DixEntry& entry, DixSortKind column, std::string_view date_format);
/// A date in the given format, or, without one, how many days ago it was. A time of 0 means never.
std::string FormatDateCell(std::int64_t time, std::string_view format);
/// A time as "Sat Dec  5 13:04:05 2026"; empty for 0.
std::string FormatEntryTime(std::int64_t time);
/// Names the entry's steno keyboard, and says whether it is a text replacement.
std::string DescribeEntryType(const DixEntry& entry);

/// The key with each stroke on a line of its own. A text key takes one line.
std::vector<std::string> StenoLines(const DixEntry& entry, StenoForm form);
/// Shortens a line of paper steno: blanks are removed from the right on, and letters only when no
/// blanks are left.
std::string SqueezeSteno(std::string line, std::size_t columns);

using TextWidth = std::function<int(std::string_view text)>;
/// Breaks a text into lines, behind a blank or inside a word that is too long. The result has at
/// least one line.
std::vector<std::string> WrapCellText(std::string_view text, int width, const TextWidth& measure);

}  // namespace quorvex
