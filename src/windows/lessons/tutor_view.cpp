#include "windows/lessons/tutor_view.h"

#include <QPlainTextEdit>

#include "command_ids.h"
#include "dialog_ids/lessons.h"
#include "lessons/lesson_session.h"
#include "settings/user_set.h"
#include "windows/lessons/score_dialog.h"
#include "windows/writers/strokes/steno_key_layout_dialog.h"

namespace quorvex {

using namespace dlg::lesson_player;

namespace {

constexpr std::chrono::milliseconds kClockTick{100};

QFont PaneFont() {
  constexpr int kHeight = 17;
  QFont font("Courier New");
  font.setStyleHint(QFont::Monospace);
  font.setPixelSize(kHeight);
  font.setBold(true);
  return font;
}

}  // namespace

CTutorView::CTutorView(LessonSession& session, QWidget* parent)
    : CDialogExt(dlg::kLessonPlayer, parent),
      session_(session),
      lesson_text_(Control<QPlainTextEdit>(kLessonText)),
      lesson_steno_(Control<QPlainTextEdit>(kLessonSteno)),
      student_text_(Control<QPlainTextEdit>(kStudentText)),
      student_steno_(Control<QPlainTextEdit>(kStudentSteno)) {
  const LessonOptions& options = session_.board().options;
  SetCaptionIcon(cmd::kLesson);
  ShowControl(kLessonText, options.HasTextPane());
  ShowControl(kLessonSteno, options.HasStenoPane());
  ShowControl(kLesson, options.HasTextPane() || options.HasStenoPane());
  for (const int pane : {kLessonText, kLessonSteno, kStudentText, kStudentSteno}) {
    Control<QPlainTextEdit>(pane).document()->setDefaultFont(PaneFont());
  }
  if (options.kind() != LessonKind::kFixed) SetPace(options.speed);

  OnClick(kStart, [this] { Start(); });
  OnClick(kOpen, [this] { done(kOpenLesson); });
  OnClick(kNext, [this] {
    session_.SkipItem();
    ShowBoard();
  });
  connect(&clock_timer_, &QTimer::timeout, this, &CTutorView::OnClockTick);
  connect(&item_timer_, &QTimer::timeout, this, &CTutorView::OnItemDue);
  item_timer_.setTimerType(Qt::PreciseTimer);
  session_.on_written = [this] { ShowBoard(); };
  FocusControl(kStart);
}

CTutorView::~CTutorView() { session_.on_written = {}; }

void CTutorView::SetLessonName(const QString& name) {
  lesson_name_ = name;
  setWindowTitle(caption() + " -> " + name);
}

void CTutorView::SetPace(std::uint32_t speed) { item_timer_.setInterval(GetItemInterval(speed)); }

void CTutorView::showEvent(QShowEvent* event) {
  CDialogExt::showEvent(event);
  if (keyboard_ != nullptr || !session_.board().options.showKeyboard) return;
  keyboard_ = new CStenoKeyLayoutDlg(this);
  keyboard_->SetReadOnly(true);
  if (!saved_layout().anchored) keyboard_->CenterWithOwner();
  // Queued, since the keyboard is placed beside the player, which has no place yet.
  QTimer::singleShot(0, this, &CTutorView::ShowKeyboard);
}

void CTutorView::ShowKeyboard() {
  if (!isVisible()) return;
  const WindowRect& kept = GetUserSet().settings.display.tutor;
  keyboard_->Create({kept.left, kept.top, kept.right - kept.left, kept.bottom - kept.top});
}

void CTutorView::KeepKeyboardPlace() {
  if (keyboard_ == nullptr || !keyboard_->isVisible()) return;
  const QRect place = keyboard_->geometry();
  GetUserSet().settings.display.tutor = {place.left(), place.top(), place.right() + 1,
                                         place.bottom() + 1};
}

void CTutorView::Start() {
  session_.Start();
  set_audio(true);
  ShowBoard();
  clock_timer_.start(kClockTick);
  if (session_.board().options.kind() != LessonKind::kFixed) item_timer_.start();
}

void CTutorView::OnClockTick() {
  if (session_.IsOver()) return accept();
  SetText(kStopTime, session_.GetStopText());
}

void CTutorView::OnItemDue() {
  if (!session_.OnItemDue()) item_timer_.stop();
  ShowBoard();
}

void CTutorView::ShowBoard() {
  const LessonBoard& board = session_.board();
  lesson_text_.Show(board.lessonText, board.running ? board.current_text : 0);
  lesson_steno_.Show(board.lessonSteno, board.running ? board.current_steno : 0);
  student_text_.Show(board.studentText);
  student_steno_.Show(board.studentSteno);
  SetText(kStartTime, session_.GetStartText());
  SetText(kStopTime, session_.GetStopText());
  if (keyboard_ == nullptr) return;
  keyboard_->SetExpectedStroke({.layout = board.layout, .keys = board.expected});
  keyboard_->SetPressedStroke({.layout = board.layout, .keys = board.pressed});
  keyboard_->UpdateKeyButtons();
}

void CTutorView::accept() {
  clock_timer_.stop();
  item_timer_.stop();
  set_audio(false);
  KeepKeyboardPlace();
  const LessonScore& score = session_.Stop();
  ShowBoard();
  RunDialog(CScoreDlg(score, session_.totalWords(), lesson_name_, this));
}

void CTutorView::done(int result) {
  clock_timer_.stop();
  item_timer_.stop();
  KeepKeyboardPlace();
  CDialogExt::done(result);
}

}  // namespace quorvex
