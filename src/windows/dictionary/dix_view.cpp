#include "windows/dictionary/dix_view.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTimer>
#include <unordered_map>

#include "core/text/chars.h"
#include "dictionary/search/dix_search.h"
#include "settings/user_set.h"
#include "string_ids/dictionary.h"
#include "string_ids/suggest.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/qt_color.h"
#include "windows/kit/style.h"
#include "windows/kit/wait_cursor.h"
#include "windows/layout/page_colors.h"

namespace quorvex {
namespace {

constexpr std::chrono::milliseconds kLookForUse{500};
constexpr int kRowsAboveJump = 2;

/// Paints marked rows, and a frame around the current row when it isn't the marked one.
class MarkPainter : public QStyledItemDelegate {
 public:
  MarkPainter(const DixList& list, QObject* parent) : QStyledItemDelegate(parent), list_(list) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& cell) const override {
    QStyleOptionViewItem shown = option;
    seen_[cell.row()] = list_.index().GetIdAt(cell.row());
    const bool is_marked = list_.IsMarked(cell.row());
    shown.state &= ~(QStyle::State_HasFocus | QStyle::State_MouseOver);
    shown.state.setFlag(QStyle::State_Selected, is_marked);
    QStyledItemDelegate::paint(painter, shown, cell);
    if ((is_marked && list_.CountMarked() == 1) || cell.row() != list_.CurrentRow()) return;
    const QColor line = option.palette.color(QPalette::Text);
    painter->fillRect(QRect(option.rect.topLeft(), option.rect.topRight()), line);
    painter->fillRect(QRect(option.rect.bottomLeft(), option.rect.bottomRight()), line);
  }

  /// The present row of the entry that was last painted in `row`. While the list is sorted by use,
  /// each stroke of a translation moves entries, and a click must hit the one that the user sees.
  int PresentRow(int row) const {
    const auto seen = seen_.find(row);
    if (seen == seen_.end()) return row;
    const int present = list_.index().PositionOfId(seen->second);
    return list_.index().GetIdAt(present) == seen->second ? present : row;
  }

 private:
  const DixList& list_;
  mutable std::unordered_map<int, std::uint32_t> seen_;
};

DisplaySettings& Display() { return GetUserSet().settings.display; }

QString WidthSample(DixSortKind column) {
  switch (column) {
    case DixSortKind::kSteno:
      return " TPHREUBGS TKPWROPL  ";
    case DixSortKind::kComment:
      return " a comment  ";
    case DixSortKind::kText:
      return " antidisestablishment  ";
    case DixSortKind::kCreated:
    case DixSortKind::kModified:
    case DixSortKind::kUsed: {
      constexpr std::int64_t kWideDate = 1'729'947'288;  // with two digits everywhere: the widest
      return ' ' + ToQt(FormatDateCell(kWideDate, Display().dix_date)) + "  ";
    }
    default:
      return " 000 ";
  }
}

}  // namespace

CDixView::CDixView(CDixDoc& dictionary) : list_(dictionary) {
  setSelectionMode(NoSelection);
  setShowGrid(true);
  setAutoScroll(false);
  setVerticalScrollMode(ScrollPerItem);
  setHorizontalScrollMode(ScrollPerPixel);
  setItemDelegate(new MarkPainter(list_, this));
  QHeaderView* header = horizontalHeader();
  header->setStretchLastSection(false);
  header->setMinimumSectionSize(0);
  header->setSectionsMovable(true);
  header->setSortIndicatorShown(true);
  ApplySettings();
  UpdateColumnHeaders();
  SetSource({.count = [this] { return list_.GetRowCount(); },
             .text = [this](int row, int column) { return OnGetDispInfo(row, column); }});
  RestoreColumns();
  connect(header, &QHeaderView::sectionClicked, this, &CDixView::OnColumnClick);
  connect(header, &QHeaderView::sectionResized, this, [this] {
    fits_columns_ = false;
    SaveColumnWidths();
  });
  connect(header, &QHeaderView::sectionMoved, this, &CDixView::SaveColumnWidths);
  dictionary.AddObserver(*this);

  // A translation counts the use of entries without telling the views, so they look at times
  // whether something has changed.
  auto* timer = new QTimer(this);
  connect(timer, &QTimer::timeout, this, [this] {
    const std::uint64_t revision = this->dictionary().store().revision();
    if (std::exchange(shown_revision_, revision) != revision) viewport()->update();
  });
  timer->start(kLookForUse);
}

CDixView::~CDixView() { dictionary().RemoveObserver(*this); }

// What is shown -----------------------------------------------------------------------------------

QString CDixView::OnGetDispInfo(int row, int column) const {
  const DixSortKind kind = KindOfColumn(column);
  const QString text = ToQt(CellText(list_.EntryAt(row), kind, Display().dix_date));
  if (kind != DixSortKind::kSteno || !Display().dix_numbers) return text;
  return QString::number(row + 1) + ": " + text;
}

void CDixView::ApplySettings() {
  setFont(WindowFont(Display().dix_font, DisplaySettings().dix_font));
  QPalette colors = palette();
  const ColorScheme scheme = GetPageColors(Display().scheme, QApplication::palette());
  colors.setColor(QPalette::Text, ToQColor(scheme.color[kColorDictionary]));
  colors.setColor(QPalette::Base, ToQColor(scheme.back_color[kColorDictionary]));
  setPalette(colors);
  viewport()->update();
}

void CDixView::RestoreColumns() {
  const ColumnNumbers widths = Display().dix_column_widths;
  const ColumnNumbers order = SoundColumnOrder(Display().dix_column_order);
  const bool are_saved = widths != ColumnNumbers{};
  QHeaderView* header = horizontalHeader();
  for (int column = 0; column < kDixColumns; ++column) {
    const auto i = static_cast<std::size_t>(column);
    const int measured =
        std::max(fontMetrics().horizontalAdvance(WidthSample(KindOfColumn(column))) + Gap(*this),
                 header->sectionSizeHint(column));
    setColumnWidth(column, are_saved ? static_cast<std::uint16_t>(widths[i]) : measured);
    header->moveSection(header->visualIndex(order[i]), column);
  }
  fits_columns_ = !are_saved;
}

/// Gives the text column the width that the other columns leave, until the user chooses a width.
void CDixView::FitTextColumn() {
  const int text = ColumnOf(DixSortKind::kText);
  const int others = horizontalHeader()->length() - columnWidth(text);
  const int least = fontMetrics().horizontalAdvance(WidthSample(DixSortKind::kText));
  const QScopedValueRollback nobody_chooses(fits_columns_, false);
  setColumnWidth(text, std::max(viewport()->width() - others, least));
}

void CDixView::resizeEvent(QResizeEvent* event) {
  if (fits_columns_) FitTextColumn();
  RowTable::resizeEvent(event);
}

void CDixView::KeepColumns() {
  SaveColumnWidths();
  if (fits_columns_) Display().dix_column_widths = {};
}

ColumnNumbers CDixView::GetColumnOrder() const {
  ColumnNumbers order;
  for (int place = 0; int& column : order) column = horizontalHeader()->logicalIndex(place++);
  return order;
}

void CDixView::SaveColumnWidths() const {
  Display().dix_column_order = GetColumnOrder();
  for (int column = 0; int& width : Display().dix_column_widths) width = columnWidth(column++);
}

void CDixView::UpdateColumnHeaders() {
  const DixSort sort = list_.index().GetSort();
  QStringList headings;
  for (int i = 0; i < kDixColumns; ++i) headings.append(ResourceText(str::kColumnSteno + i));
  const QString filtered = ResourceText(str::kFilteredSuffix);
  if (!sort.steno_filter.empty()) headings[ColumnOf(DixSortKind::kSteno)] += filtered;
  if (!sort.text_filter.empty()) headings[ColumnOf(DixSortKind::kText)] += filtered;
  SetColumns(headings);
  horizontalHeader()->setSortIndicator(ColumnOf(sort.kind),
                                       sort.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}

void CDixView::UpdateSelectionInfo() {
  Refresh();
  UpdateColumnHeaders();
  emit SelectionChanged();
}

/// The rows don't scroll, since the change may come from a translation while the user is reading.
void CDixView::OnDictionaryChanged() {
  list_.FollowChanges();
  UpdateSelectionInfo();
}

// Moving ------------------------------------------------------------------------------------------

DixList::Screen CDixView::GetScreen() const {
  return {verticalScrollBar()->value(),
          std::max(1, viewport()->height() / verticalHeader()->defaultSectionSize())};
}

void CDixView::ShowCurrentRow() {
  UpdateSelectionInfo();
  updateGeometries();
  const auto [top, rows] = GetScreen();
  const int row = list_.CurrentRow();
  verticalScrollBar()->setValue(std::clamp(top, row - rows + 1, row));
}

void CDixView::ShowCurrentNearTop() {
  verticalScrollBar()->setValue(list_.CurrentRow() - kRowsAboveJump);
  ShowCurrentRow();
}

void CDixView::MoveCursor(DixList::Move move, bool extend) {
  list_.MoveCursor(move, extend, GetScreen());
  ShowCurrentRow();
}

void CDixView::SelectEntry(const DixEntry& entry) {
  list_.SelectEntry(entry);
  ShowCurrentNearTop();
}

void CDixView::SelectEntryByText(std::string_view text) {
  list_.SelectText(text);
  ShowCurrentNearTop();
}

void CDixView::OnColumnClick(int column) {
  const WaitCursor waiting;
  list_.SortByColumn(KindOfColumn(column));
  ShowCurrentRow();
}

// Suggestions -------------------------------------------------------------------------------------

CDixView::SuggestionMode CDixView::SuggestionContext() const {
  // A filter that finds nothing still needs suggestions: they offer the way back to all rows.
  if (list_.GetRowCount() == 0 && !list_.IsFiltered()) return kNoRows;
  if (list_.CountMarked() > 1) return kMarkedRows;
  return list_.IsFiltered() ? kOneFilteredRow : kOneRow;
}

void CDixView::OnSuggestionPicked(int code) {
  if (code == str::kSuggestFindEntries) emit FilterChoicesWanted();
  const std::optional<std::string> filter = FilterOfSuggestion(code);
  if (!filter) return;
  const WaitCursor waiting;
  list_.SetFilters(filter->empty() ? "" : list_.index().GetSort().steno_filter, *filter);
  ShowCurrentRow();
}

// Keys and mouse ----------------------------------------------------------------------------------

void CDixView::keyPressEvent(QKeyEvent* event) {
  const bool is_plain = !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
  const std::string typed = is_plain ? FromQt(event->text()) : std::string();
  if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right) {
    horizontalScrollBar()->triggerAction(event->key() == Qt::Key_Left
                                             ? QAbstractSlider::SliderSingleStepSub
                                             : QAbstractSlider::SliderSingleStepAdd);
  } else if (typed == " ") {
    list_.ToggleMark();
    ShowCurrentRow();
  } else if (typed.size() == 1 && (IsWordChar(typed[0]) || typed == "*")) {
    list_.TypeAhead(typed[0], GetUserSet().settings.translation.writer_language);
    ShowCurrentNearTop();
  } else {
    event->ignore();
  }
}

int CDixView::RowUnder(const QMouseEvent& event) const {
  const int row = rowAt(event.position().toPoint().y());
  return row < 0 ? row : static_cast<const MarkPainter*>(itemDelegate())->PresentRow(row);
}

void CDixView::mousePressEvent(QMouseEvent* event) {
  pressed_at_ = event->timestamp();
  const int row = RowUnder(*event);
  // A right click on a marked row keeps the marks: the menu acts on all marked rows.
  if (row < 0 || (event->button() != Qt::LeftButton && list_.IsMarked(row))) return;
  DixList::Click click = DixList::Click::kPlain;
  if (event->modifiers() & Qt::ControlModifier) click = DixList::Click::kToggle;
  if (event->modifiers() & Qt::ShiftModifier) click = DixList::Click::kExtend;
  list_.ClickRow(row, click);
  UpdateSelectionInfo();
}

void CDixView::mouseMoveEvent(QMouseEvent* event) {
  const int row = RowUnder(*event);
  if (event->buttons() != Qt::LeftButton || event->modifiers() & Qt::ControlModifier) return;
  if (row < 0 || row == list_.CurrentRow()) return;
  list_.ClickRow(row, DixList::Click::kExtend);
  ShowCurrentRow();
}

void CDixView::mouseDoubleClickEvent(QMouseEvent* event) {
  // Usually the first click has chosen the entry. If it only closed a menu, this view never got it,
  // and the second click has to choose.
  const auto interval = static_cast<quint64>(QApplication::doubleClickInterval());
  if (event->timestamp() - pressed_at_ > interval) mousePressEvent(event);
  const bool is_on_row = rowAt(event->position().toPoint().y()) >= 0;
  if (is_on_row && event->button() == Qt::LeftButton) emit PropertiesWanted();
}

void CDixView::contextMenuEvent(QContextMenuEvent* event) { emit MenuWanted(event->globalPos()); }

void CDixView::focusInEvent(QFocusEvent* event) {
  RowTable::focusInEvent(event);
  emit SelectionChanged();
}

}  // namespace quorvex
