#pragma once

#include <QMainWindow>

namespace quorvex {

/// The program's window.
class MainWindow : public QMainWindow {
  Q_OBJECT

 public:
  MainWindow();
};

}  // namespace quorvex
