#pragma once

#include <QSplitter>
#include <array>

#include "windows/notes/note_view.h"

namespace quorvex {

/// Up to four views of the same notes, in two rows and two columns. Dragging a grip at a scroll bar
/// splits the view. Double-clicking the border, or dragging it out of the window, removes the
/// split.
class SplitNotes : public QSplitter {
  Q_OBJECT

 public:
  explicit SplitNotes(CNoteDoc& notes);

  /// The view that has the keyboard, or had it last.
  CNoteView& active() const { return *active_; }
  /// All views, row by row, including those that are hidden.
  const std::array<CNoteView*, 4>& views() const { return views_; }
  /// Splits the views: Qt::Vertical puts two rows above each other, otherwise there are two
  /// columns. The first row or column gets this many pixels.
  void Split(Qt::Orientation way, int first_size);
  /// Removes the split. Only the row or column with the index `kept` (0 or 1) remains.
  void Unsplit(Qt::Orientation way, int kept);

 signals:
  void ActiveChanged();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void AddGrip(Qt::Orientation way);
  void Activate(CNoteView& view);
  /// A view by its place: `half` is the row or column in the direction of `way`, `across` the one
  /// in the other direction.
  CNoteView& ViewAt(Qt::Orientation way, int half, int across) const;
  QList<QSplitter*> Splitters(Qt::Orientation way);
  void OnBorderEvent(QSplitter& splitter, bool is_double_click);

  std::array<QSplitter*, 2> rows_{};
  std::array<CNoteView*, 4> views_{};
  CNoteView* active_ = nullptr;
};

}  // namespace quorvex
