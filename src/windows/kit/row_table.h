#pragma once

#include <QIcon>
#include <QTableView>
#include <functional>
#include <optional>

#include "windows/kit/qt_text.h"

namespace quorvex {

/// The functions from which a table gets its rows. The table only asks for the rows that can be
/// seen and stores none, so 300,000 rows are as fast as 30. Only `count` and `text` are needed.
struct RowSource {
  std::function<int()> count;
  std::function<AnyText(int row, int column)> text;
  std::function<QIcon(int row, int column)> icon;
  /// Colour of the text; an invalid one means the usual colour.
  std::function<QColor(int row, int column)> color;
  /// Whether the check box in front of a row is on; nothing for a row without one.
  std::function<std::optional<bool>(int row)> is_checked;
  std::function<void(int row, bool checked)> set_checked;
};

/// A table that stores no rows itself: the `listing` of a dialog template, also used as the view of
/// a window.
///
///   Control<RowTable>(kJobs).SetSource({
///       .count = [this] { return std::ssize(jobs_); },
///       .text = [this](int row, int column) -> AnyText { return jobs_[row].name; },
///   });
class RowTable : public QTableView {
 public:
  explicit RowTable(QWidget* parent = nullptr);

  /// Sets the columns. Without headings, the table has a single column.
  void SetColumns(const QStringList& headings);
  void SetSource(RowSource source);
  /// Call it after the rows have changed. The same row numbers stay selected, if they still exist.
  void Refresh();
  /// Fits the widths of the columns to the headings and to the rows near those that can be seen.
  void FitColumns();

 protected:
  void changeEvent(QEvent* event) override;
  /// Home and End go to the first and last row, as in lists without columns.
  QModelIndex moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) override;

 private:
  class Model;

  void FitRows();

  Model* model_;
};

}  // namespace quorvex
