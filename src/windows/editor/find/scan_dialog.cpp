#include "windows/editor/find/scan_dialog.h"

#include "command_ids.h"
#include "dialog_ids/edit_commands.h"
#include "document/search/search_scan.h"
#include "windows/kit/plain_mnemonics.h"

namespace quorvex {

using namespace dlg::scan_for;

CScanDlg::CScanDlg(int flags, QWidget* parent)
    : CDialogExt(dlg::kScanFor, parent), flags(flags & (kScanFields - 1)) {
  SetCaptionIcon(cmd::kNextScan);
  TakePlainMnemonics(*this);
  // The boxes stand in the order of TextRunType.
  for (int id = kTranslated; id <= kAutomatic; ++id)
    BindFlag(id, this->flags, 1 << (id - kTranslated));
  OnClick(kDeselect, [this] {
    for (int id = kTranslated; id <= kAutomatic; ++id) SetChecked(id, false);
  });
}

}  // namespace quorvex
