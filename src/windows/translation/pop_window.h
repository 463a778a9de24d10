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

  /// `place` is the text's top left corner on the screen. An empty text hides the window.
  void ShowText(std::string_view text, QPoint place);

  /// Wider lines wrap; 0: none do.
  void SetMaximumTextWidth(int pixels) { maximum_width_ = pixels; }
  int GetLineHeight() const { return fontMetrics().lineSpacing(); }
  /// Counted in the text that was given, however it was wrapped; -1 without a text.
  int LineAt(int y) const;
  const QStringList& lines() const { return lines_; }

 signals:
  void LineClicked(int line);

 protected:
  static constexpr int kMargin = 4;

  /// Meanwhile it stays as it is.
  virtual bool IsDragged() const { return false; }

  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  QSize MeasureLine(const QString& line) const;

  QStringList lines_;
  int maximum_width_ = 0;
};

}  // namespace quorvex
