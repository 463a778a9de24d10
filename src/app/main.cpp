#include <QApplication>

#include "app/main_window.h"

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  quorvex::MainWindow window;
  window.show();
  return application.exec();
}
