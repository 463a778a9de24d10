#include "windows/jobs/manager/job_list.h"

#include <QKeyEvent>
#include <QScrollBar>
#include <QStyle>
#include <QToolTip>
#include <algorithm>
#include <limits>
#include <map>
#include <numeric>
#include <set>

#include "jobs/manager/job_texts.h"
#include "string_ids/jobs.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

/// Collects the longest texts of a column, to find the widest one. Measuring thousands of names
/// takes long, and the widest is among those with the most letters.
class LongTexts {
 public:
  void Add(std::string text) {
    constexpr std::size_t kKept = 50;
    if (texts_.size() == kKept && text.size() <= texts_.begin()->first) return;
    const std::size_t size = text.size();
    texts_.emplace(size, std::move(text));
    if (texts_.size() > kKept) texts_.erase(texts_.begin());
  }

  int Measure(const QFontMetrics& metrics) const {
    int width = 0;
    for (const auto& [size, text] : texts_) {
      width = std::max(width, metrics.horizontalAdvance(NameToQt(text)));
    }
    return width;
  }

 private:
  std::set<std::pair<std::size_t, std::string>> texts_;
};

}  // namespace

CJobList::CJobList(JobFolder& folder, QWidget* parent)
    : QAbstractScrollArea(parent), folder_(folder) {
  setFocusPolicy(Qt::StrongFocus);
  setAccessibleName(tr("Jobs"));
  viewport()->setBackgroundRole(QPalette::Base);
}

void CJobList::ResetView() {
  MeasureColumns();
  pictures_.clear();
  for (const FileTypeEntry& type : folder_.types.entries()) {
    FileEntry entry;
    entry.extension = NameToQt(type.extension);
    entry.path = PathFromQt("file." + entry.extension);
    const int size = fontMetrics().height();
    QPixmap picture = icons_.Of(entry).pixmap(QSize(size, size), devicePixelRatio());
    // Some desktops have no pictures for files.
    if (picture.isNull()) {
      picture =
          style()->standardIcon(QStyle::SP_FileIcon).pixmap(QSize(size, size), devicePixelRatio());
    }
    pictures_.push_back(picture);
  }
  ShowCurrent();
}

void CJobList::ShowCurrent() {
  UpdateScrollBars();
  const int row = std::max(folder_.FindRow(folder_.current()), 0);
  QScrollBar& bar = *verticalScrollBar();
  bar.setValue(std::clamp(bar.value(), row - CountRowsInSight() + 1, row));
  viewport()->update();
  if (on_current) on_current();
}

// --- Places

void CJobList::MeasureColumns() {
  const QFontMetrics metrics = fontMetrics();
  const int gap = Gap(*this);
  row_height_ = metrics.height() + gap / 2;
  LongTexts jobs, files;
  std::size_t most_files = 0;
  for (const CJobInfo& job : folder_.jobs()) {
    jobs.Add(job.name);
    for (const CJobFileInfo& file : job.files) files.Add(DescribeJobFile(folder_, file));
    most_files = std::max(most_files, job.files.size());
  }
  // Headings also have an arrow that shows the order.
  const int heading = metrics.horizontalAdvance(ResourceText(str::kJobColumnJobName));
  name_width_ = 2 * gap + std::max({jobs.Measure(metrics), files.Measure(metrics) + row_height_,
                                    heading + row_height_});
  date_width_ = metrics.horizontalAdvance("00/00/00 00:00AM  ") + gap;
  types_width_ =
      std::max(static_cast<int>(most_files) * row_height_, metrics.horizontalAdvance("0000000K"));
}

void CJobList::UpdateScrollBars() {
  verticalScrollBar()->setRange(
      0, std::max(static_cast<int>(folder_.rows().size()) - CountRowsInSight(), 0));
  verticalScrollBar()->setPageStep(std::max(CountRowsInSight() - 1, 1));
  QScrollBar& across = *horizontalScrollBar();
  const int width = GetLeft(Part::kTypes) + across.value() + types_width_;
  across.setRange(0, std::max(width - viewport()->width(), 0));
  across.setSingleStep(row_height_);
  across.setPageStep(viewport()->width());
}

int CJobList::CountRowsInSight() const {
  return std::max(viewport()->height() / row_height_ - 1, 1);
}

int CJobList::GetLeft(Part part) const {
  const int widths[] = {row_height_, row_height_, name_width_, date_width_, date_width_};
  return std::accumulate(widths, widths + static_cast<int>(part), -horizontalScrollBar()->value());
}

QRect CJobList::GetCell(int top, Part part) const {
  const int right = part == Part::kTypes ? viewport()->width()
                                         : GetLeft(static_cast<Part>(static_cast<int>(part) + 1));
  return {GetLeft(part), top, right - GetLeft(part), row_height_};
}

QRect CJobList::GetPlace(JobRow row, Part part) const {
  return GetCell((folder_.FindRow(row) - verticalScrollBar()->value() + 1) * row_height_, part);
}

CJobList::Part CJobList::FindPart(int x) const {
  for (const Part part : {Part::kTypes, Part::kEdited, Part::kCreated, Part::kName, Part::kCheck}) {
    if (x >= GetLeft(part)) return part;
  }
  return Part::kExpander;
}

std::optional<JobRow> CJobList::FindRow(const QPoint& place) const {
  const int index = verticalScrollBar()->value() + place.y() / row_height_ - 1;
  if (place.y() < row_height_ || index >= std::ssize(folder_.rows())) return std::nullopt;
  const JobRow row = folder_.rows()[index];
  const CJobInfo& job = folder_.jobs()[row.job];
  if (job.expanded || FindPart(place.x()) != Part::kTypes) return row;
  const int picture = (place.x() - GetLeft(Part::kTypes)) / row_height_;
  return picture < std::ssize(job.files) ? JobRow{row.job, picture} : row;
}

void CJobList::changeEvent(QEvent* event) {
  QAbstractScrollArea::changeEvent(event);
  if (event->type() == QEvent::FontChange || event->type() == QEvent::PaletteChange) ResetView();
}

void CJobList::resizeEvent(QResizeEvent* event) {
  QAbstractScrollArea::resizeEvent(event);
  UpdateScrollBars();
}

void CJobList::focusInEvent(QFocusEvent*) { viewport()->update(); }
void CJobList::focusOutEvent(QFocusEvent*) { viewport()->update(); }

// --- Mouse

bool CJobList::viewportEvent(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return QAbstractScrollArea::viewportEvent(event);
  const auto& help = static_cast<QHelpEvent&>(*event);
  const std::optional<JobRow> row = FindRow(help.pos());
  QString name;
  if (row && row->IsFile()) {
    name = Utf8ToQt(folder_.jobs()[row->job].files[row->file].file_name).toHtmlEscaped();
  }
  QToolTip::showText(help.globalPos(), name.isEmpty() ? name : "<nobr>" + name + "</nobr>", this);
  return true;
}

void CJobList::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton && event->button() != Qt::RightButton) return;
  setFocus();
  Click(event->pos(), event->modifiers().testFlag(Qt::ShiftModifier));
}

void CJobList::Click(const QPoint& place, bool with_shift) {
  const Part part = FindPart(place.x());
  if (place.y() < row_height_) {
    const int column = std::max(static_cast<int>(part) - static_cast<int>(Part::kName), 0);
    folder_.SortBy(static_cast<JobColumn>(column));
    verticalScrollBar()->setValue(0);
    return ShowCurrent();
  }
  const std::optional<JobRow> row = FindRow(place);
  if (!row) return;
  if (part == Part::kExpander && !row->IsFile()) {
    folder_.Expand(row->job, !folder_.jobs()[row->job].expanded);
  } else if (part == Part::kCheck && with_shift && !row->IsFile()) {
    folder_.ToggleUpTo(row->job);
  } else if (part == Part::kCheck || (part == Part::kTypes && row->IsFile())) {
    folder_.Toggle(*row);
  }
  folder_.SetCurrent(*row);
  ShowCurrent();
}

void CJobList::contextMenuEvent(QContextMenuEvent* event) {
  const bool by_key = event->reason() == QContextMenuEvent::Keyboard;
  if (!on_menu) return;
  on_menu(by_key ? viewport()->mapToGlobal(GetPlace(folder_.current(), Part::kName).bottomLeft())
                 : event->globalPos());
}

// --- Keys

void CJobList::keyPressEvent(QKeyEvent* event) {
  if (event->modifiers().testFlag(Qt::AltModifier)) return event->ignore();
  if (on_key && on_key(*event)) return;
  if (!OnKeyCommand(*event)) return event->ignore();
  ShowCurrent();
}

bool CJobList::OnKeyCommand(const QKeyEvent& event) {
  const int key = event.key();
  if (key >= Qt::Key_F2 && key <= Qt::Key_F4) {
    if (event.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier)) return false;
    folder_.SortBy(static_cast<JobColumn>(key - Qt::Key_F2));
    return true;
  }
  if (folder_.IsEmpty()) return false;
  const int page = verticalScrollBar()->pageStep();
  const std::map<int, int> steps{
      {Qt::Key_Up, -1}, {Qt::Key_Down, 1}, {Qt::Key_PageUp, -page}, {Qt::Key_PageDown, page}};
  if (steps.contains(key)) {
    folder_.Move(steps.at(key));
  } else if (key == Qt::Key_Home || key == Qt::Key_End) {
    folder_.SetCurrent({key == Qt::Key_Home ? 0 : folder_.rows().back().job});
  } else if (key == Qt::Key_Left || key == Qt::Key_Right) {
    folder_.Expand(folder_.current().job, key == Qt::Key_Right);
  } else if (key == Qt::Key_Space) {
    folder_.Toggle(folder_.current());
  } else if (key <= std::numeric_limits<char16_t>::max() && QChar(key).isPrint()) {
    folder_.FindByTyping(static_cast<char16_t>(key));
  } else {
    return false;
  }
  return true;
}

}  // namespace quorvex
