#include "windows/realtime/cart_window.h"

#include <QApplication>
#include <QMouseEvent>

#include <gtest/gtest.h>

#include "windows/frame/main_frame.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

TEST(CartWindow, OpensWhereItsReaderWantsIt) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  CMainFrame& frame = *run.app.frame();
  const auto open = [&] {
    auto window = OpenCartWindow(frame, GetUserSet());
    EXPECT_TRUE(run.Wait([&] { return dynamic_cast<QWidget&>(*window).isVisible(); }));
    return window;
  };
  QRect place;
  {
    const auto window = open();
    auto& widget = dynamic_cast<QWidget&>(*window);
    place = widget.geometry().translated(-30, 40);
    const auto send = [&](QEvent::Type type, const QPoint& at) {
      QMouseEvent event(type, at, widget.mapToGlobal(at), Qt::LeftButton, Qt::LeftButton, {});
      QApplication::sendEvent(&widget, &event);
    };
    send(QEvent::MouseButtonPress, {50, 50});
    send(QEvent::MouseMove, {20, 90});
    send(QEvent::MouseButtonRelease, {50, 50});
  }
  EXPECT_EQ(dynamic_cast<QWidget&>(*open()).geometry(), place);
  EXPECT_TRUE(run.app.PrepareToEnd());
}

}  // namespace
}  // namespace quorvex
