#pragma once

#include <functional>
#include <string>
#include <vector>

#include "windows/kit/form_controls.h"

namespace quorvex {

/// Shows the rows of a rule in a list with four buttons to edit them. One row is always the current
/// one, and the dialog shows its parts in other controls.
class RuleRows {
 public:
  struct Controls {
    int list, move_up, move_down, add, remove;
  };

  /// `show_row` is called each time another row becomes the current one, and first by this
  /// constructor.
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
