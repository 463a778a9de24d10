#include "windows/session/log_message_box.h"

#include <QScrollBar>

namespace quorvex {

CLogMessageBox::CLogMessageBox(QWidget* parent) : QTextEdit(parent) {
  constexpr int kMostLines = 10'000;  // others decide how many come
  constexpr int kLine = 20;
  setReadOnly(true);
  setFocusPolicy(Qt::ClickFocus);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  verticalScrollBar()->setSingleStep(kLine);
  document()->setMaximumBlockCount(kMostLines);
  // The users' colours are chosen for paper.
  setStyleSheet("QTextEdit { background: white; }");
}

void CLogMessageBox::AddMessage(const QString& prefix, const QString& text, const QColor& color) {
  QTextCursor end(document());
  end.movePosition(QTextCursor::End);
  if (!document()->isEmpty()) end.insertBlock();
  QTextCharFormat format;
  format.setForeground(color);
  end.insertText(prefix.isEmpty() ? text : prefix + ": " + text, format);
  ScrollToEnd();
}

void CLogMessageBox::resizeEvent(QResizeEvent* event) {
  QTextEdit::resizeEvent(event);
  ScrollToEnd();
}

void CLogMessageBox::ScrollToEnd() {
  moveCursor(QTextCursor::End);
  verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

}  // namespace quorvex
