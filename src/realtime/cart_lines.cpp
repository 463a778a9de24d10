#include "realtime/cart_lines.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

#include "core/text/surrogates.h"

namespace quorvex {
namespace {

/// More than any screen has rows.
constexpr std::size_t kKeptLines = 500;

/// Breaks a line into rows: between words, and inside of a word that is longer than a row.
std::vector<std::u16string> Wrap(const std::u16string& line, const CartLines::Fits& fits) {
  std::vector<std::u16string> rows{u""};
  for (std::size_t from = 0; from < line.size();) {
    const std::size_t word = std::min(line.find_first_not_of(u' ', from), line.size());
    if (word == line.size()) break;
    std::size_t end = std::min(line.find(u' ', word), line.size());
    const bool is_begun = rows.back().find_first_not_of(u' ') != std::u16string::npos;
    if (fits(rows.back() + line.substr(from, end - from))) {
      rows.back() += line.substr(from, end - from);
    } else if (is_begun) {
      rows.emplace_back();
      end = word;
    } else {
      for (end = word + 1; end < line.size() && fits(line.substr(word, end + 1 - word));) ++end;
      rows.back() = line.substr(word, end - word);
    }
    from = end;
  }
  return rows;
}

}  // namespace

void CartLines::EraseChar() {
  std::u16string& line = lines_.back();
  if (!line.empty()) {
    const bool has_two_halves = IsSecondHalf(line, line.size() - 1);
    return line.resize(line.size() - (has_two_halves ? 2 : 1));
  }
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

void CartLines::HideWord(const RedactedWord& word) {
  std::vector<std::u16string*> rows;
  for (std::u16string& line : lines_) rows.push_back(&line);
  quorvex::HideWord(rows, word);
}

void CartLines::Clear() {
  lines_.assign(1, {});
  rows_below_ = visible_rows_ - 1;
}

void CartLines::SetVisibleRows(int rows) {
  rows = std::max(rows, 1);
  if (std::exchange(visible_rows_, rows) != rows) rows_below_ = 0;
}

std::vector<std::u16string> CartLines::GetRows(const Fits& fits) const {
  std::vector<std::u16string> rows(static_cast<std::size_t>(visible_rows_) + 1);
  std::vector<std::u16string> text;  // from the last row up
  int wrapped = 0;
  for (auto line = lines_.rbegin(); line != lines_.rend() && text.size() < rows.size(); ++line) {
    const std::vector<std::u16string> parts = Wrap(*line, fits);
    wrapped += static_cast<int>(parts.size()) - 1;
    std::ranges::copy(std::views::reverse(parts), std::back_inserter(text));
  }
  const int below = std::max(rows_below_ - wrapped, 0);
  const auto count = std::min(text.size(), rows.size() - static_cast<std::size_t>(below));
  std::copy_n(text.begin(), count, rows.rbegin() + below);
  return rows;
}

}  // namespace quorvex
