#include "realtime/cart_lines.h"

#include <algorithm>
#include <utility>

namespace quorvex {
namespace {

/// More than any screen has rows.
constexpr std::size_t kKeptLines = 500;

}  // namespace

void CartLines::EraseChar() {
  if (!lines_.back().empty()) return lines_.back().pop_back();
  if (lines_.size() == 1) return;
  lines_.pop_back();
  rows_below_ = std::min(rows_below_ + 1, visible_rows_ - 1);
}

bool CartLines::EndLine() {
  lines_.emplace_back();
  if (lines_.size() > kKeptLines) lines_.pop_front();
  if (rows_below_ == 0) return true;
  --rows_below_;
  return false;
}

void CartLines::Clear() {
  lines_.assign(1, {});
  rows_below_ = visible_rows_ - 1;
}

void CartLines::SetVisibleRows(int rows) {
  rows = std::max(rows, 1);
  if (std::exchange(visible_rows_, rows) != rows) rows_below_ = 0;
}

std::vector<std::string> CartLines::GetRows() const {
  std::vector<std::string> rows(static_cast<std::size_t>(visible_rows_) + 1);
  const auto count = std::min(lines_.size(), rows.size() - static_cast<std::size_t>(rows_below_));
  std::copy_n(lines_.rbegin(), count, rows.rbegin() + rows_below_);
  return rows;
}

}  // namespace quorvex
