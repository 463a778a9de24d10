#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// A place in a transcript, with its numbers: "{TR:1}{P5}".
struct IndexLocation {
  std::u16string text;
  bool moves = false;  ///< its page number rises by the pages that the index adds
};

/// One line of an index.
struct AutoIndexItem {
  std::u16string format;  ///< the name of a paragraph format
  std::u16string text;
  std::u16string description;
  std::vector<IndexLocation> locations;
  bool blank_line_before = false;
  std::u16string printed_location;  ///< once the index stands in its place; empty if not known

  std::u16string GetLocation(int added_pages = 0) const;
};

/// The index of exhibits, of examinations, or whatever else the transcript's commands name.
struct AutoIndex {
  enum class Sorting {
    kNone,
    kByText,
    kByNumber,  ///< by the first number in the text
    kMixed,     ///< two items by their numbers if both have one, else by their texts
  };

  std::u16string name;
  Sorting sorting = Sorting::kNone;
  std::vector<AutoIndexItem> items;

  /// Adds an item. If an equal one is there that lacks the column of the new one's location, it
  /// takes that location instead, as when an exhibit is marked and later received. An item without
  /// any text gives its location to the last item in the same way.
  void Add(AutoIndexItem item);
  /// Equal items stay in the order in which they came.
  void Sort();
};

/// Puts the position's page, line and volume into the codes "{P}", "{L}" and "{V}".
std::u16string FormatLocation(std::u16string location, const CDocHandle& at);
}  // namespace quorvex
