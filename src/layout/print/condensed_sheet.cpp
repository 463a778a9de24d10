#include "layout/print/condensed_sheet.h"

#include <algorithm>

#include "layout/lines/narrow_lines.h"
#include "layout/print/multi_page_options.h"

namespace quorvex {
namespace {

// Everything is placed as on a sheet twice as wide and high as a page, which is then reduced.
constexpr double kAcross = 1.0 / 2;
constexpr double kDown = 10.0 / 21;
constexpr int kEdge = 2 * kPaperEdge;
constexpr int kColumnStep = 11520;  // four inches of the paper
constexpr int kBeforeLineNumbers = 288;
constexpr int kBesideText = 200;
constexpr int kBesideTime = 60;
constexpr int kHeadingGap = 100;
constexpr int kUprightRule = 10;
constexpr int kLevelRule = 20;

/// The offsets of rows and columns are dots of the paper; the presets are made for 600 an inch.
int FromDots(int dots, double scale) {
  constexpr double kTwipsPerDot = 1440.0 / 600;
  constexpr int kMost = 60000;
  return static_cast<int>(std::clamp(dots, -kMost, kMost) * kTwipsPerDot / scale);
}

/// Makes the box reach below the last line. The box that the options give is of one height, but a
/// header moves the lines down, and the box must not strike through the last of them.
void LengthenBox(Page& page) {
  constexpr int kBelowText = 40;
  int text_end = 0;
  for (const PageLine& line : page.lines) {
    if (line.kind == LineKind::kText || line.kind == LineKind::kEmpty) {
      text_end = std::max(text_end, line.area_bottom() + kBelowText);
    }
  }
  int box_end = 0;
  for (const PageRule& rule : page.rules) box_end = std::max(box_end, rule.area.bottom());
  const int more = std::max(text_end - box_end, 0);
  for (PageRule& rule : page.rules) {
    PageRect& area = rule.area;
    if (area.bottom() > box_end / 2) (area.height > area.width ? area.height : area.top) += more;
  }
}

class CondensedSheet {
 public:
  explicit CondensedSheet(const SheetStyle& style)
      : settings_(style.settings),
        layout_(style.layout),
        writer_(sheet_, style.measurer),
        header_(settings_.multi_hdr_ftr, u"H:", kSheetHeaderFont),
        footer_(settings_.multi_hdr_ftr, u"F:", kSheetFooterFont) {
    PlaceFrame(style.is_mirrored);
    Reduce();
  }

  Sheet Make(std::vector<Page> pages, const SheetFields& fields) {
    AddBorders();
    header_.Write(writer_, fields, frame_.left, frame_.right(), 0);
    footer_.Write(writer_, fields, frame_.left, frame_.right(), frame_.bottom() + kHeadingGap);
    for (Page& page : pages) AddPage(std::move(page));
    return std::move(sheet_);
  }

 private:
  bool HasOneRow() const { return settings_.multi_ord == kTwoPages; }

  void PlaceFrame(bool mirrored) {
    const bool compressed = settings_.multi_marg == kCompressedMargin;
    const int width = 2 * layout_.page_width;
    const int height = 2 * layout_.page_length;
    frame_.left =
        compressed ? kEdge : std::max(2 * layout_.left_offset - kBeforeLineNumbers, kEdge);
    frame_.width = width - std::clamp(settings_.mp_right_margin, 0, width / 2) - frame_.left;
    // A border must not cut through the longest lines.
    const int text_right = kColumnStep + FromDots(settings_.mp_col2_offset, kAcross) +
                           std::min(settings_.mp_width_limit, layout_.page_width) + kBesideText;
    frame_.width = std::max(frame_.width, std::min(text_right, width - kEdge) - frame_.left);
    frame_.top = std::max(header_.Height(writer_) + kHeadingGap, kEdge);
    // However far the footer is moved, it stays on the paper.
    const int lowest = static_cast<int>((layout_.page_length - kPaperEdge) / kDown);
    const int end = height + std::clamp(settings_.mp_footer_offset, -height, lowest - height);
    frame_.height = std::max(end - footer_.Height(writer_) - kHeadingGap - frame_.top, 0);
    if (HasOneRow()) frame_.height /= 2;

    column_lefts_[0] = compressed ? 0 : layout_.left_offset;
    column_lefts_[1] = kColumnStep;
    if (mirrored) {
      for (int& left : column_lefts_) left -= frame_.left - kEdge;
      frame_.left = kEdge;
    }
    column_lefts_[0] += FromDots(settings_.mp_col1_offset, kAcross);
    column_lefts_[1] += FromDots(settings_.mp_col2_offset, kAcross);
  }

  /// Reduces the sheet to its paper. Two pages are the upper row of four, on paper that lies on its
  /// side, so every offset and preset serves for both.
  void Reduce() {
    SheetPlace& place = sheet_.own.place;
    sheet_.width = HasOneRow() ? layout_.page_length : layout_.page_width;
    sheet_.height = HasOneRow() ? layout_.page_width : layout_.page_length;
    place.sheet_height = sheet_.height;
    place.scale_x = kAcross * sheet_.width / layout_.page_width;
    place.scale_y = kDown;
    if (HasOneRow()) {
      constexpr double kMostDown = 85.0 / 110;
      const double used = frame_.bottom() + kHeadingGap + footer_.Height(writer_) + kEdge;
      place.scale_y = std::min(kMostDown, sheet_.height / used);
    }
  }

  void AddBorders() {
    if (settings_.multi_border == kBoxedBorders) {
      writer_.AddRule({frame_.left, frame_.top, frame_.width, kLevelRule});
      writer_.AddRule({frame_.left, frame_.bottom(), frame_.width + kUprightRule, kLevelRule});
      writer_.AddRule({frame_.left, frame_.top, kUprightRule, frame_.height});
      writer_.AddRule({frame_.right(), frame_.top, kUprightRule, frame_.height});
    } else if (settings_.multi_border != kCrossBorders) {
      return;
    }
    writer_.AddRule({frame_.left + frame_.width / 2, frame_.top, kUprightRule, frame_.height});
    if (HasOneRow()) return;
    writer_.AddRule({frame_.left, frame_.top + frame_.height / 2, frame_.width, kLevelRule});
  }

  /// Narrows times that would run into the text or the next page. Those with frames are longer than
  /// the room that the presets leave.
  void NarrowTimes(Page& page, int border) const {
    constexpr int kNarrowest = 50;
    for (PageLine& line : page.lines) {
      for (CTextUnit& unit : line.units) {
        if (unit.kind != kTimeUnit || unit.width <= 0) continue;
        const int end = (unit.x < layout_.left_offset ? layout_.left_offset : border) - kBesideTime;
        Narrow(unit, std::clamp(100 * (end - unit.x) / unit.width, kNarrowest, 100));
      }
    }
  }

  void AddPage(Page page) {
    const std::size_t slot = sheet_.pages.size();
    const bool downward = settings_.multi_ord == kTopToBottom;
    const std::size_t column = downward ? slot / 2 : slot % 2;
    const bool is_lower = (downward ? slot % 2 : slot / 2) != 0;
    const int top = is_lower ? layout_.page_length + FromDots(settings_.mp_row2_offset, kDown)
                             : FromDots(settings_.mp_row1_offset, kDown);
    const int border = column == 0 ? frame_.left + frame_.width / 2 : frame_.right();
    NarrowTimes(page, border - column_lefts_[column]);
    if (settings_.mp_box_height != kAsTranscript) LengthenBox(page);
    SheetPlace place = sheet_.own.place;
    place.left = static_cast<int>(column_lefts_[column] * place.scale_x);
    place.top = static_cast<int>(top * place.scale_y);
    // A page with more lines than it has room for must not run into the one below.
    place.scale_y *= static_cast<double>(layout_.page_length) / page.height;
    sheet_.pages.push_back({std::move(page), place});
  }

  const PrintSettings& settings_;
  const PageLayout& layout_;
  Sheet sheet_;
  SheetWriter writer_;
  SheetHeading header_;
  SheetHeading footer_;
  PageRect frame_;
  std::array<int, 2> column_lefts_{};
};

}  // namespace

std::size_t CountPagesOnSheet(const PrintSettings& settings) {
  if (!IsMultiPage(settings)) return 1;
  return settings.multi_ord == kTwoPages ? 2 : 4;
}

Sheet MakeCondensedSheet(std::vector<Page> pages, const SheetFields& fields,
                         const SheetStyle& style) {
  return CondensedSheet(style).Make(std::move(pages), fields);
}

}  // namespace quorvex
