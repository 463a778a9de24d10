#pragma once

#include <string>
#include <vector>

#include "document/eng_doc.h"
#include "layout/page.h"

namespace quorvex {

/// Finds the page that an index means. It names the number that is printed there, and several pages
/// have that number when volumes begin anew.
class PrintedPages {
 public:
  explicit PrintedPages(const CEngDoc& document) : document_(document) {}

  /// To be called for every page, in the order of the document.
  void Add(const Page& page);

  /// The first page from `from` on that speaks of the entry; else the last one before. Both are
  /// counted from the document's start; 0: no page has the number.
  int Find(int number, const std::u16string& entry, int from) const;
  /// The page on which the numbering begins that the given page goes on with. Both are counted from
  /// the document's start.
  int FindStartOfNumbers(int abs_page) const;

 private:
  struct PrintedPage {
    int number;
    int abs_page;
    std::u16string words;  ///< without those of indexes, which name everything
    std::vector<std::u16string> items;  ///< that are marked for an index there, by their words
  };

  const CEngDoc& document_;
  std::vector<PrintedPage> pages_;
  int last_paragraph_ = 0;
};

}  // namespace quorvex
