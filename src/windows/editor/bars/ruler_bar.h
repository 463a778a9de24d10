#pragma once

#include <QPolygon>
#include <QWidget>
#include <optional>

#include "editor/bars/ruler_drag.h"

namespace quorvex {

class CEngChildFrame;

/// The ruler above the text: the margins and tab stops of the cursor's paragraph format, in
/// columns. Dragging a mark changes every paragraph of that format.
class CRulerBar : public QWidget {
 public:
  explicit CRulerBar(CEngChildFrame& window);

  /// The shape that is drawn for a mark and can be clicked. Empty for a tab stop that isn't used.
  QPolygon GetShape(RulerMark mark) const;
  /// The pixel for a horizontal place in the format.
  int ToPixel(int twips) const;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  /// How the page is placed and scaled in the view.
  struct Scale {
    int page_left = 0;  ///< pixels from the ruler's left end
    int page_right = 0;
    double text_left = 0;
    double pixels_a_twip = 1;
    int unit = kTwipsPerColumn;  ///< the width of a column, in twips of the page

    bool operator==(const Scale&) const = default;
  };

  void FollowView();
  const PghFormatData& shown() const { return drag_ ? drag_->format() : format_; }
  std::optional<RulerMark> HitTest(const QPoint& point) const;
  void DrawTicks(QPainter& painter) const;

  CEngChildFrame& window_;
  Scale scale_;
  PghFormatData format_;
  std::optional<RulerDrag> drag_;
  int dragged_format_ = 0;
  int grip_ = 0;  ///< pixels from the mark to where the mouse has taken hold of it
};

}  // namespace quorvex
