#include <QPainter>
#include <QScrollBar>
#include <QStyle>
#include <QStyleOption>

#include "core/files/file_version.h"
#include "jobs/manager/job_texts.h"
#include "string_ids/jobs.h"
#include "windows/jobs/manager/job_list.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

QRect Centered(const QSize& size, const QRect& cell) {
  return QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, size, cell);
}

QColor Faint(QColor color, int alpha) {
  color.setAlpha(alpha);
  return color;
}

constexpr int kCurrentAlpha = 70;
constexpr int kUnfocusedAlpha = 22;

}  // namespace

void CJobList::paintEvent(QPaintEvent*) {
  QPainter painter(viewport());
  const std::vector<JobRow>& rows = folder_.rows();
  int top = row_height_;
  for (int row = verticalScrollBar()->value(); row < std::ssize(rows) && top < viewport()->height();
       ++row, top += row_height_) {
    PaintRow(painter, rows[row], top);
  }
  PaintHeader(painter);
}

void CJobList::PaintHeader(QPainter& painter) const {
  QStyleOptionHeader header;
  header.initFrom(this);
  header.state = QStyle::State_Enabled | QStyle::State_Horizontal | QStyle::State_Raised;
  header.textAlignment = Qt::AlignLeft | Qt::AlignVCenter;
  header.rect = GetCell(0, Part::kExpander) | GetCell(0, Part::kCheck);
  style()->drawControl(QStyle::CE_Header, &header, &painter, this);
  for (int column = 0; column <= static_cast<int>(JobColumn::kTypes); ++column) {
    header.rect = GetCell(0, static_cast<Part>(static_cast<int>(Part::kName) + column));
    header.text = ResourceText(str::kJobColumnJobName + column);
    header.sortIndicator = column != static_cast<int>(folder_.sort_column())
                               ? QStyleOptionHeader::None
                           : folder_.is_descending() ? QStyleOptionHeader::SortUp
                                                     : QStyleOptionHeader::SortDown;
    style()->drawControl(QStyle::CE_Header, &header, &painter, this);
  }
}

void CJobList::PaintRow(QPainter& painter, JobRow row, int top) const {
  if (folder_.FindRow(row) == folder_.FindRow(folder_.current())) {
    // The buttons act on the current row, so it is still marked, but more faintly, while they have
    // the keyboard.
    painter.fillRect(GetCell(top, Part::kName) | GetCell(top, Part::kEdited),
                     Faint(AccentColor(palette()), hasFocus() ? kCurrentAlpha : kUnfocusedAlpha));
  }
  PaintControls(painter, row, top);
  painter.setPen(palette().color(QPalette::Text));
  const auto write = [&](Part part, const std::string& text, int indent = 0) {
    painter.drawText(GetCell(top, part).adjusted(indent + Gap(*this) / 2, 0, 0, 0),
                     Qt::AlignVCenter | Qt::TextSingleLine, NameToQt(text));
  };
  const CJobInfo& job = folder_.jobs()[row.job];
  if (row.IsFile()) {
    const CJobFileInfo& file = job.files[row.file];
    PaintPicture(painter, file, {GetLeft(Part::kName), top, row_height_, row_height_});
    write(Part::kName, DescribeJobFile(folder_, file), row_height_);
    write(Part::kCreated, FormatFileTime(file.created));
    write(Part::kEdited, FormatFileTime(file.written));
    write(Part::kTypes, FormatKilobytes(file.size + 1024));
    return;
  }
  write(Part::kName, job.name);
  if (job.expanded) return;
  write(Part::kCreated, FormatFileTime(job.created));
  write(Part::kEdited, FormatFileTime(job.edited));
  PaintPictures(painter, row, top);
}

void CJobList::PaintControls(QPainter& painter, JobRow row, int top) const {
  const CJobInfo& job = folder_.jobs()[row.job];
  QStyleOptionButton option;
  option.initFrom(this);
  option.state = QStyle::State_Enabled;
  if (!row.IsFile()) {
    option.rect = Centered(QSize(row_height_, row_height_) / 2, GetCell(top, Part::kExpander));
    style()->drawPrimitive(
        job.expanded ? QStyle::PE_IndicatorArrowDown : QStyle::PE_IndicatorArrowRight, &option,
        &painter, this);
  }
  const bool is_checked = row.IsFile() ? job.files[row.file].selected : job.HasSelectedFiles();
  option.state |= is_checked ? QStyle::State_On : QStyle::State_Off;
  const int box =
      std::min(style()->pixelMetric(QStyle::PM_IndicatorWidth, nullptr, this), row_height_ - 2);
  option.rect = Centered({box, box}, GetCell(top, Part::kCheck));
  style()->drawPrimitive(QStyle::PE_IndicatorCheckBox, &option, &painter, this);
}

void CJobList::PaintPictures(QPainter& painter, JobRow row, int top) const {
  QRect cell(GetLeft(Part::kTypes), top, row_height_, row_height_);
  for (const CJobFileInfo& file : folder_.jobs()[row.job].files) {
    if (file.selected) {
      painter.fillRect(cell, Faint(AccentColor(palette()), kCurrentAlpha));
      painter.setPen(AccentColor(palette()));
      painter.drawRect(cell.adjusted(0, 0, -1, -1));
    }
    PaintPicture(painter, file, cell);
    cell.translate(row_height_, 0);
  }
}

void CJobList::PaintPicture(QPainter& painter, const CJobFileInfo& file, const QRect& cell) const {
  if (file.type >= std::ssize(pictures_)) return;
  const QPixmap& picture = pictures_[file.type];
  painter.drawPixmap(Centered(picture.deviceIndependentSize().toSize(), cell), picture);
}

}  // namespace quorvex
