#pragma once

#include <QWidget>

#include "dictionary/dix_entry.h"

namespace quorvex {

class CDixView;

/// Beside the table: everything about its current entry.
class CDixInfoBar : public QWidget {
 public:
  explicit CDixInfoBar(CDixView& view);

  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  // Each draws at `y` and moves it on.
  void DrawCaption(QPainter& painter, const QString& caption, int& y) const;
  void DrawSteno(QPainter& painter, const DixEntry& entry, int& y) const;
  void DrawWrappedText(QPainter& painter, const std::string& text, int& y) const;

  CDixView& view_;
};

}  // namespace quorvex
