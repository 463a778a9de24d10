#pragma once

#include <utility>

#include "settings/values/window_places.h"
#include "windows/frame/child_frame.h"

namespace quorvex {

class CEngView;
class EditSession;
class SplitText;

/// The window of a transcript. Commands come from EditorCommands, bars from
/// CMainFrame::AddWindowBar; a bar follows `PlaceChanged` and asks `edit()` anew each time, since a
/// split window has two sessions.
class CEngChildFrame : public ChildFrame {
  Q_OBJECT

 public:
  explicit CEngChildFrame(DocumentLease document);
  ~CEngChildFrame() override;

  CEngView& active_view() const;
  /// The edit session of the view that has the keyboard, or had it last.
  EditSession& edit() const;
  /// The line of the page's box for which the menu was opened; -1 if it was opened for something
  /// else.
  int box_line() const { return box_line_; }
  /// As box_line(), for a command of that menu. Afterwards no line is chosen any more.
  int TakeBoxLine() { return std::exchange(box_line_, -1); }

  QRect GetFreeArea() const override;
  bool IsTypingText() const override;
  void FollowTranslation() override;
  void SplitForRealtime(int percent) override;
  void KeepPlaceOfTranslations() override { is_translation_ = true; }
  void ShowScrollBars(bool shown) override;

 signals:
  /// The cursor, the text or the visible part of it may have changed.
  void PlaceChanged();

 protected:
  bool MayClose() override;
  void ReleaseDocument() override;
  void showEvent(QShowEvent* event) override;

 private:
  void ShowMenu(CEngView& view, const QPoint& screen_place, int box_line);
  void ShowPlace();
  WindowPlacement& saved_place() const;

  SplitText* text_;
  int box_line_ = -1;
  bool is_translation_ = false;
  bool was_shown_ = false;
};

}  // namespace quorvex
