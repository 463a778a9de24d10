#include "app/main_window.h"

#include <QMdiArea>

namespace quorvex {

MainWindow::MainWindow() {
  setWindowTitle("Quorvex");
  setCentralWidget(new QMdiArea(this));
  resize(1200, 800);
}

}  // namespace quorvex
