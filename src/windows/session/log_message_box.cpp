#include "windows/session/log_message_box.h"

#include <QScrollBar>

namespace quorvex {

CLogMessageBox::CLogMessageBox(QWidget* parent) : QPlainTextEdit(parent) {
  constexpr int kMostLines = 1000;  // others decide how many come
  setReadOnly(true);
  setFocusPolicy(Qt::ClickFocus);
  setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
  setMaximumBlockCount(kMostLines);
  setUndoRedoEnabled(false);
  // The users' colours are chosen for paper.
  setStyleSheet("QPlainTextEdit { background: white; }");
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
  QPlainTextEdit::resizeEvent(event);
  ScrollToEnd();
}

void CLogMessageBox::ScrollToEnd() {
  moveCursor(QTextCursor::End);
  verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

}  // namespace quorvex
