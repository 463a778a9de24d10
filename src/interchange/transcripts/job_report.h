#pragma once

#include <string>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// The size of a transcript and its print commands, as they were at one moment.
struct JobReport {
  struct Item {
    CDocHandle at;
    std::u16string text;

    /// "3/5 Page break"
    std::u16string Row() const;
  };

  int pages = 0;
  int paragraphs = 0;
  int lines = 0;
  int words = 0;
  int folios = 0;
  std::string time_editing;  ///< "01:02:03"
  std::vector<Item> items;   ///< print commands, headers and footers

  void Sort(bool by_text);
};

/// Counts anew. When the user cancels, the report has the items found so far.
JobReport MakeJobReport(CEngDoc& document);

}  // namespace quorvex
