#pragma once

#include <optional>
#include <string>

#include "editor/edit_session.h"

namespace quorvex {

/// The fields of an "Index command". Its text has bars between them.
struct IndexItem {
  std::u16string name;  ///< of the index
  std::u16string item;
  std::u16string format;
  std::u16string description;
  std::u16string location;
  bool blank_line = false;  ///< insert an empty line before the item

  /// Reads a command's text. Fields that it lacks keep their values. Everything behind the fourth
  /// bar is the location.
  void Read(std::u16string_view text);
  std::u16string ToText() const;
};

/// One column in the location of an item. As text: "{S, }{TR:5}{P}".
struct LocationColumn {
  enum class Tab { kNormal, kCentered, kLeft, kRight };
  enum class Shown { kPage, kLine, kVolume };

  std::u16string separator;
  Tab tab = Tab::kNormal;
  int tab_stop = 1;
  Shown shown = Shown::kPage;

  std::u16string ToCodes() const;
};

/// Changes the item at the position, or inserts a new one in front of its paragraph. The cursor
/// stays in the text, which may be live.
void WriteIndexItem(EditSession& edit, CDocHandle at, const IndexItem& item);

}  // namespace quorvex
