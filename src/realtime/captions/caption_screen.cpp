#include "realtime/captions/caption_screen.h"

#include <algorithm>
#include <utility>

namespace quorvex {

namespace {

CaptionScreen::Cell CellOf(char character) { return {.character = character}; }

bool LooksBlank(const CaptionScreen::Row& row) {
  return std::all_of(row.begin(), row.end(), [](const CaptionScreen::Cell& cell) {
    return !cell.is_mark && cell.character == ' ';
  });
}

}  // namespace

void CaptionScreen::Append(std::string_view text) {
  std::transform(text.begin(), text.end(), std::back_inserter(current()), CellOf);
  ++revision_;
}

void CaptionScreen::Mark(int attributes, int color) {
  current().push_back({.is_mark = true,
                       .attributes = static_cast<std::uint8_t>(attributes),
                       .color = static_cast<std::uint8_t>(color)});
  ++revision_;
}

void CaptionScreen::SetLine(std::string_view text) {
  indent_ = static_cast<int>(std::min(text.find_first_not_of(' '), text.size()));
  current().clear();
  Append(text);
}

bool CaptionScreen::Erase() {
  if (LooksBlank(current())) return false;
  current().pop_back();
  ++revision_;
  return true;
}

void CaptionScreen::HideWord(const RedactedWord& word) {
  std::array<std::string, kLastRow + 1> texts;
  std::vector<std::string*> rows;
  for (int number = 0; number <= kLastRow; ++number) {
    texts[number] = RowText(number);
    rows.push_back(&texts[number]);
  }
  quorvex::HideWord(rows, word);
  for (int number = 0; number <= kLastRow; ++number) {
    for (std::size_t i = 0; i < texts[number].size(); ++i) {
      rows_[number][i].character = texts[number][i];
    }
  }
  ++revision_;
}

void CaptionScreen::RollUp() {
  std::rotate(rows_.begin() + top_row_, rows_.begin() + top_row_ + 1, rows_.end());
  rows_.back().clear();
  ++revision_;
}

void CaptionScreen::Clear() {
  rows_ = {};
  Show();
}

void CaptionScreen::ClearSeen() {
  (kept_ ? *kept_ : rows_) = {};
  ++revision_;
}

void CaptionScreen::BeginUnseen() {
  kept_ = std::exchange(rows_, {});
  ++revision_;
}

void CaptionScreen::Show() {
  kept_.reset();
  ++revision_;
}

void CaptionScreen::BringBack(CaptionScreen earlier) {
  earlier.SetWindow(requested_top_row_, row_count_);
  style_ = earlier.style_;
  rows_ = std::move(earlier.rows_);
  kept_ = std::move(earlier.kept_);
  ++revision_;
}

void CaptionScreen::SetWindow(int top_row, int rows) {
  const std::vector<Row> text(rows_.begin() + top_row_, rows_.begin() + current_row() + 1);
  requested_top_row_ = top_row > 0 ? top_row : top_row_;
  row_count_ = std::min(rows > 0 ? rows : row_count_, maximum_row_);
  top_row_ = std::clamp(requested_top_row_, 1, maximum_row_ - row_count_ + 1);

  rows_ = {};
  ++revision_;
  const int count = static_cast<int>(text.size());
  if (style_ == kPopOn) {
    const int kept = std::min({kPopOnRows, count, kLastRow - top_row_ + 1});
    std::copy_n(text.begin(), kept, rows_.begin() + top_row_);
  } else {
    // Decoders keep the row that is being written, and what fits above it.
    const int kept = std::min(row_count_, count);
    std::copy(text.end() - kept, text.end(), rows_.begin() + current_row() + 1 - kept);
  }
}

void CaptionScreen::SetMaximumRow(int row) { maximum_row_ = std::clamp(row, 1, kLastRow); }

void CaptionScreen::SetMode(int mode) {
  if (mode == kPassMode || mode == kBlockMode) mode_ = static_cast<CaptionMode>(mode);
  if (mode == kRollUp || mode == kPopOn) style_ = static_cast<CaptionMode>(mode);
  ++revision_;
}

void CaptionScreen::SetResponding(bool responding) {
  responding_ = responding;
  ++revision_;
}

std::string CaptionScreen::RowText(int number) const {
  std::string text;
  for (const auto& cell : rows_[number]) text += cell.character;
  return text;
}

}  // namespace quorvex
