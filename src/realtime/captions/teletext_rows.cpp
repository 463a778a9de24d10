#include "realtime/captions/teletext_rows.h"

#include <algorithm>
#include <utility>

#include "realtime/captions/teletext.h"
#include "realtime/output_event.h"

namespace quorvex {
namespace {

/// So many rows are kept: more than anybody takes back.
constexpr std::size_t kKeptRows = 32;

bool HasText(const std::string& row) { return !std::ranges::all_of(row, IsTeletextCode); }

bool IsSeen(char c) { return c != ' ' && c != kTeletextIndent && !IsTeletextCode(c); }

/// The colour or flashing that is in force at the end of a row. Rows begin in white.
char LastCode(const std::string& row) {
  const auto last = std::find_if(row.rbegin(), row.rend(), IsTeletextCode);
  return last == row.rend() ? TeletextColor(kCaptionWhite) : *last;
}

}  // namespace

void TeletextRows::Clear() { rows_.assign(1, {}); }

void TeletextRows::Append(std::string_view text) {
  rows_.back().text += text;
  const auto is_too_long = [](const std::string& row) {
    return row.size() > kTeletextRoom &&
           std::any_of(row.begin() + kTeletextRoom, row.end(), IsSeen);
  };
  while (is_too_long(rows_.back().text)) Wrap();
}

void TeletextRows::AppendRow(const std::string& row) {
  const auto start = static_cast<std::size_t>(std::ranges::find_if(row, IsSeen) - row.begin());
  if (start == row.size()) return;
  std::string text;
  const std::string& above = rows_.back().text;
  if (HasText(above) && !above.ends_with(' ')) text = ' ';
  const char code = LastCode(row.substr(0, start));
  if (code != LastCode(above)) text += code;
  Append(text + row.substr(start));
}

void TeletextRows::Wrap() {
  std::string& full = rows_.back().text;
  const auto first_letter =
      static_cast<std::size_t>(std::ranges::find_if(full, IsSeen) - full.begin());
  const std::size_t blank = full.rfind(' ', kTeletextRoom);
  const bool at_blank = blank != full.npos && blank > first_letter;
  Row next{.text = full.substr(at_blank ? blank + 1 : kTeletextRoom),
           .start = at_blank ? Row::kAtBlank : Row::kInWord};
  full.resize(at_blank ? blank : kTeletextRoom);
  next.text.insert(0, 1, LastCode(full));
  BeginRow(std::move(next));
}

void TeletextRows::BeginRow(Row row) {
  rows_.push_back(std::move(row));
  if (rows_.size() > kKeptRows) rows_.pop_front();
  moved_ = moved_.value_or(0) + 1;
}

void TeletextRows::AppendCode(char code) {
  std::string& row = rows_.back().text;
  if (!row.empty() && IsTeletextCode(row.back()) && row.back() != kTeletextFlash) row.pop_back();
  row += code;
}

bool TeletextRows::HasCode(char code) const {
  const std::string& row = rows_.back().text;
  if (code == kTeletextFlash) return row.find(code) != row.npos;
  const auto is_color = [](char c) { return IsTeletextCode(c) && c != kTeletextFlash; };
  const auto last = std::find_if(row.rbegin(), row.rend(), is_color);
  return last != row.rend() && *last == code;
}

void TeletextRows::NewLine() {
  if (HasText(rows_.back().text)) return BeginRow({});
  ++rows_.back().empty_lines;
}

bool TeletextRows::TakeBackNewLine() {
  Row& row = rows_.back();
  if (HasText(row.text)) return false;
  if (row.empty_lines > 0) {
    --row.empty_lines;
  } else if (rows_.size() > 1 && row.start == Row::kAfterLineEnd) {
    rows_.pop_back();
    moved_ = moved_.value_or(0) - 1;
  } else {
    return false;
  }
  return true;
}

bool TeletextRows::Erase() {
  std::string& row = rows_.back().text;
  const auto last = std::find_if_not(row.rbegin(), row.rend(), IsTeletextCode);
  if (last == row.rend()) return false;
  row.erase(std::next(last).base());
  const Row::Start start = rows_.back().start;
  if (HasText(row) || start == Row::kAfterLineEnd || rows_.size() == 1) return true;
  rows_.pop_back();
  if (start == Row::kAtBlank) rows_.back().text += ' ';
  moved_ = moved_.value_or(0) - 1;
  return true;
}

void TeletextRows::HideWord(const RedactedWord& word) {
  std::vector<std::string*> rows;
  for (Row& row : rows_) rows.push_back(&row.text);
  quorvex::HideWord(rows, word);
}

void TeletextRows::PutOnTop(std::string_view name, int rows) {
  if (rows < 2) return;  // the one that is being written keeps its columns
  if (size() < rows) rows_.emplace_front();
  std::string& top = rows_[static_cast<std::size_t>(std::max(size() - rows, 0))].text;
  const auto start =
      static_cast<std::size_t>(std::ranges::find_if_not(top, IsTeletextCode) - top.begin());
  while (top.size() + name.size() > kTeletextRoom && start < top.size()) {
    top.erase(start, std::min(top.find(' ', start), top.size() - 1) + 1 - start);
  }
  top.insert(start, name);
}

std::string TeletextRows::GetLetters() const {
  std::string letters = rows_.back().text;
  std::erase_if(letters, IsTeletextCode);
  return letters;
}

std::vector<std::string> TeletextRows::GetWindow(int count) const {
  std::vector<std::string> window(static_cast<std::size_t>(count));
  auto row = rows_.rbegin();
  for (auto place = window.rbegin(); place != window.rend() && row != rows_.rend(); ++place) {
    *place = (row++)->text;
  }
  return window;
}

std::optional<int> TeletextRows::TakeMoved() { return std::exchange(moved_, std::nullopt); }

}  // namespace quorvex
