#pragma once

#include <vector>

#include "settings/values/page_layout.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// What can be taken on the ruler.
struct RulerMark {
  enum Kind {
    kAllMargins,  ///< the left margin, which takes the two of the first line along
    kLeft,
    kLabel,  ///< where the label stands
    kText,   ///< where the first line's text begins
    kRight,
    kTab,
  };
  Kind kind = kTab;
  int slot = 0;  ///< of a tab

  /// In the twips of formats, 144 to a column whatever the page's letters measure.
  int PlaceIn(const PghFormatData& format) const;
};

/// One mark of the ruler on its way, in a copy of the format.
class RulerDrag {
 public:
  RulerDrag(const PghFormatData& format, RulerMark mark, const PageLayout& layout);

  /// Twips of the page from the text's left edge. A tab that isn't `inside` the ruler is removed.
  void TrackTo(int twips, bool inside);

  const PghFormatData& format() const { return format_; }
  int place() const { return mark_.PlaceIn(format_); }
  /// Margins and tab stops go into the real format; all else stays.
  void WriteTo(PghFormatData& format) const;

 private:
  const PghFormatData start_;
  PghFormatData format_;
  const RulerMark mark_;
  const int unit_;
  const int page_columns_;
};

}  // namespace quorvex
