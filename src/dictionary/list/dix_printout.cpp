#include "dictionary/list/dix_printout.h"

#include <algorithm>
#include <cstdlib>

#include "dictionary/list/dix_list.h"

namespace quorvex {
namespace {

// Measures of the printout in twips.
constexpr int kRightMargin = 720;
constexpr int kBottomMargin = 1440;
constexpr int kGap = 150;  // between columns, and free space in a cell
constexpr int kLeading = 30;
constexpr int kRule = 3;
constexpr int kLeastSharedWidth = 500;

constexpr int kMostColumns = 5;
/// The width in pixels that stands for a column which the window hides, when widths are shared out.
constexpr int kShareOfHidden = 150;

int CountColumns(const DisplaySettings& display) {
  return std::clamp(display.dix_print_columns, 1, kMostColumns);
}

std::string WidestStroke(LayoutId layout) {
  constexpr int kFirstKey = 2;
  StenoStroke stroke{.layout = layout};
  for (int key = 0; key < GetLayoutInfo(layout).key_count; ++key) stroke.keys.Set(kFirstKey + key);
  return StrokeToStenoText(stroke, StenoForm::kTape);
}

}  // namespace

int DixPrintFontTwips(const DisplaySettings& display) {
  constexpr int kTwipsATenthOfAPoint = 2;
  const int tenths = 4 * std::max(1, std::abs(display.dix_font.height));
  return kTwipsATenthOfAPoint * (tenths + tenths / CountColumns(display));
}

std::vector<NumberedEntry> EntriesToPrint(const DixList& list) {
  std::vector<NumberedEntry> entries;
  const bool only_marked = list.CountMarked() > 1;
  for (int row = 0, count = list.GetRowCount(); row < count; ++row) {
    if (!only_marked || list.IsMarked(row)) entries.push_back({row + 1, list.EntryAt(row)});
  }
  return entries;
}

DixPrintout::DixPrintout(const UserSettings& settings, DixPrintFonts fonts)
    : fonts_(std::move(fonts)),
      paper_(settings.document.page_layout),
      date_format_(settings.display.dix_date),
      steno_style_(static_cast<StenoStyle>(settings.display.dix_print_steno)),
      columns_(CountColumns(settings.display)),
      column_width_((paper_.page_width - paper_.left_offset - kRightMargin) / columns_ - kGap),
      line_height_(fonts_.height + kLeading) {
  ChooseCells(settings);
  ShareWidth();
}

void DixPrintout::ChooseCells(const UserSettings& settings) {
  const DisplaySettings& display = settings.display;
  if (display.dix_print_numbers)
    cells_.push_back({Content::kNumber, fonts_.text_width("000000") + kGap});
  for (const int column : SoundColumnOrder(display.dix_column_order)) {
    const int pixels = display.dix_column_widths[static_cast<std::size_t>(column)];
    const int share = pixels > 0 ? pixels : kShareOfHidden;
    const DixSortKind kind = KindOfColumn(column);
    if (kind == DixSortKind::kSteno && steno_style_ == StenoStyle::kPaper) {
      const std::string widest = WidestStroke(settings.translation.writer_language);
      cells_.push_back({Content::kSteno, fonts_.steno_width(widest) + kGap});
    } else if (kind == DixSortKind::kSteno && steno_style_ == StenoStyle::kCompressed) {
      cells_.push_back({Content::kSteno, 0, share});
    } else if (kind == DixSortKind::kText) {
      cells_.push_back({Content::kText, 0, share});
    } else if (kind == DixSortKind::kUsed && display.dix_print_dates) {
      const std::string sample = "M:" + FormatDateCell(1, date_format_);
      cells_.push_back({Content::kDates, fonts_.text_width(sample) + kGap});
    } else if (kind == DixSortKind::kComment && display.dix_print_comments) {
      cells_.push_back({Content::kComment, 0, share});
    }
  }
}

void DixPrintout::ShareWidth() {
  std::int64_t shares = 0;
  shared_width_ = column_width_;
  for (const Cell& cell : cells_) {
    shared_width_ -= cell.width;
    shares += cell.share;
  }
  for (Cell& cell : cells_) {
    cell.width += static_cast<int>(std::int64_t{shared_width_} * cell.share / shares);
  }
}

bool DixPrintout::HasRoom() const { return shared_width_ >= kLeastSharedWidth; }

DixPrintout::Lines DixPrintout::LinesOf(const Cell& cell, const NumberedEntry& row) const {
  const DixEntry& entry = row.entry;
  const auto wrapped = [&](std::string_view text, const TextWidth& measure) {
    return WrapCellText(text, cell.width - kGap, measure);
  };
  switch (cell.content) {
    case Content::kNumber:
      return {std::to_string(row.number)};
    case Content::kSteno:
      if (steno_style_ != StenoStyle::kPaper) {
        return wrapped(DixEntryStenoText(entry), fonts_.text_width);
      }
      return entry.IsTextKey() ? wrapped(DixEntryStenoText(entry), fonts_.steno_width)
                               : StenoLines(entry, StenoForm::kTape);
    case Content::kText:
      return wrapped(entry.text, fonts_.text_width);
    case Content::kComment:
      return wrapped(entry.Comment(), fonts_.text_width);
    case Content::kDates:
      break;
  }
  Lines dates;
  for (const auto& [letter, time] :
       {std::pair("C:", entry.created), {"M:", entry.modified}, {"U:", entry.used}}) {
    if (time != 0) dates.push_back(letter + FormatDateCell(time, date_format_));
  }
  return dates;
}

void DixPrintout::DrawRow(const std::vector<Lines>& lines, std::size_t first, std::size_t count,
                          int x, int y, DixPage& page) const {
  page.bars.push_back({x, y, column_width_, kRule});
  const int height = static_cast<int>(count) * line_height_;
  page.bars.push_back({x + column_width_, y, kRule, height});
  for (std::size_t i = 0; i < cells_.size(); x += cells_[i++].width) {
    page.bars.push_back({x, y, kRule, height});
    const bool is_paper =
        cells_[i].content == Content::kSteno && steno_style_ == StenoStyle::kPaper;
    int top = y + kLeading / 2;
    for (std::size_t line = first; line < std::min(first + count, lines[i].size()); ++line) {
      if (!lines[i][line].empty())
        page.texts.push_back({x + kGap / 2, top, lines[i][line], is_paper});
      top += line_height_;
    }
  }
}

bool DixPrintout::Print(const std::string& heading, const std::vector<NumberedEntry>& entries,
                        const PageSink& sink) const {
  DixPage page;
  page.texts.push_back({paper_.left_offset, paper_.top_margin, heading});
  int column = 0;
  int y = paper_.top_margin + 2 * line_height_;
  const auto left = [&] { return paper_.left_offset + column * (column_width_ + kGap); };
  const auto room_below = [&](int top) {
    return static_cast<std::size_t>(
        std::max(0, (paper_.page_length - kBottomMargin - top) / line_height_));
  };
  const auto close_column = [&] { page.bars.push_back({left(), y, column_width_, kRule}); };
  const std::size_t whole_column = std::max<std::size_t>(1, room_below(paper_.top_margin));

  std::vector<Lines> lines(cells_.size());
  for (std::size_t done = 0; done < entries.size(); ++done) {
    std::size_t total = 1;
    for (std::size_t i = 0; i < cells_.size(); ++i) {
      lines[i] = LinesOf(cells_[i], entries[done]);
      total = std::max(total, lines[i].size());
    }
    // An entry is only split when it is longer than a whole column.
    for (std::size_t first = 0; first < total; first += whole_column) {
      const std::size_t count = std::min(total - first, whole_column);
      if (count > room_below(y)) {
        close_column();
        y = paper_.top_margin;
        column = (column + 1) % columns_;
        if (column == 0 && !sink(std::exchange(page, {}), done)) return false;
      }
      DrawRow(lines, first, count, left(), y, page);
      y += static_cast<int>(count) * line_height_;
    }
  }
  close_column();
  return sink(page, entries.size());
}

}  // namespace quorvex
