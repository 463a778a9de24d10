#pragma once

#include <QRect>
#include <QString>

#include "spelling/field_words.h"

class QLineEdit;
class QPlainTextEdit;
class QWidget;

namespace quorvex {

/// One interface for fields with one line (QLineEdit) and with several (QPlainTextEdit), which have
/// none in common. All changes can be undone.
class TextField {
 public:
  explicit TextField(QWidget& field);

  QWidget& widget() const { return field_; }
  /// The widget on which the text is painted.
  QWidget& surface() const;
  bool IsOneLine() const { return line_ != nullptr; }
  bool IsReadOnly() const;

  QString text() const;
  /// The selected range. If nothing is selected, its length is 0 and it starts at the caret.
  WordRange selection() const;
  void Select(WordRange range);
  /// Replaces the selection by this text.
  void Insert(const QString& text);
  void Replace(WordRange range, const QString& text);
  void ReplaceAll(const QString& text);
  /// Calls a slot that both kinds of field have: "undo", "cut", "copy", "paste" or "selectAll".
  void Call(const char* slot);

  /// The area of the caret at a place in the text, in coordinates of surface().
  QRect CaretAt(int place) const;

 private:
  QWidget& field_;
  QLineEdit* line_;
  QPlainTextEdit* memo_;
};

}  // namespace quorvex
