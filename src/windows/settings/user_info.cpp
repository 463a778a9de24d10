#include "windows/settings/user_info.h"

#include <QShowEvent>

#include "dialog_ids/settings.h"
#include "windows/settings/format/document_page.h"
#include "windows/settings/format/paragraphs_page.h"
#include "windows/settings/pages/display_page.h"
#include "windows/settings/pages/edit_page.h"
#include "windows/settings/pages/input_page.h"
#include "windows/settings/pages/numbers_page.h"
#include "windows/settings/pages/programming_page.h"
#include "windows/settings/pages/realtime_page.h"
#include "windows/settings/pages/translate_page.h"
#include "windows/settings/user/user_page.h"

namespace quorvex {

CUserInfo::CUserInfo(const SheetContext& context, SettingsPage start_page, QWidget* parent)
    : DialogSheet(dlg::kUserSettings, dlg::user_settings::kPages, parent),
      placement_(context.user.session.settings_sheet) {
  AddPage<CUDataDlg>(context);
  AddPage<CPghSetDlg>(context);
  AddPage<CUDocDlg>(context);
  AddPage<CUEditDlg>(context);
  AddPage<CUDispDlg>(context, context.user.settings.display.scheme);
  AddPage<CUInputDlg>(context);
  AddPage<CURealDlg>(context);
  AddPage<CUTranDlg>(context);
  AddPage<CUNumDlg>(context);
  AddPage<CUAdvancedDlg>(context);
  SetActivePage(static_cast<int>(start_page));
  if (placement_.length != 0) move(placement_.left, placement_.top);
}

void CUserInfo::showEvent(QShowEvent* event) {
  DialogSheet::showEvent(event);
  if (event->spontaneous()) return;
  QWidget* const page = active_page();
  for (QWidget* next = page->nextInFocusChain(); next != page; next = next->nextInFocusChain()) {
    const bool takes_keys = (next->focusPolicy() & Qt::TabFocus) && next->isEnabled();
    if (takes_keys && page->isAncestorOf(next) && next->isVisibleTo(page)) {
      return next->setFocus(Qt::TabFocusReason);
    }
  }
}

void CUserInfo::moveEvent(QMoveEvent* event) {
  DialogSheet::moveEvent(event);
  // Only moves by the user are stored. The dialog is placed for the first time before it is active.
  if (isActiveWindow()) placement_ = {.length = sizeof placement_, .left = x(), .top = y()};
}

}  // namespace quorvex
