#pragma once

#include <QMdiArea>

namespace quorvex {

/// Where the documents' windows stand. Empty it shows the program's emblem.
class Workspace : public QMdiArea {
 public:
  explicit Workspace(QWidget* parent = nullptr);

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace quorvex
