#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

/// A part of a label that has a place of its own.
struct LabelPiece {
  enum Place { kBehind, kLeftTab, kCenterTab, kRightTab, kNumberTab };

  std::u16string text;
  Place place = kBehind;  ///< kBehind: where the label begins
  int stop = 0;           ///< column of the tab stop
};

/// A label with its fields worked out: "{TR:3}" sends what follows to tab stop 3 and lets it end
/// there (TC centres it, TN puts its decimal point there), "{P12}", "{L7}" and "{V2}" are numbers,
/// in Roman letters after r or R, "{S.}" fills the line with what it holds. Other fields vanish.
struct LabelFields {
  std::vector<LabelPiece> pieces;  ///< at least one
  std::u16string leader;
  int leader_stop = 0;  ///< the first tab stop used; 0: none

  LabelFields(std::u16string_view label, const PghFormatData& format);
};

/// A label as one line of text, with its parts at their tab stops: "Exhibit A.......12".
std::u16string GetLabelLine(const CEngDoc& document, const CParagraph& paragraph);
inline std::u16string GetLabelLine(const CDocHandle& at) {
  return GetLabelLine(at.GetDocument(), at.GetParagraph());
}

}  // namespace quorvex
