#pragma once

#include <QPolygon>
#include <QWidget>
#include <optional>

#include "editor/bars/ruler_drag.h"

namespace quorvex {

class CEngChildFrame;

/// Above the text: the margins and tab stops of the cursor's paragraph format, in columns. What is
/// dragged there changes every paragraph of that format.
class CRulerBar : public QWidget {
 public:
  explicit CRulerBar(CEngChildFrame& window);

  /// What is drawn for a mark, and takes the mouse. Empty for a free tab.
  QPolygon GetShape(RulerMark mark) const;
  /// Of a place in a format.
  int ToPixel(int twips) const;

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  /// How the view shows the page.
  struct Scale {
    int page_left = 0;  ///< pixels
    int page_right = 0;
    double text_left = 0;
    double pixels_a_twip = 1;
    int unit = kTwipsPerColumn;  ///< twips of a column on the page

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
  int grip_ = 0;  ///< pixels from the mark to where it was taken
};

}  // namespace quorvex
