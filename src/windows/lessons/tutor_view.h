#pragma once

#include <QTimer>
#include <cstdint>
#include <functional>

#include "windows/kit/dialog_ext.h"
#include "windows/lessons/lesson_pane.h"

namespace quorvex {

class CStenoKeyLayoutDlg;
class LessonSession;

/// The lesson player: the lesson's text and steno, below them the student's, and a keyboard at the
/// bottom. It shows a LessonSession and calls it at the lesson's pace.
class CTutorView : public CDialogExt {
 public:
  /// The value of `result()` when the user wants another lesson.
  static constexpr int kOpenLesson = -50;

  CTutorView(LessonSession& session, QWidget* parent);
  ~CTutorView() override;

  void SetLessonName(const QString& name);
  /// Sets the pace, in items a minute.
  void SetPace(std::uint32_t speed);

  /// Plays the lesson's audio from its beginning, or stops it.
  std::function<void(bool on)> set_audio = [](bool) {};

  /// Stops the lesson and shows its score. The player stays open.
  void accept() override;
  void done(int result) override;

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  void Start();
  void OnClockTick();
  void OnItemDue();
  void ShowBoard();
  void ShowKeyboard();
  void KeepKeyboardPlace();

  LessonSession& session_;
  QString lesson_name_;
  LessonPane lesson_text_;
  LessonPane lesson_steno_;
  LessonPane student_text_;
  LessonPane student_steno_;
  CStenoKeyLayoutDlg* keyboard_ = nullptr;
  QTimer clock_timer_;
  QTimer item_timer_;
};

}  // namespace quorvex
