#pragma once

#include <memory>
#include <string>

#include "document/eng_doc.h"
#include "layout/index/link_table.h"
#include "layout/page.h"

namespace quorvex {

/// Where a page stands on its sheet, in twips, and how much it is reduced.
struct SheetPlace {
  int left = 0;
  int top = 0;
  double scale_x = 1;
  double scale_y = 1;
  int sheet_height = 0;  ///< 0: the page's own
};

/// Fills a link table from finished pages, in the order of the document: with index commands,
/// exhibits, the entries of indexes, and the places where entries are spoken of.
class LinkRecorder {
 public:
  LinkRecorder(CEngDoc& document, PdfLinkTable& table);
  ~LinkRecorder();

  void Record(const Page& page, const SheetPlace& place = {});

 private:
  class PointsOf;
  class WordLinks;

  /// Follows the commands that stand between the text before and this paragraph.
  void ReadCommands(const CParagraph& paragraph);
  void RecordLabel(const CParagraph& paragraph, const PagePosition& position);
  void RecordAttachment(const CParagraph& paragraph, const PageLine& line, const PointsOf& points);

  CEngDoc& document_;
  PdfLinkTable& table_;
  std::u16string attachment_;  ///< the file that the last command names, for the next text
  std::unique_ptr<WordLinks> word_links_;
};

}  // namespace quorvex
