#pragma once

#include <string>

#include "document/eng_doc.h"
#include "layout/layout_options.h"
#include "layout/page.h"
#include "layout/text_measurer.h"

namespace quorvex {

/// What all parts of a page are laid out with.
class LayoutContext {
 public:
  LayoutContext(CEngDoc& document, const LayoutOptions& options, const TextMeasurer& measurer);

  CEngDoc& document() const { return document_; }
  const LayoutOptions& options() const { return options_; }
  const PageLayout& layout() const { return options_.layout; }

  // Columns: a window may hide those for times and line numbers.
  int number_left() const { return options_.left_margin ? layout().left_offset : 0; }
  int text_left() const {
    return number_left() + (options_.line_number_margin ? layout().line_number_margin : 0);
  }
  int hidden() const { return layout().left_offset + layout().line_number_margin - text_left(); }

  int WidthOf(int columns) const { return columns * layout().twips_per_unit; }
  /// Distances in formats count whole columns.
  int FormatDistance(int twips) const { return WidthOf(twips / kTwipsPerColumn); }

  CTextUnit MakeUnit(std::u16string text, int kind, int font, int x, int y) const;
  /// Gives a unit its width and what its font asks for.
  void Finish(CTextUnit& unit) const;
  int GetAscent(const CTextUnit& unit) const { return measurer_.GetAscent(unit); }

  /// Whether the place lies behind the one where a translation is writing.
  bool IsPending(const CParagraph& paragraph, int index) const;

 private:
  CEngDoc& document_;
  const LayoutOptions& options_;
  const TextMeasurer& measurer_;
  const CParagraph* live_paragraph_ = nullptr;
};

}  // namespace quorvex
