#pragma once

#include <QSplitter>
#include <vector>

#include "windows/editor/eng_view.h"

namespace quorvex {

/// One or two views of a transcript, one above the other. The border between them can be dragged,
/// and out of the window, which leaves one.
class SplitText : public QSplitter {
  Q_OBJECT

 public:
  explicit SplitText(CEngDoc& document);

  /// The one that has the keyboard, or had it last.
  CEngView& active() const { return *active_; }
  const std::vector<CEngView*>& views() const { return views_; }
  /// The lower view gets the percentage of the height.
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
  std::vector<CEngView*> views_;  ///< the upper one first
  CEngView* active_ = nullptr;
};

}  // namespace quorvex
