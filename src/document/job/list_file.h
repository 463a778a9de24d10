#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// What can be filled into a blank. A list file is a transcript with an entry in each paragraph; a
/// print command with the word SORT has them sorted.
///
/// An entry is "name@value+more+more", where all but the name may be missing. "_" before "@", "+"
/// or "_" makes that a letter like any other.
class ListEntries {
 public:
  ListEntries() = default;
  explicit ListEntries(CEngDoc& file);

  const std::vector<std::u16string>& all() const { return entries_; }
  /// Also to the end of the file. Returns the new entry's place.
  int Add(const std::u16string& entry, CEngDoc& file);
  void Sort();

 private:
  std::vector<std::u16string> entries_;
  bool stays_sorted_ = false;
};

/// "name: value"
std::u16string ShownListEntry(std::u16string_view entry);
/// "name", as it is shown.
std::u16string ListEntryName(std::u16string_view entry);
/// The whole entry, each "+" at the start of a line.
std::u16string ListEntryDetails(std::u16string entry);

}  // namespace quorvex
