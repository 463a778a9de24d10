#pragma once

#include <functional>
#include <string>
#include <vector>

#include "windows/kit/form_controls.h"

namespace quorvex {

/// The rows of one rule in a list with its four buttons. There is always a current row, whose parts
/// the dialog shows in its other controls.
class RuleRows {
 public:
  struct Controls {
    int list, move_up, move_down, add, remove;
  };

  /// `show_row` is called whenever another row has become the current one, first from here.
  RuleRows(FormControls& form, const Controls& controls, std::vector<std::string>& rows,
           std::function<void(const std::string&)> show_row);
  RuleRows(const RuleRows&) = delete;
  RuleRows& operator=(const RuleRows&) = delete;

  void SetCurrentText(std::string text);

 private:
  void Add();
  void Remove();
  void Move(int by);
  void MakeCurrent(int row);
  void ShowList();
  int last() const { return static_cast<int>(rows_.size()) - 1; }

  FormControls& form_;
  const int list_;
  std::vector<std::string>& rows_;
  std::function<void(const std::string&)> show_row_;
  int current_ = 0;
};

}  // namespace quorvex
