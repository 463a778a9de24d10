#pragma once

#include <QRect>
#include <QString>

#include "spelling/field_words.h"

class QLineEdit;
class QPlainTextEdit;
class QWidget;

namespace quorvex {

/// A field of one line or of several, which Qt gives no common interface. All changes can be
/// undone.
class TextField {
 public:
  explicit TextField(QWidget& field);

  QWidget& widget() const { return field_; }
  /// What the text is painted on.
  QWidget& surface() const;
  bool IsOneLine() const { return line_ != nullptr; }
  bool IsReadOnly() const;

  QString text() const;
  /// Without a length it is the caret.
  WordRange selection() const;
  void Select(WordRange range);
  /// Puts text in the place of the selection.
  void Insert(const QString& text);
  void Replace(WordRange range, const QString& text);
  void ReplaceAll(const QString& text);
  /// A slot that both kinds have: "undo", "cut", "copy", "paste", "selectAll".
  void Call(const char* slot);

  /// Where the caret would stand on the surface.
  QRect CaretAt(int place) const;

 private:
  QWidget& field_;
  QLineEdit* line_;
  QPlainTextEdit* memo_;
};

}  // namespace quorvex
