#pragma once

#include <QSplitter>
#include <vector>

#include "windows/editor/eng_view.h"

namespace quorvex {

/// One or two views of a transcript, one above the other. The border between them can be dragged;
/// dragging it out of the window closes one view.
class SplitText : public QSplitter {
  Q_OBJECT

 public:
  explicit SplitText(CEngDoc& document);

  /// The view that has the keyboard, or had it last.
  CEngView& active() const { return *active_; }
  const std::vector<CEngView*>& views() const { return views_; }
  /// Splits the text. The lower view gets this percentage of the height.
  void Split(int lower_percent);
  void Unsplit();
  void ReleaseDocument();

 signals:
  void PlaceChanged();
  void MenuWanted(CEngView* view, const QPoint& screen_place, int box_line);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  CEngView* AddView();
  void DragBorder(int screen_y);
  void CloseView(std::size_t number);

  CEngDoc& document_;
  std::vector<CEngView*> views_;  ///< the upper view first
  CEngView* active_ = nullptr;
};

}  // namespace quorvex
