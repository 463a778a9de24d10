#include "windows/editor/spelling/spell_dialog.h"

#include <QApplication>
#include <QPointer>

#include "core/prompts.h"
#include "dialog_ids/spelling.h"
#include "editor/spelling/spelling_check.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/info_display.h"
#include "windows/frame/window_hold.h"

namespace quorvex {

using namespace dlg::spell_check;

namespace {

// All in milliseconds.
constexpr int kSlowestRate = 500;
constexpr int kRateStep = 50;
constexpr int kTimeToSeeCorrection = 1000;
constexpr int kWaitForUser = 100;

/// Whether a question or a menu is open, over which no fault must come up.
bool IsUserBusy() {
  return QApplication::activeModalWidget() || QApplication::activePopupWidget() ||
         GetMainFrame()->router().IsRunning();
}

}  // namespace

CSpellDlg::CSpellDlg(CEngChildFrame& window) : CheckingDialog(dlg::kSpellCheck, window) {
  setAttribute(Qt::WA_ShowWithoutActivating);
  next_step_.setSingleShot(true);
  connect(&next_step_, &QTimer::timeout, this, &CSpellDlg::OnRunCheck);
  OnClick(kPause, [this] { OnPause(); });
  OnUserChange(kSpeed, [this] {
    GetUserSet().settings.edit.read_rate = kSlowestRate - GetNumber(kSpeed) * kRateStep;
  });
  const InfoDisplay* const bar = FindService<InfoDisplay>();
  const QRect free = bar ? bar->GetPlace() : QRect();  // usually empty in its lower part
  move(free.isEmpty() ? window.mapToGlobal(QPoint())
                      : free.topLeft() + QPoint(0, free.height() / 3));
}

SpellingCheck& CSpellDlg::check() const { return edit().Get<SpellingCheck>(); }

void CSpellDlg::Start() {
  check().Begin();
  SetChecked(kPause, false);
  SetNumber(kSpeed, (kSlowestRate - edit().settings().read_rate) / kRateStep);
  show();
  next_step_.start(0);
}

void CSpellDlg::OnRunCheck() {
  if (!HasView() || !isVisible() || IsChecked(kPause)) return;
  if (IsUserBusy()) return next_step_.start(kWaitForUser);
  if (check().IsDone()) {
    reject();
    ShowAlert(str::kSpellingCheckComplete);
  } else if (const std::optional<Fault> fault = check().CheckSpelling()) {
    DealWith(*fault);
  } else {
    if (edit().settings().read_along) UncoverCaret();
    next_step_.start(edit().settings().read_along ? std::max(0, edit().settings().read_rate) : 0);
  }
}

void CSpellDlg::DealWith(const Fault& fault) {
  const WindowHold hold(&transcript_window(), WindowHold::Claim::kOwnCommand);
  const QPointer alive(this);
  const auto goes_on = [&] { return alive && HasView() && isVisible(); };
  ActivateView();
  UncoverCaret();
  const std::optional<SpellChoice> choice = AskAboutFault(transcript_window(), fault);
  if (!goes_on()) return;
  if (!choice) return reject();
  if (choice->action == SpellAction::kPause) {
    SetChecked(kPause);
    return OnPause();
  }
  if (!ChangesText(choice->action)) {
    const bool is_learned = choice->action != SpellAction::kIgnore;
    if (is_learned && fault.kind == FaultKind::kSpelling) check().Accept(fault.text);
    return next_step_.start(0);
  }
  ActivateView();
  const bool is_done = CarryOut(edit(), fault, *choice);
  if (!goes_on()) return;
  if (is_done) check().GoOnAtCursor();
  next_step_.start(kTimeToSeeCorrection);
}

/// If the window covers the line of the caret, moves it to the upper or lower left corner,
/// whichever is away from the line.
void CSpellDlg::UncoverCaret() {
  constexpr int kTitleBar = 40;  // pixels; a window that was just shown doesn't know it yet
  const QRect line = transcript_window().GetCaretLine();
  if (!frameGeometry().adjusted(0, 0, 0, kTitleBar).intersects(line)) return;
  const QRect text(view().mapToGlobal(QPoint()), view().size());
  const bool is_high = line.center().y() < text.center().y();
  move(text.left(), is_high ? text.bottom() - frameGeometry().height() : text.top());
}

void CSpellDlg::TogglePause() {
  SetChecked(kPause, !IsChecked(kPause));
  OnPause();
}

void CSpellDlg::OnPause() {
  if (IsChecked(kPause)) {
    next_step_.stop();
    check().Halt();
  } else {
    check().Resume();
    next_step_.start(0);
  }
  ReturnKeyboard();
}

void CSpellDlg::reject() {
  next_step_.stop();
  CDialogExt::reject();
  if (!HasView()) return;
  check().Halt();
  ReturnKeyboard();
}

void CSpellDlg::ReturnKeyboard() {
  GetMainFrame()->activateWindow();
  if (ChildFrame* active = GetMainFrame()->windows().active()) {
    GetMainFrame()->windows().Activate(*active);
  }
}

}  // namespace quorvex
