#include "windows/lessons/lesson_pane.h"

#include <QPlainTextEdit>
#include <algorithm>

#include "windows/kit/qt_text.h"

namespace quorvex {

namespace {

QString PaneText(std::string_view text) { return ToQt(text).remove('\r'); }

/// Selects the part of the document that shows the last `bytes` bytes of the text.
QTextCursor SelectEnd(QTextDocument& document, std::string_view text, std::size_t bytes) {
  QTextCursor cursor(&document);
  cursor.movePosition(QTextCursor::End);
  const int end = cursor.position();
  const auto length = static_cast<int>(PaneText(text.substr(text.size() - bytes)).size());
  cursor.setPosition(std::max(end - length, 0));
  cursor.setPosition(end, QTextCursor::KeepAnchor);
  return cursor;
}

}  // namespace

LessonPane::LessonPane(QPlainTextEdit& edit) : edit_(edit) {
  edit_.setUndoRedoEnabled(false);
  // The selection has the same colours when another control, such as a button, has the keyboard.
  QPalette colors = edit_.palette();
  for (const auto role : {QPalette::Highlight, QPalette::HighlightedText}) {
    colors.setColor(QPalette::Inactive, role, colors.color(QPalette::Active, role));
  }
  edit_.setPalette(colors);
}

void LessonPane::Show(std::string_view text, std::size_t marked) {
  if (text == shown_ && marked == marked_) return;
  const std::size_t same = text.starts_with(shown_)
                               ? shown_.size()
                               : std::ranges::mismatch(text, shown_).in1 - text.begin();
  QTextCursor changed = SelectEnd(*edit_.document(), shown_, shown_.size() - same);
  changed.removeSelectedText();
  changed.insertText(PaneText(text.substr(same)));
  shown_.replace(same, shown_.npos, text.substr(same));
  marked_ = marked;
  edit_.setTextCursor(SelectEnd(*edit_.document(), shown_, marked));
  edit_.ensureCursorVisible();
}

}  // namespace quorvex
