#pragma once

#include <QWidget>

#include "settings/values/page_measures.h"

namespace quorvex {

/// A drawing of a page that shows from where to where a measure reaches.
class PageSketch : public QWidget {
 public:
  void ShowMeasure(PageMeasure measure);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  PageMeasure measure_ = PageMeasure::kPageLength;
};

}  // namespace quorvex
