#pragma once

#include <QBasicTimer>
#include <QColor>
#include <QPlainTextEdit>
#include <deque>

namespace quorvex {

/// Coloured lines, wrapped between words. The newest one is always brought into sight.
class CLogMessageBox : public QPlainTextEdit {
 public:
  explicit CLogMessageBox(QWidget* parent = nullptr);

  /// "prefix: text", or the text alone. It appears a moment later: others decide how many lines
  /// come, and laying one out takes longer than to receive it.
  void AddMessage(const QString& prefix, const QString& text, const QColor& color);
  /// As large as its dialog makes it.
  QSize sizeHint() const override { return minimumSizeHint(); }

 protected:
  void resizeEvent(QResizeEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  struct Line {
    QString text;
    QColor color;
  };

  void AddLine(const Line& line);
  void ScrollToEnd();

  std::deque<Line> waiting_;
  QBasicTimer adding_;
};

}  // namespace quorvex
