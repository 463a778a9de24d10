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

// Plain text has a label's parts at their places, too: that of the paragraph stands between the
// first part and those at tab stops.

/// What stands in front of the text: "Exhibit A".
std::u16string GetLabelStart(const CEngDoc& document, const CParagraph& paragraph);
/// What stands behind it, when the line has reached this column: ".......12".
std::u16string GetTabbedLabel(const CEngDoc& document, const CParagraph& paragraph, int column);
/// The column that the parts at tab stops reach; 0 if there are none.
int GetTabbedLabelEnd(const CEngDoc& document, const CParagraph& paragraph);
/// The whole label of a line without text: "Exhibit A.......12".
std::u16string GetLabelLine(const CEngDoc& document, const CParagraph& paragraph);
inline std::u16string GetLabelLine(const CDocHandle& at) {
  return GetLabelLine(at.GetDocument(), at.GetParagraph());
}

}  // namespace quorvex
