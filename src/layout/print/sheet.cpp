#include "layout/print/sheet.h"

#include "layout/lines/narrow_lines.h"

namespace quorvex {
namespace {

CTextUnit MakeUnit(std::u16string_view text, int font) {
  CTextUnit unit;
  unit.text = text;
  unit.kind = kSheetUnit;
  unit.font = font;
  return unit;
}

}  // namespace

SheetWriter::SheetWriter(Sheet& sheet, const TextMeasurer& measurer)
    : page_(sheet.own.page), measurer_(measurer) {
  page_.lines.resize(1);
}

int SheetWriter::LineHeight(int font) const { return measurer_.GetLineHeight(MakeUnit({}, font)); }

std::vector<int> SheetWriter::Measure(std::u16string_view text, int font) const {
  return measurer_.Measure(MakeUnit(text, font));
}

int SheetWriter::Width(std::u16string_view text, int font) const {
  return text.empty() ? 0 : Measure(text, font).back();
}

void SheetWriter::AddText(std::u16string_view text, int font, int left, int top, Color color,
                          int percent) {
  if (text.empty()) return;
  CTextUnit unit = MakeUnit(text, font);
  unit.x = left;
  unit.y = top + measurer_.GetAscent(unit);
  unit.ends = measurer_.Measure(unit);
  unit.width = unit.ends.back();
  unit.color = color;
  Narrow(unit, percent);
  page_.lines.front().units.push_back(std::move(unit));
}

void SheetWriter::AddFrame(const PageRect& area, int thickness) {
  AddRule({area.left, area.top, area.width, thickness});
  AddRule({area.left, area.bottom() - thickness, area.width, thickness});
  AddRule({area.left, area.top, thickness, area.height});
  AddRule({area.right() - thickness, area.top, thickness, area.height});
}

}  // namespace quorvex
