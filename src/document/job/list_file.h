#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

class CEngDoc;

/// The entries of a list file, from which a blank can be filled. The file is a transcript with an
/// entry in each paragraph; if it has a print command with the word SORT, they are sorted.
///
/// An entry is "name@value+more+more"; all but the name may be missing. Behind "_", the characters
/// "@", "+" and "_" are ordinary ones.
class ListEntries {
 public:
  ListEntries() = default;
  explicit ListEntries(CEngDoc& file);

  const std::vector<std::u16string>& all() const { return entries_; }
  /// Adds an entry, also at the end of the file. Returns its index.
  int Add(const std::u16string& entry, CEngDoc& file);
  void Sort();

 private:
  std::vector<std::u16string> entries_;
  bool stays_sorted_ = false;
};

/// The entry as a list shows it: "name: value".
std::u16string ShownListEntry(std::u16string_view entry);
/// The name of an entry as a list shows it.
std::u16string ListEntryName(std::u16string_view entry);
/// The whole entry, with a new line for each "+".
std::u16string ListEntryDetails(std::u16string entry);

}  // namespace quorvex
