#pragma once

#include <QWidget>

#include "windows/spelling/fields/text_field.h"

namespace quorvex {

/// A transparent widget over a field that draws a dotted line under each misspelled word.
class FieldMarks : public QWidget {
 public:
  explicit FieldMarks(const TextField& field);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  TextField field_;
};

}  // namespace quorvex
