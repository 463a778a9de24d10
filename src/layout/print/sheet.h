#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "layout/index/link_recorder.h"
#include "layout/index/word_index.h"
#include "layout/page.h"
#include "layout/text_measurer.h"
#include "settings/values/page_layout.h"
#include "settings/values/print_settings.h"

namespace quorvex {

/// Printers leave about so many twips at the edges of their paper white.
inline constexpr int kPaperEdge = 240;

struct PlacedPage {
  Page page;
  SheetPlace place;
};

/// An entry of the word index as it is printed.
struct ListedWord {
  IndexEntry entry;
  std::vector<std::u16string> citations;  ///< "12/5", one a reference; none when they are too many
};

/// One side of a piece of paper, or one page of a PDF.
struct Sheet {
  int width = 0;
  int height = 0;
  std::vector<PlacedPage> pages;  ///< of the transcript
  PlacedPage own;                 ///< what else stands on it: frame, headings, index, cover
  std::vector<ListedWord> words;  ///< entries of the index that begin here
};

/// What all sheets of a printout are made with.
struct SheetStyle {
  const PrintSettings& settings;
  const PageLayout& layout;
  const TextMeasurer& measurer;
  bool is_mirrored = false;  ///< the back of a sheet that is bound at the left
};

/// The fonts of what belongs to the sheet itself.
enum SheetFont : int {
  kSheetHeaderFont,
  kSheetFooterFont,
  kIndexHeaderFont,
  kIndexFooterFont,
  kIndexLetterFont,
  kIndexWordFont,
  kIndexReferenceFont,
  kCoverFont,  ///< each of the next numbers is a step smaller
};
inline constexpr int kCoverFontSizes = 6;

/// Puts texts and rules on the part of a sheet that is its own.
class SheetWriter {
 public:
  SheetWriter(Sheet& sheet, const TextMeasurer& measurer);

  int LineHeight(int font) const;
  /// Where each character ends.
  std::vector<int> Measure(std::u16string_view text, int font) const;
  int Width(std::u16string_view text, int font) const;

  /// With a percentage, the letters are narrowed to that.
  void AddText(std::u16string_view text, int font, int left, int top, Color color = 0,
               int percent = 100);
  void AddRule(const PageRect& area) { page_.rules.push_back({area}); }
  /// Four rules just inside the area.
  void AddFrame(const PageRect& area, int thickness);

 private:
  Page& page_;
  const TextMeasurer& measurer_;
};

}  // namespace quorvex
