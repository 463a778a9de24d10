#include "windows/frame/notices.h"

#include <QLabel>

#include "windows/frame/child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/alert_dialog.h"

namespace quorvex {

void Notices::Show(int kind, const AlertText& alert, bool takes_keyboard) {
  QPointer<QWidget>& notice = open_[kind];
  if (notice) notice->close();
  auto* const box = new CAlertDlg(0, alert, Buttons::kOk, &frame_);
  // Part of the message may come from other people, so it isn't taken for HTML.
  for (QLabel* const label : box->findChildren<QLabel*>()) label->setTextFormat(Qt::PlainText);
  if (const ChildFrame* const window = frame_.windows().active()) {
    box->KeepClearOf(window->GetCaretLine());
  }
  box->setAttribute(Qt::WA_DeleteOnClose);
  box->setAttribute(Qt::WA_ShowWithoutActivating, !takes_keyboard);
  box->setModal(false);
  box->show();
  notice = box;
}

}  // namespace quorvex
