#pragma once

#include <QAbstractScrollArea>
#include <QIcon>
#include <functional>
#include <optional>
#include <vector>

#include "jobs/manager/job_folder.h"
#include "windows/kit/file_icons.h"

namespace quorvex {

/// Shows a JobFolder as a table, and hands clicks and the keys that move, select and sort to it.
class CJobList : public QAbstractScrollArea {
 public:
  explicit CJobList(JobFolder& folder, QWidget* parent = nullptr);

  /// Call it after a scan. Columns and pictures are made anew here, so that painting needn't read
  /// the disk.
  void ResetView();
  /// Call it after the current row, the rows or the selection have changed.
  void ShowCurrent();
  /// The parts of a row. GetPlace tells where they are, for the mouse and for hints that point at
  /// them.
  enum class Part { kExpander, kCheck, kName, kCreated, kEdited, kTypes };
  QRect GetPlace(JobRow row, Part part) const;

  std::function<void()> on_current;
  std::function<void(const QPoint& screen_place)> on_menu;
  /// Gets each key before the list does. Returns true if it has used the key.
  std::function<bool(const QKeyEvent& event)> on_key;

 protected:
  bool viewportEvent(QEvent* event) override;
  void changeEvent(QEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  // Places
  void MeasureColumns();
  void UpdateScrollBars();
  int CountRowsInSight() const;
  int GetLeft(Part part) const;
  QRect GetCell(int top, Part part) const;
  Part FindPart(int x) const;
  /// The row at this place. In the column of types, it is the file whose picture is there.
  std::optional<JobRow> FindRow(const QPoint& place) const;

  // Painting
  void PaintHeader(QPainter& painter) const;
  void PaintRow(QPainter& painter, JobRow row, int top) const;
  void PaintControls(QPainter& painter, JobRow row, int top) const;
  void PaintPictures(QPainter& painter, JobRow row, int top) const;
  void PaintPicture(QPainter& painter, const CJobFileInfo& file, const QRect& cell) const;

  bool OnKeyCommand(const QKeyEvent& event);
  void Click(const QPoint& place, bool with_shift);

  JobFolder& folder_;
  FileIcons icons_;
  std::vector<QPixmap> pictures_;  ///< one for each type of file
  int row_height_ = 1;
  int name_width_ = 0;
  int date_width_ = 0;
  int types_width_ = 0;
};

}  // namespace quorvex
