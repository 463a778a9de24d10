#pragma once

#include <QListWidget>

namespace quorvex {

/// A list of commands, each with its picture and its short name. Command 0 is a separator.
class CIconListBox : public QListWidget {
 public:
  explicit CIconListBox(QWidget* parent = nullptr);

  /// At the end, unless a row is given.
  void AddCommand(int command, bool is_grey = false, int row = -1);
  /// 0 for a row that there isn't.
  int GetCommand(int row) const;
};

}  // namespace quorvex
