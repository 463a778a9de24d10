#pragma once

#include <QColor>
#include <QPlainTextEdit>

namespace quorvex {

/// Coloured lines, wrapped between words. The newest one is always brought into sight.
class CLogMessageBox : public QPlainTextEdit {
 public:
  explicit CLogMessageBox(QWidget* parent = nullptr);

  /// "prefix: text", or the text alone.
  void AddMessage(const QString& prefix, const QString& text, const QColor& color);

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  void ScrollToEnd();
};

}  // namespace quorvex
