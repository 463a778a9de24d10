#pragma once

#include <vector>

#include "document/eng_doc.h"
#include "layout/print/multi_page_options.h"
#include "layout/text_measurer.h"

namespace quorvex {

/// Which font a piece of text is printed in. Reduced pages have fonts of their own for each kind of
/// text, and so have the texts of sheets.
class PrintFonts {
 public:
  PrintFonts(const CEngDoc& document, PrintSettings settings);

  PageFont operator()(const CTextUnit& unit) const;

 private:
  const FontEntry& GetOwnFont(int number) const;
  FontElement GetElement(const CTextUnit& unit) const;
  PageFont GetReducedFont(const CTextUnit& unit) const;
  PageFont GetSheetFont(int font) const;
  /// The font of the element, else that of the default element, else the last resort.
  FontEntry GetElementFont(FontElement element, const FontEntry& last_resort) const;

  PrintSettings settings_;
  std::vector<FontEntry> fonts_;
  std::vector<int> bases_;  ///< of the paragraph formats
  FontEntry users_font_;
};

/// The font for a SheetFont from kCoverFont on.
PageFont GetCoverFont(FontEntry face, int font);
/// The font in which the user's new transcripts are written.
FontEntry GetUsersFont(const CUserSet& user);

}  // namespace quorvex
