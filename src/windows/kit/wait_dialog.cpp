#include "windows/kit/wait_dialog.h"

#include <QCoreApplication>
#include <QProgressBar>
#include <QPushButton>
#include <algorithm>

#include "core/resources.h"
#include "core/text/strings.h"
#include "dialog_ids/kit.h"
#include "string_ids/core.h"
#include "windows/kit/qt_text.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {
namespace {

using namespace dlg::wait;

constexpr int kSteps = 1000;
constexpr int kPaintEvery = 50;  // milliseconds
constexpr int kShownAfter = 200;

}  // namespace

CWaitDlg::CWaitDlg(int caption_id, int text_id, bool can_cancel, QWidget* parent)
    : CDialogExt(dlg::kWait, parent), can_cancel_(can_cancel) {
  SetText(kTitle, FromQt(ResourceText(caption_id)));
  SetText(kText, FromQt(ResourceText(text_id)));
  SetRange(0, 0);
  ShowControl(dlg::kCancel, can_cancel);
  // The Cancel button never has the keyboard: a key that was meant for the window below would end
  // the work.
  Control<QPushButton>(dlg::kCancel).setAutoDefault(false);
  Control<QPushButton>(dlg::kCancel).setFocusPolicy(Qt::NoFocus);
  setWindowModality(Qt::ApplicationModal);
  since_begun_.start();
}

void CWaitDlg::SetRange(std::int64_t low, std::int64_t high) {
  low_ = low;
  high_ = high;
  // Without a range the bar only shows that something is going on.
  Control<QProgressBar>(kBar).setRange(0, low < high ? kSteps : 0);
  Control<QProgressBar>(kBar).setTextVisible(low < high);
}

bool CWaitDlg::Advance(std::int64_t position, std::string_view text) {
  if (!isVisible()) {
    if (since_begun_.elapsed() < kShownAfter) return true;
    Appear();
  }
  if (since_painted_.isValid() && since_painted_.elapsed() < kPaintEvery) return !cancelled_;
  if (low_ < high_) {
    const double done = static_cast<double>(position - low_) / static_cast<double>(high_ - low_);
    SetNumber(kBar, static_cast<int>(std::clamp(done, 0.0, 1.0) * kSteps));
    std::string status = TrimBlanks(LoadResString(str::kProcessing)) + " ";
    if (!text.empty()) status += std::string(text) + " ";
    SetText(kStatus, status + IntToString(position));
  }
  Paint();
  return !cancelled_;
}

/// Before the window is shown, waiting events are processed, so that the window below still hears
/// that it has become active. Blocked by this one it would miss that, and would think that it is
/// inactive afterwards.
void CWaitDlg::Appear() {
  {
    PumpRest rest;
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
  }
  show();
}

void CWaitDlg::Paint() {
  if (can_cancel_) {
    QCoreApplication::processEvents();
  } else {
    // The loop relies on nothing else changing its data, so only painting is allowed.
    PumpRest rest;
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
  }
  since_painted_.start();
}

void CWaitDlg::reject() { cancelled_ |= can_cancel_; }

}  // namespace quorvex
