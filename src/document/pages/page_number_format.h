#pragma once

#include <string>
#include <string_view>

#include "document/eng_doc.h"

namespace quorvex {

/// Numbers of a page or paragraph by a format such as "PAGE {P<0####}": in braces P for the page, N
/// for the paragraph, V for the volume, R or r for Roman numerals, a "#" for each digit and "<0" or
/// "> " to fill up on the left or right. Empty while a print command leaves page numbers out.
std::string FormatPageNumber(const PagePosition& position, std::string_view format);
/// A page as people cite it: "113A", or "xii" if the format has Roman numerals.
struct PageName {
  std::string before;
  std::string number;
  std::string after;

  std::string Whole() const { return before + number + after; }
  /// As PageInRange reads it.
  std::string InRange() const { return number + after; }
};

/// What a format prints directly at the number belongs to the page's name. Words apart from it, as
/// in "PAGE 12", and marks around it, as in "- 12 -", don't.
PageName NamePage(int page, std::string_view format);
/// The page number at a position. Without a format, it is the document's own.
std::string FormatPageNumber(const CDocHandle& at, std::string_view format = {});

std::string GetDefaultPageNumberFormat(const CEngDoc& document);
std::string GetParagraphNumberFormat(const CEngDoc& document);
inline const std::string& GetFooterText(const CEngDoc& document) {
  return document.header().layout.footer_text;
}

}  // namespace quorvex
