#pragma once

#include <QIcon>
#include <QTableView>
#include <functional>
#include <optional>

#include "windows/kit/qt_text.h"

namespace quorvex {

/// Where a table gets its rows. It asks only for those in sight and keeps nothing, so 300,000 cost
/// no more than 30. All but the first two may be left out.
struct RowSource {
  std::function<int()> count;
  std::function<AnyText(int row, int column)> text;
  std::function<QIcon(int row, int column)> icon;
  std::function<QColor(int row, int column)> color;  ///< of the text; invalid: the usual one
  /// The box in front of a row; nothing for a row without one.
  std::function<std::optional<bool>(int row)> is_checked;
  std::function<void(int row, bool checked)> set_checked;
};

/// The `listing` of a template; it serves as a window's view too.
///
///   Control<RowTable>(kJobs).SetSource({
///       .count = [this] { return std::ssize(jobs_); },
///       .text = [this](int row, int column) -> AnyText { return jobs_[row].name; },
///   });
class RowTable : public QTableView {
 public:
  explicit RowTable(QWidget* parent = nullptr);

  /// Without headings there is one column.
  void SetColumns(const QStringList& headings);
  void SetSource(RowSource source);
  /// After the rows have changed. The same row numbers stay chosen, as far as they still exist.
  void Refresh();
  /// Widths that suit the headings and the rows around those in sight.
  void FitColumns();

 protected:
  void changeEvent(QEvent* event) override;

 private:
  class Model;

  void FitRows();

  Model* model_;
};

}  // namespace quorvex
