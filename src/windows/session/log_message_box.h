#pragma once

#include <QBasicTimer>
#include <QColor>
#include <QPlainTextEdit>
#include <deque>

namespace quorvex {

/// Shows coloured lines, wrapped between words. It always scrolls to the newest one.
class CLogMessageBox : public QPlainTextEdit {
 public:
  explicit CLogMessageBox(QWidget* parent = nullptr);

  /// Adds "prefix: text", or only the text without a prefix. It is shown a moment later: other
  /// people decide how many lines come, and showing a line takes longer than receiving it.
  void AddMessage(const QString& prefix, const QString& text, const QColor& color);
  /// The box has no preferred size of its own; its dialog decides.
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
