#pragma once

#include <QWidget>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixView;

/// The bar beside the table, with everything about its current entry.
class CDixInfoBar : public QWidget {
 public:
  explicit CDixInfoBar(CDixView& view);

  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  // These two draw at `y` and move `y` below what they have drawn.
  void DrawCaption(QPainter& painter, const QString& caption, int& y) const;
  void DrawSteno(QPainter& painter, const DixEntry& entry, int& y) const;
  void DrawWrappedText(QPainter& painter, const std::string& text, int& y) const;

  CDixView& view_;
};

}  // namespace quorvex
