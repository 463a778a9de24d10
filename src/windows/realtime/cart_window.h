#pragma once

#include <QBasicTimer>
#include <QWidget>
#include <memory>
#include <optional>

#include "realtime/cart_lines.h"
#include "realtime/output_host.h"

namespace quorvex {

class CMainFrame;

/// Live text in large type for somebody who reads along. The window has no frame and never takes
/// the keyboard. The mouse moves it, resizes it at its lower right corner, and opens its settings
/// with the right button. It can only be closed by its output.
class CCartWnd : public QWidget, public TextWindow {
 public:
  explicit CCartWnd(CUserSet& user);

  void AddText(std::u16string_view text) override;
  void EraseChar() override;
  void EndLine() override;
  void Clear() override;
  void HideWord(const RedactedWord& word) override;

  /// Applies font and line spacing from the settings.
  void LoadFont();

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void timerEvent(QTimerEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  struct Drag {
    bool resizes;
    QPoint from;  ///< screen coordinates
    QRect window;
  };

  int GetRowHeight() const;
  void EditSettings();
  void KeepPlace() const;

  CUserSet& user_;
  CartLines lines_;
  std::optional<Drag> drag_;
  int frames_left_ = 0;  ///< frames until the rows have finished sliding up
  QBasicTimer slide_;
};

std::unique_ptr<TextWindow> OpenCartWindow(CMainFrame& frame, CUserSet& user);

}  // namespace quorvex
