#include "windows/rules/rule_rows.h"

#include <algorithm>
#include <utility>

namespace quorvex {

RuleRows::RuleRows(FormControls& form, const Controls& controls, std::vector<std::string>& rows,
                   std::function<void(const std::string&)> show_row)
    : form_(form), list_(controls.list), rows_(rows), show_row_(std::move(show_row)) {
  form_.OnClick(controls.add, [this] { Add(); });
  form_.OnClick(controls.remove, [this] { Remove(); });
  form_.OnClick(controls.move_up, [this] { Move(-1); });
  form_.OnClick(controls.move_down, [this] { Move(1); });
  form_.OnUserChange(list_, [this] {
    const int row = form_.GetNumber(list_);
    if (row < 0) return;
    current_ = row;
    show_row_(rows_[current_]);
  });
  MakeCurrent(0);
}

void RuleRows::SetCurrentText(std::string text) {
  rows_[current_] = std::move(text);
  ShowList();
}

void RuleRows::Add() {
  if (!rows_.back().empty()) rows_.emplace_back();
  MakeCurrent(last());
}

void RuleRows::Remove() {
  rows_.erase(rows_.begin() + current_);
  MakeCurrent(current_);
}

void RuleRows::Move(int by) {
  const int other = current_ + by;
  if (other < 0 || other > last()) return;
  std::swap(rows_[current_], rows_[other]);
  MakeCurrent(other);
}

void RuleRows::MakeCurrent(int row) {
  if (rows_.empty()) rows_.emplace_back();
  current_ = std::min(row, last());
  ShowList();
  show_row_(rows_[current_]);
}

void RuleRows::ShowList() {
  form_.SetItems(list_, rows_);
  form_.SetNumber(list_, current_);
}

}  // namespace quorvex
