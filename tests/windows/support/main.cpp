#include <QApplication>

#include <gmock/gmock.h>

#include "windows/kit/form_controls.h"

/// Windows are tested without a display, so that texts and positions are the same everywhere.
int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  quorvex::FormControls::on_fault = [](const std::string& fault) { ADD_FAILURE() << fault; };
  testing::InitGoogleMock(&argc, argv);
  return RUN_ALL_TESTS();
}
