#pragma once

#include <QMdiArea>

namespace quorvex {

/// The area in which the documents' windows are. While there are none, it shows the program's
/// emblem.
class Workspace : public QMdiArea {
 public:
  explicit Workspace(QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace quorvex
