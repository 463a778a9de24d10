#pragma once

#include <QListWidget>

namespace quorvex {

/// A list of commands, each with its icon and short name. Command 0 is a separator.
class CIconListBox : public QListWidget {
 public:
  explicit CIconListBox(QWidget* parent = nullptr);

  /// Adds a command at `row`, or at the end for -1.
  void AddCommand(int command, bool is_grey = false, int row = -1);
  /// The command of a row; 0 if there is no such row.
  int GetCommand(int row) const;
};

}  // namespace quorvex
