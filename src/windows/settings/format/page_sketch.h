#pragma once

#include <QWidget>

#include "settings/values/page_measures.h"

namespace quorvex {

/// A drawing of a page in which a line shows what a measure means.
class PageSketch : public QWidget {
 public:
  void ShowMeasure(PageMeasure measure);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  PageMeasure measure_ = PageMeasure::kPageLength;
};

}  // namespace quorvex
