#include "windows/spelling/fields/text_field.h"

#include <QLineEdit>
#include <QPlainTextEdit>

namespace quorvex {

TextField::TextField(QWidget& field)
    : field_(field),
      line_(dynamic_cast<QLineEdit*>(&field)),
      memo_(dynamic_cast<QPlainTextEdit*>(&field)) {}

QWidget& TextField::surface() const { return line_ ? field_ : *memo_->viewport(); }
bool TextField::IsReadOnly() const { return line_ ? line_->isReadOnly() : memo_->isReadOnly(); }
QString TextField::text() const { return line_ ? line_->text() : memo_->toPlainText(); }

WordRange TextField::selection() const {
  if (memo_) {
    const QTextCursor cursor = memo_->textCursor();
    return {cursor.selectionStart(), cursor.selectionEnd() - cursor.selectionStart()};
  }
  if (!line_->hasSelectedText()) return {line_->cursorPosition(), 0};
  return {line_->selectionStart(), line_->selectionLength()};
}

void TextField::Select(WordRange range) {
  if (line_) {
    line_->setCursorPosition(range.start);
    if (range.length > 0) line_->setSelection(range.start, range.length);
    return;
  }
  QTextCursor cursor = memo_->textCursor();
  cursor.setPosition(range.start);
  cursor.setPosition(range.start + range.length, QTextCursor::KeepAnchor);
  memo_->setTextCursor(cursor);
}

void TextField::Insert(const QString& text) {
  line_ ? line_->insert(text) : memo_->insertPlainText(text);
}

void TextField::Replace(WordRange range, const QString& text) {
  Select(range);
  Insert(text);
}

void TextField::ReplaceAll(const QString& new_text) {
  Replace({0, static_cast<int>(text().size())}, new_text);
}

void TextField::Call(const char* slot) { QMetaObject::invokeMethod(&field_, slot); }

QRect TextField::CaretAt(int place) const {
  QRect caret;
  if (memo_) {
    QTextCursor cursor(memo_->document());
    cursor.setPosition(place);
    caret = memo_->cursorRect(cursor);
  } else {
    const auto width_up_to = [this](int end) {
      return line_->fontMetrics().horizontalAdvance(line_->text().left(end));
    };
    caret = line_->inputMethodQuery(Qt::ImCursorRectangle).toRect();
    caret.translate(width_up_to(place) - width_up_to(line_->cursorPosition()), 0);
  }
  return {caret.center().x(), caret.top(), 1, caret.height()};
}

}  // namespace quorvex
