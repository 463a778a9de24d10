#pragma once

#include <QSplitter>
#include <array>

#include "windows/notes/note_view.h"

namespace quorvex {

/// Up to two rows of up to two views of the same notes. Grips at the scroll bars draw a border in;
/// it goes with a double click, or when it is dragged out of the window.
class SplitNotes : public QSplitter {
  Q_OBJECT

 public:
  explicit SplitNotes(CNoteDoc& notes);

  /// The one that has the keyboard, or had it last.
  CNoteView& active() const { return *active_; }
  /// Row by row, also those that are hidden.
  const std::array<CNoteView*, 4>& views() const { return views_; }
  /// Qt::Vertical puts views above each other. The first ones get so many pixels.
  void Split(Qt::Orientation way, int first_size);
  /// One of the two rows or columns stays, 0 or 1.
  void Unsplit(Qt::Orientation way, int kept);

 signals:
  void ActiveChanged();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void AddGrip(Qt::Orientation way);
  void Activate(CNoteView& view);
  /// A view in the first or second row or column; `across` counts the other way.
  CNoteView& ViewAt(Qt::Orientation way, int half, int across) const;
  QList<QSplitter*> Splitters(Qt::Orientation way);
  void OnBorderEvent(QSplitter& splitter, bool is_double_click);

  std::array<QSplitter*, 2> rows_{};
  std::array<CNoteView*, 4> views_{};
  CNoteView* active_ = nullptr;
};

}  // namespace quorvex
