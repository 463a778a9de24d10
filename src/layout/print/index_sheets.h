#pragma once

#include "layout/index/word_index.h"
#include "layout/print/sheet.h"
#include "layout/print/sheet_headings.h"

namespace quorvex {

/// The word index on paper: columns of words with their references, under their first letters.
class IndexSheets {
 public:
  CWordIndex& index() { return index_; }

  /// Takes as many entries out of the index as a sheet holds, and always a part of one. An empty
  /// index gives an empty frame.
  Sheet PrintWordIndex(SheetFields fields, const SheetStyle& style);

 private:
  CWordIndex index_;
  bool continues_ = false;  ///< the first entry is the rest of one
};

/// The letter under which an entry stands: its first one as a capital, or a blank for speakers.
char16_t GetIndexLetter(const IndexEntry& entry);
/// "trial [12]"
std::u16string GetIndexTitle(const IndexEntry& entry);

}  // namespace quorvex
