#include "windows/kit/row_table.h"

#include <QEvent>
#include <QHeaderView>
#include <algorithm>

#include "windows/kit/style.h"

namespace quorvex {

class RowTable::Model : public QAbstractTableModel {
 public:
  using QAbstractTableModel::QAbstractTableModel;

  void SetHeadings(const QStringList& headings) {
    if (!headings.isEmpty() && headings.size() == headings_.size()) {
      headings_ = headings;  // the columns themselves, with their widths and order, stay
      emit headerDataChanged(Qt::Horizontal, 0, static_cast<int>(headings.size()) - 1);
      return;
    }
    beginResetModel();
    headings_ = headings;
    endResetModel();
  }

  /// Adds or removes rows at the end. A reset of the model would lose the selection and the widths
  /// of the columns.
  void FollowCount() {
    const int rows = source.count ? source.count() : 0;
    if (rows > rows_) {
      beginInsertRows({}, rows_, rows - 1);
      rows_ = rows;
      endInsertRows();
    } else if (rows < rows_) {
      beginRemoveRows({}, rows, rows_ - 1);
      rows_ = rows;
      endRemoveRows();
    }
  }

  int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : rows_; }
  int columnCount(const QModelIndex&) const override {
    return std::max(1, static_cast<int>(headings_.size()));
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole) return {};
    return headings_.value(section);
  }

  QVariant data(const QModelIndex& cell, int role) const override {
    if (!Exists(cell)) return {};
    if (role == Qt::DisplayRole) return source.text(cell.row(), cell.column()).Shown();
    if (role == Qt::DecorationRole && source.icon) {
      if (const QIcon icon = source.icon(cell.row(), cell.column()); !icon.isNull()) return icon;
    }
    if (role == Qt::ForegroundRole && source.color) {
      if (const QColor color = source.color(cell.row(), cell.column()); color.isValid())
        return color;
    }
    if (role == Qt::CheckStateRole && cell.column() == 0 && source.is_checked) {
      if (const auto is_on = source.is_checked(cell.row()))
        return *is_on ? Qt::Checked : Qt::Unchecked;
    }
    return {};
  }

  Qt::ItemFlags flags(const QModelIndex& cell) const override {
    Qt::ItemFlags flags = QAbstractTableModel::flags(cell);
    return flags.setFlag(Qt::ItemIsUserCheckable, cell.column() == 0 && source.set_checked);
  }

  bool setData(const QModelIndex& cell, const QVariant& value, int role) override {
    if (role != Qt::CheckStateRole || !source.set_checked || !Exists(cell)) return false;
    source.set_checked(cell.row(), value.toInt() == Qt::Checked);
    emit dataChanged(cell, cell);
    return true;
  }

  RowSource source;

 private:
  /// The table may be painted after the rows have changed and before Refresh is called, so a cell
  /// may no longer exist.
  bool Exists(const QModelIndex& cell) const {
    return cell.isValid() && source.count && cell.row() < source.count();
  }

  QStringList headings_;
  int rows_ = 0;
};

RowTable::RowTable(QWidget* parent) : QTableView(parent), model_(new Model(this)) {
  constexpr int kRowsMeasured = 100;
  setModel(model_);
  setSelectionBehavior(SelectRows);
  setSelectionMode(SingleSelection);
  setEditTriggers(NoEditTriggers);
  setTabKeyNavigation(false);
  setShowGrid(false);
  setWordWrap(false);
  verticalHeader()->hide();
  verticalHeader()->setMinimumSectionSize(1);
  horizontalHeader()->hide();
  horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  horizontalHeader()->setHighlightSections(false);
  horizontalHeader()->setStretchLastSection(true);
  horizontalHeader()->setResizeContentsPrecision(kRowsMeasured);
  // These connections would select all rows when a heading is clicked.
  disconnect(horizontalHeader(), SIGNAL(sectionPressed(int)), this, nullptr);
  disconnect(horizontalHeader(), SIGNAL(sectionEntered(int)), this, nullptr);
  FitRows();
}

void RowTable::SetColumns(const QStringList& headings) {
  model_->SetHeadings(headings);
  horizontalHeader()->setVisible(!headings.isEmpty());
}

void RowTable::SetSource(RowSource source) {
  model_->source = std::move(source);
  Refresh();
  FitColumns();
}

void RowTable::Refresh() {
  model_->FollowCount();
  viewport()->update();
}

void RowTable::FitColumns() {
  for (int column = 0; column + 1 < horizontalHeader()->count(); ++column) {
    resizeColumnToContents(column);
    setColumnWidth(column, columnWidth(column) + 2 * Gap(*this));
  }
}

void RowTable::changeEvent(QEvent* event) {
  QTableView::changeEvent(event);
  if (event->type() == QEvent::FontChange) FitRows();
}

QModelIndex RowTable::moveCursor(CursorAction action, Qt::KeyboardModifiers modifiers) {
  const bool is_end = action == MoveHome || action == MoveEnd;
  if (!is_end) return QTableView::moveCursor(action, modifiers);
  return model_->index(action == MoveHome ? 0 : model_->rowCount({}) - 1, 0);
}

void RowTable::FitRows() {
  verticalHeader()->setDefaultSectionSize(fontMetrics().height() + Gap(*this) / 2);
}

}  // namespace quorvex
