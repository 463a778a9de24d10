#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// A mark on the ruler that can be dragged.
struct RulerMark {
  enum Kind {
    kAllMargins,  ///< the left margin, together with the two of the first line
    kLeft,
    kLabel,  ///< where the label begins
    kText,   ///< where the text of the first line begins
    kRight,
    kTab,
  };
  Kind kind = kTab;
  int slot = 0;  ///< for a tab its index in the format

  /// The mark's place in the twips of formats: 144 for a column, whatever width the page's letters
  /// have.
  int PlaceIn(const PghFormatData& format) const;
};

/// Follows one mark of the ruler while it is dragged, in a copy of the format.
class RulerDrag {
 public:
  RulerDrag(const PghFormatData& format, RulerMark mark, const PageLayout& layout);

  /// Moves the mark to this distance from the text's left edge, in twips of the page. A tab that is
  /// dragged out of the ruler (`inside` is false) is removed.
  void TrackTo(int twips, bool inside);

  const PghFormatData& format() const { return format_; }
  int place() const { return mark_.PlaceIn(format_); }
  /// Copies margins and tab stops into the real format and nothing else.
  void WriteTo(PghFormatData& format) const;

 private:
  const PghFormatData start_;
  PghFormatData format_;
  const RulerMark mark_;
  const int unit_;
  const int page_columns_;
};

}  // namespace quorvex
