#pragma once

#include <QWidget>
#include <string_view>

namespace quorvex {

/// A few lines of text near where the user works. It never takes the keyboard.
///
///   CPopWnd* list = new CPopWnd(window);
///   list->ShowText("&1: snow\r\n&2: know", below_the_caret);
///
/// "&" underlines the next letter. Lines that begin with "{1}" or "{2}" have the colours of
/// reminders and of requested briefs.
class CPopWnd : public QWidget {
  Q_OBJECT

 public:
  explicit CPopWnd(QWidget* owner);

  /// Shows a text. `place` is its top left corner in screen coordinates. An empty text hides the
  /// window.
  void ShowText(std::string_view text, QPoint place);

  /// Sets the width beyond which lines are wrapped; 0 means never.
  void SetMaximumTextWidth(int pixels) { maximum_width_ = pixels; }
  int GetLineHeight() const { return fontMetrics().lineSpacing(); }
  /// The number of the line at this height, counted in the text as it was given and not as it is
  /// wrapped. -1 when there is no text.
  int LineAt(int y) const;
  const QStringList& lines() const { return lines_; }

 signals:
  void LineClicked(int line);

 protected:
  static constexpr int kMargin = 4;

  /// While this returns true, the window doesn't change.
  virtual bool IsDragged() const { return false; }

  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  QSize MeasureLine(const QString& line) const;

  QStringList lines_;
  int maximum_width_ = 0;
};

}  // namespace quorvex
