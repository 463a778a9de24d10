#pragma once

#include <string>
#include <string_view>

#include "document/model/paragraph.h"

namespace quorvex {

/// In the place of an item, these words say how an index is sorted.
inline constexpr std::u16string_view kSortByText = u"ALPHASORT";
inline constexpr std::u16string_view kSortByNumber = u"NUMSORT";
inline constexpr std::u16string_view kSortMixed = u"SORT";

/// What the text of an "Index command" says. Its fields have bars between them:
///
///   index|item|format|description|location|expression
struct IndexCommand {
  explicit IndexCommand(std::u16string_view text);
  bool operator==(const IndexCommand&) const = default;

  bool IsSorting() const {
    return item == kSortByText || item == kSortByNumber || item == kSortMixed;
  }
  bool IsEmpty() const { return item == u"{}" || (item.empty() && ends_with_item); }

  std::u16string name;
  std::u16string item;
  std::u16string format;
  std::u16string description;
  std::u16string location;
  std::u16string pattern;
  bool ends_with_item = false;
};

bool IsIndexItem(const CParagraph& paragraph);
/// Whether a command speaks of the text behind it: an attachment, or an index item that names its
/// page. Other items say how an index is sorted, begin one, or hold a rule for all that follows.
bool MarksText(const CParagraph& paragraph);

}  // namespace quorvex
