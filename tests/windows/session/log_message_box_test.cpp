#include "windows/session/log_message_box.h"

#include <QApplication>

#include <gtest/gtest.h>

namespace quorvex {
namespace {

TEST(LogMessageBox, AFloodIsReceivedAtOnceAndItsNewestLinesAreShown) {
  CLogMessageBox log;
  log.AddMessage("Ann", "first", Qt::blue);
  for (int line = 0; line < 5000; ++line) log.AddMessage({}, QString::number(line), Qt::black);
  EXPECT_TRUE(log.document()->isEmpty()) << "whoever sends them must not hold up the live record";
  while (!log.toPlainText().endsWith("\n4999")) QApplication::processEvents();
  EXPECT_TRUE(log.toPlainText().startsWith("4000\n4001\n"));

  log.AddMessage("Ann", "and you?", Qt::blue);
  while (!log.toPlainText().endsWith("\nAnn: and you?")) QApplication::processEvents();
  EXPECT_EQ(log.blockCount(), 1000);
}

}  // namespace
}  // namespace quorvex
