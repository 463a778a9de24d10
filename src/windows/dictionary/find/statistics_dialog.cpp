#include "windows/dictionary/find/statistics_dialog.h"

#include <QListWidget>
#include <QPainter>
#include <QStyledItemDelegate>

#include "command_ids.h"
#include "dialog_ids/dictionary.h"
#include "settings/user_set.h"
#include "windows/dictionary/print/print_entries.h"
#include "windows/layout/print/printer.h"

namespace quorvex {
namespace {

using namespace dlg::dictionary_statistics;
using Rows = std::vector<DixStatistics::Row>;

/// Draws the rows of the statistics in one font, on the screen or on paper.
class Chart {
 public:
  Chart(const Rows& rows, const QFontMetrics& metrics) {
    for (const DixStatistics::Row& row : rows) {
      number_left_ = std::max(number_left_, metrics.horizontalAdvance(ToQt(row.name) + "  "));
      largest_ = std::max(largest_, row.count);
    }
    bar_left_ = number_left_ + metrics.horizontalAdvance("000000 ");
  }

  void Draw(QPainter& painter, const DixStatistics::Row& row, const QRect& place) const {
    if (row.name.empty()) return;
    constexpr int kAlign = Qt::AlignLeft | Qt::AlignVCenter;
    painter.drawText(place, kAlign, ToQt(row.name));
    painter.drawText(place.adjusted(number_left_, 0, 0, 0), kAlign, QString::number(row.count));
    const std::int64_t room = std::max(0, place.width() - bar_left_);
    const int length = largest_ == 0 ? 0 : static_cast<int>(room * row.count / largest_);
    const int free = place.height() / 8;
    painter.fillRect(place.left() + bar_left_, place.top() + free, length,
                     place.height() - 2 * free, Qt::blue);
  }

 private:
  int number_left_ = 0;
  int bar_left_ = 0;
  int largest_ = 0;
};

/// Paints the rows of the dialog's list as a chart.
class CDixStatLb : public QStyledItemDelegate {
 public:
  CDixStatLb(Rows rows, QObject* parent) : QStyledItemDelegate(parent), rows_(std::move(rows)) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option,
             const QModelIndex& index) const override {
    constexpr int kMargin = 4;
    painter->setFont(option.font);
    painter->setPen(option.palette.color(QPalette::Text));
    Chart(rows_, option.fontMetrics)
        .Draw(*painter, rows_[static_cast<std::size_t>(index.row())],
              option.rect.adjusted(kMargin, 0, -kMargin, 0));
  }

 private:
  Rows rows_;
};

}  // namespace

CDixStatDlg::CDixStatDlg(QString dictionary_name, const DixStatistics& statistics, QWidget* parent)
    : CDialogExt(dlg::kDictionaryStatistics, parent),
      dictionary_name_(std::move(dictionary_name)),
      rows_(statistics.steno) {
  SetCaptionIcon(cmd::kJobReport);
  rows_.emplace_back();
  rows_.insert(rows_.end(), statistics.text.begin(), statistics.text.end());
  auto& list = Control<QListWidget>(kCounts);
  list.setItemDelegate(new CDixStatLb(rows_, &list));
  // The chart is painted; these texts are for screen readers.
  for (const auto& [name, count] : rows_) list.addItem(ToQt(name) + ' ' + QString::number(count));
  OnClick(kPrint, [this] { OnPrint(); });
}

void CDixStatDlg::OnPrint() {
  const std::unique_ptr<Paper> paper = AskForPrinter("DixStats", this);
  if (!paper) return;
  PrintOn(*paper);
  FinishAndTell(*paper);
}

void CDixStatDlg::PrintOn(Paper& paper) const {
  constexpr int kTwelvePoints = 240;
  constexpr int kLineHeight = 250;
  const PageLayout& layout = GetUserSet().settings.document.page_layout;
  QFont font("Times New Roman");
  font.setPixelSize(kTwelvePoints);
  const Chart chart(rows_, QFontMetrics(font));

  QPainter* painter = nullptr;
  QRect line(layout.left_offset, 0, layout.page_width - kTwipsPerInch - layout.left_offset,
             kLineHeight);
  const auto begin_page = [&] {
    painter = &paper.NewPage({layout.page_width, layout.page_length});
    painter->setFont(font);
    line.moveTop(layout.top_margin);
  };
  begin_page();
  painter->drawText(line, Qt::TextDontClip, WithPresentTime(dictionary_name_ + ' ' + caption()));
  line.translate(0, kLineHeight);
  for (const DixStatistics::Row& row : rows_) {
    line.translate(0, kLineHeight);
    if (line.top() > layout.page_length - kTwipsPerInch) begin_page();
    chart.Draw(*painter, row, line);
  }
}

}  // namespace quorvex
