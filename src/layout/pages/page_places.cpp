#include "layout/pages/page_places.h"

#include <algorithm>

#include "document/eng_doc.h"

namespace quorvex {
namespace {

PageRect InWindow(const Page& page, PageRect area) {
  area.top += page.top;
  return area;
}

bool ShowsText(const PageLine& line) { return !line.places.empty(); }

/// The character that a place of the window belongs to: the last one that begins left of it.
TextPosition FindCharacter(const PageLine& line, int x) {
  const int text_begin = line.places.front().x;
  if (line.first && x < text_begin) return {line.start.paragraph, -1};
  int index = line.places.front().index;
  for (std::size_t i = 1; i < line.places.size(); ++i) {
    // The end of a wrapped line is the start of the next one.
    const bool last = i + 1 == line.places.size();
    if (line.places[i].x > x || (last && !line.last)) break;
    index = line.places[i].index;
  }
  return {line.start.paragraph, index};
}

/// Whether the position is on this line.
bool Holds(const PageLine& line, const TextPosition& at) {
  if (!ShowsText(line) || line.start.paragraph != at.paragraph) return false;
  if (at.index < line.end) return at.index >= line.start.index || (at.index == -1 && line.first);
  return line.last;
}

const CharPlace& FindPlace(const PageLine& line, int index) {
  const auto found = std::find_if(line.places.begin(), line.places.end() - 1,
                                  [&](const CharPlace& place) { return place.index >= index; });
  return *found;
}

/// The label, or the space in front of the text.
PageRect LabelArea(const PageLine& line) {
  const int height = line.height - line.space_above;
  for (const CTextUnit& unit : line.units) {
    if (unit.IsLabel() && unit.width > 0) {
      return {unit.x, line.area_bottom() - height, unit.width, height};
    }
  }
  const int text_begin = line.places.front().x;
  return {line.text_left, line.area_bottom() - height, std::max(text_begin - line.text_left, 1),
          height};
}

}  // namespace

const PageLine* FindLineAt(std::span<const Page> pages, int y) {
  for (const Page& page : pages) {
    const PageLine* other = nullptr;
    for (const PageLine& line : page.lines) {
      if (y < page.top + line.area_top() || y >= page.top + line.area_bottom()) continue;
      if (ShowsText(line)) return &line;
      other = &line;
    }
    if (other) return other;
  }
  return nullptr;
}

std::optional<TextPosition> HitTest(std::span<const Page> pages, int x, int y) {
  const PageLine* line = FindLineAt(pages, y);
  if (!line || !ShowsText(*line)) return std::nullopt;
  return FindCharacter(*line, x);
}

CaretSize GetCaretSize(const ColorScheme& scheme, bool letterkeys) {
  return letterkeys ? CaretSize{scheme.hyper_wid, scheme.hyper_hgt}
                    : CaretSize{scheme.cursor_wid, scheme.cursor_hgt};
}

std::optional<Caret> CaretAt(std::span<const Page> pages, const TextPosition& at, CaretSize size) {
  for (const Page& page : pages) {
    for (const PageLine& line : page.lines) {
      if (!Holds(line, at)) continue;
      Caret caret;
      caret.line_top = page.top + line.top;
      if (at.index == -1) {
        caret.area = InWindow(page, LabelArea(line));
        return caret;
      }
      const CharPlace& place = FindPlace(line, at.index);
      const int height = size.height > 0 ? size.height : line.height - line.space_above;
      caret.area =
          InWindow(page, {place.x, line.area_bottom() - height, std::max(size.width, 1), height});
      caret.column = static_cast<int>(&place - line.places.data());
      return caret;
    }
  }
  return std::nullopt;
}

std::vector<PageRect> BlockAreas(std::span<const Page> pages, const CDocHandle& start,
                                 const CDocHandle& end) {
  constexpr int kEmptyBlock = 30;  // a block without text is seen as well
  std::vector<PageRect> areas;
  for (const Page& page : pages) {
    for (const PageLine& line : page.lines) {
      if (!ShowsText(line)) continue;
      const CParagraph* paragraph = start.GetDocument().GetParagraphById(line.start.paragraph);
      if (!paragraph || paragraph->IsBefore(start.GetParagraph()) ||
          end.GetParagraph().IsBefore(*paragraph)) {
        continue;
      }
      // The part of the block that lies in this paragraph, then on this line.
      const int from = paragraph == &start.GetParagraph() ? start.GetCharIndex() : -1;
      const int to =
          paragraph == &end.GetParagraph() ? end.GetCharIndex() : CParagraph::kEverything;
      const bool starts_later = line.last ? from > line.end : from >= line.end;
      const bool ended_before = line.first ? to == -1 : to <= line.start.index;
      if (starts_later || ended_before) continue;
      const int left =
          from <= line.start.index && from != 0 ? line.text_left : FindPlace(line, from).x;
      int right = to < line.end ? FindPlace(line, to).x : line.places.back().x;
      if (left == right && line.last && to >= line.end) right += kEmptyBlock;
      if (left < right) {
        areas.push_back(InWindow(page, {left, line.area_top(), right - left, line.height}));
      }
    }
  }
  return areas;
}

}  // namespace quorvex
