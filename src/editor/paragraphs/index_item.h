#pragma once

#include <optional>
#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// What an "Index command" says. Its text is these fields between bars.
struct IndexItem {
  std::u16string name;  ///< of the index
  std::u16string item;
  std::u16string format;
  std::u16string description;
  std::u16string location;
  bool blank_line = false;  ///< before the item

  /// Fields that the text lacks stay; what follows the fourth bar is all location.
  void Read(std::u16string_view text);
  std::u16string ToText() const;
};

/// One more column of an item's location: "{S, }{TR:5}{P}".
struct LocationColumn {
  enum class Tab { kNormal, kCentered, kLeft, kRight };
  enum class Shown { kPage, kLine, kVolume };

  std::u16string separator;
  Tab tab = Tab::kNormal;
  int tab_stop = 1;
  Shown shown = Shown::kPage;

  std::u16string ToCodes() const;
};

bool IsIndexItem(const CParagraph& paragraph);
/// Rewrites the item that the cursor is on, or puts a new one in front of its paragraph.
void WriteIndexItem(EditSession& edit, const IndexItem& item);

}  // namespace quorvex
