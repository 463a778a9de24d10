#include "layout/pages/layout_context.h"

#include <algorithm>

#include "document/model/redaction.h"

namespace quorvex {

LayoutContext::LayoutContext(CEngDoc& document, const LayoutOptions& options,
                             const TextMeasurer& measurer)
    : document_(document), options_(options), measurer_(measurer) {
  if (options.live_from) {
    live_paragraph_ = document.GetParagraphById(options.live_from->paragraph);
  }
}

CTextUnit LayoutContext::MakeUnit(std::u16string text, int kind, int font, int x, int y) const {
  CTextUnit unit;
  unit.text = std::move(text);
  unit.kind = kind;
  unit.index = -1;
  unit.font = font;
  unit.x = x;
  unit.y = y;
  return unit;
}

void LayoutContext::Finish(CTextUnit& unit) const {
  const FontEntry& font = document_.GetFont(unit.font);
  if (font.color != 0) unit.color = font.color;
  if (options_.conceal_redacted && unit.IsRunningText() && unit.color == kHiddenColor) {
    unit.text.assign(unit.text.size(), GetRedactionMark(layout()));
    unit.concealed = true;
  }
  unit.y -= font.vertical;
  if (const int pitch = measurer_.GetPitch(unit); pitch > 0) {
    unit.advance = layout().twips_per_unit;
    unit.width = WidthOf(static_cast<int>(unit.text.size()));
    // Letters that are wider than their columns would lie on top of each other.
    if (pitch > unit.advance) unit.squeeze = std::max(100 * unit.advance / pitch, 1);
  } else {
    unit.ends = measurer_.Measure(unit);
    unit.width = unit.ends.empty() ? 0 : unit.ends.back();
  }
}

bool LayoutContext::IsPending(const CParagraph& paragraph, int index) const {
  if (!live_paragraph_) return false;
  if (&paragraph == live_paragraph_) return index >= options_.live_from->index;
  return live_paragraph_->IsBefore(paragraph);
}

}  // namespace quorvex
