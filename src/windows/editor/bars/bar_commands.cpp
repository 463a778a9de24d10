#include "windows/editor/bars/bar_commands.h"

#include "command_ids.h"
#include "windows/editor/bars/info_bar.h"
#include "windows/editor/bars/view_toggles_dialog.h"
#include "windows/editor/editor_commands.h"

namespace quorvex {

void AddBars(CMainFrame& frame) {
  AddInfoBar(frame);
  frame.commands().On(cmd::kViewToggles, [&frame] { RunDialog(CToggleViewDlg(frame, &frame)); });
}

}  // namespace quorvex
