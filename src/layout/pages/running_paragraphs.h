#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "document/eng_doc.h"
#include "document/pages/page_number_format.h"

namespace quorvex {

/// What runs on from page to page of a document: headers, footers and the look of page numbers.
/// Headers and footers stand among the text where they take effect, for the whole of that page.
class RunningParagraphs {
 public:
  explicit RunningParagraphs(CEngDoc& document) : document_(document) {}

  /// The first paragraph of the header on this page, counted from the document's start; none when
  /// the page has no header. Its other paragraphs and pictures follow it directly.
  CParagraph* GetHeader(int abs_page);
  CParagraph* GetFooter(int abs_page);
  /// The format that the last "Page number format" command before the paragraph gives; empty when
  /// there is none.
  std::string GetPageNumberFormat(const CParagraph& paragraph);
  /// Whether the paragraph is one of an automatic index, which nobody has spoken at any time.
  bool IsOfIndex(const CParagraph& paragraph);
  /// How the page of a position is called.
  PageName NamePage(const CDocHandle& at);
  /// The same for the page that begins with, or in, this paragraph.
  PageName NamePage(CParagraph& first, int page);

 private:
  void Update();
  CParagraph* Find(const std::vector<CParagraph*>& starts, int abs_page) const;

  CEngDoc& document_;
  std::uint64_t revision_ = ~std::uint64_t{0};
  std::vector<CParagraph*> headers_;
  std::vector<CParagraph*> footers_;
  std::vector<CParagraph*> number_formats_;
  std::vector<std::pair<const CParagraph*, const CParagraph*>> indexes_;  ///< their first and last
};

/// The page of a position as people cite it: "12", "xii" or "113A".
std::u16string CitePage(const CDocHandle& at);

/// Its line, too: "page 12 line 5".
std::u16string CiteLine(const CDocHandle& at);

/// A picture command belongs to the header or footer that it stands in front of or inside.
int GetBaseWithPictures(const CEngDoc& document, const CParagraph& paragraph);

/// Who speaks at the end of this paragraph: the label of the last speaker, without what follows the
/// name.
std::u16string GetSpeakerName(const CEngDoc& document, const CParagraph& paragraph);

}  // namespace quorvex
