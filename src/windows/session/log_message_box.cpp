#include "windows/session/log_message_box.h"

#include <QElapsedTimer>
#include <QScrollBar>
#include <QTimerEvent>

namespace quorvex {

CLogMessageBox::CLogMessageBox(QWidget* parent) : QPlainTextEdit(parent) {
  constexpr int kMostLines = 1000;
  setReadOnly(true);
  setFocusPolicy(Qt::ClickFocus);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  setMaximumBlockCount(kMostLines);
  setUndoRedoEnabled(false);
  // Users have colours that are meant for a white background.
  setStyleSheet("QPlainTextEdit { background: white; }");
}

void CLogMessageBox::AddMessage(const QString& prefix, const QString& text, const QColor& color) {
  constexpr int kMilliseconds = 20;
  waiting_.push_back({prefix.isEmpty() ? text : prefix + ": " + text, color});
  if (std::ssize(waiting_) > maximumBlockCount()) waiting_.pop_front();
  if (!adding_.isActive()) adding_.start(kMilliseconds, this);
}

void CLogMessageBox::timerEvent(QTimerEvent* event) {
  if (event->timerId() != adding_.timerId()) return QPlainTextEdit::timerEvent(event);
  constexpr int kLongest = 4;  // milliseconds, so that messages never hold up strokes
  QElapsedTimer spent;
  spent.start();
  for (; !waiting_.empty() && !spent.hasExpired(kLongest); waiting_.pop_front()) {
    AddLine(waiting_.front());
  }
  ScrollToEnd();
  if (waiting_.empty()) adding_.stop();
}

void CLogMessageBox::AddLine(const Line& line) {
  QTextCursor end(document());
  end.movePosition(QTextCursor::End);
  if (!document()->isEmpty()) end.insertBlock();
  QTextCharFormat format;
  format.setForeground(line.color);
  end.insertText(line.text, format);
}

void CLogMessageBox::resizeEvent(QResizeEvent* event) {
  QPlainTextEdit::resizeEvent(event);
  ScrollToEnd();
}

void CLogMessageBox::ScrollToEnd() {
  moveCursor(QTextCursor::End);
  verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

}  // namespace quorvex
