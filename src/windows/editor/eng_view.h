#pragma once

#include <QAbstractScrollArea>
#include <QBasicTimer>
#include <QPixmap>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "document/model/document_links.h"
#include "editor/edit_session.h"
#include "editor/spelling/job_words.h"
#include "layout/lines/spelling_marks.h"
#include "layout/pages/box_lines.h"
#include "windows/editor/text_screen.h"
#include "windows/layout/page_painter.h"

namespace quorvex {

/// A transcript as it is read and edited. The view shows the pages around the cursor of an edit
/// session and hands keys and clicks to it; commands reach it through EditorCommands. While live
/// text arrives it stays at the end, unless the user has gone elsewhere.
class CEngView : public QAbstractScrollArea, private DocumentObserver, private EditWindow {
  Q_OBJECT

 public:
  explicit CEngView(CEngDoc& document, QWidget* parent = nullptr);
  ~CEngView() override;

  /// Must be called before the document is destroyed. The view can't be used afterwards.
  void ReleaseDocument();

  EditSession& edit() { return *edit_; }
  TextScreen& screen() { return *screen_; }

  /// Scrolls to the end and keeps it in sight from now on.
  void FollowEnd();
  void SetScheme(const ColorScheme& scheme);
  /// Wide enough for a page.
  QSize sizeHint() const override;
  /// Where the caret is, in pixels of the viewport; nothing when it can't be seen.
  std::optional<QRect> GetCaretArea();
  /// The area to the right of the page's box, in screen coordinates. Small windows open there.
  QRect GetFreeArea() const;
  /// The cursor's page, line, column and time, for the status bar.
  QString DescribePlace();
  /// What the last command has told; empty once the user has gone on.
  const std::string& message() const { return message_; }

 signals:
  void GotKeyboard();
  /// The cursor has moved, or the text around it has changed.
  void PlaceChanged();
  /// Asks for a context menu: for the text at the cursor if `box_line` is -1, otherwise for that
  /// line of the page's box.
  void MenuWanted(const QPoint& screen_place, int box_line);

 protected:
  bool event(QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void timerEvent(QTimerEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void inputMethodEvent(QInputMethodEvent* event) override;
  QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  // DocumentObserver
  void OnDocumentChanged(UpdateHint hint, const CDocHandle* at) override;

  // EditWindow
  void ShowCursor(ScrollWish scroll) override;
  std::optional<CDocHandle> GetFirstLine() override;
  std::optional<CDocHandle> GetLastLine() override;
  int CountLines() override { return screen_->CountLines(); }
  bool IsHidden(const CDocHandle& at) override { return screen_->IsHidden(at); }
  void Beep() override;
  void ShowMessage(std::string_view text) override;
  void PostCommand(int id) override;
  void OpenFile(const std::filesystem::path& file) override;

  // Showing
  void AskForRefresh();
  void OpenJobWords();
  void Refresh();
  QRegion FindMarkedArea();
  std::vector<ScreenMarks::User> FindOtherUsers();
  void ShowPendingText();
  void UpdateScrollBars();
  void Scroll(const std::function<void()>& scroll);
  void ScrollToCursor(ScrollWish scroll);
  void PaintPages(QPainter& painter, const QRect& area);
  void PaintMarks(QPainter& painter, const ColorScheme& colors);

  // Live text
  bool MayFollow() const;
  bool IsAtWork() const;
  void StayAtEnd();
  bool StopOnError();
  void TakeBackLastScroll();

  // Caret
  int GetRoomBelow() const;
  void ShowCaret();
  void ShowCaretColumn();
  void ShowLiveColumn();
  void ShowWholeLines();
  bool IsCaretVisible() const;

  // Keyboard
  void TypeText(const QString& text);

  // Mouse
  std::optional<CDocHandle> FindPosition(QPointF pixel);
  void Click(QPointF pixel, bool extend);
  void DragTo(QPointF pixel);
  void ScrollByUser(int lines);
  void NoteScrolling(bool up);

  std::unique_ptr<TextScreen> screen_;
  std::unique_ptr<EditSession> edit_;
  PagePictures pictures_;
  SpellingMarks speller_;
  JobWords job_words_;

  bool follows_ = false;       ///< the view stays at the end of live text
  bool was_at_end_ = false;    ///< whether the cursor was at the end before the last text came
  bool is_new_ = true;         ///< the user hasn't moved the cursor or the text yet
  bool has_new_size_ = false;  ///< the page may move sideways to show whole lines
  std::chrono::steady_clock::time_point last_use_;
  /// Until then the user is reading elsewhere after scrolling, and live text doesn't move the view.
  std::chrono::steady_clock::time_point reads_until_;
  bool live_text_came_ = false;
  /// What was shown before live text has moved the page last, and when it did.
  std::optional<TextScreen::Scroll> scrolled_from_;
  std::chrono::steady_clock::time_point scroll_time_;
  std::string message_;
  bool refresh_asked_ = false;
  bool sets_scroll_bars_ = false;

  QRect caret_;  ///< where the caret was painted last
  bool caret_on_ = true;
  QBasicTimer blink_;
  QRegion marked_;  ///< where the block was painted last
  std::vector<ScreenMarks::User> users_;

  bool uses_mouse_ = false;
  QBasicTimer drag_scroll_;
  std::optional<HeldBoxLine> held_line_;
  QPoint held_place_;
  int wheel_ = 0;  ///< what the wheel has turned since the last notch

  // Smooth scrolling: a picture of the old text slides away while the new text slides in.
  QPixmap slide_picture_;
  int slide_distance_ = 0;
  int slide_frame_ = 0;
  QBasicTimer slide_;
};

}  // namespace quorvex
