#include "windows/jobs/wizards_part.h"

#include "command_ids.h"
#include "windows/frame/main_frame.h"
#include "windows/jobs/backup/backup_wizard.h"
#include "windows/jobs/backup/restore_wizard.h"

namespace quorvex {

void AddWizardsPart(CMainFrame& frame) {
  frame.commands().On(cmd::kBackup, [&frame] { RunDialog(CWizBackup(&frame)); });
  frame.commands().On(cmd::kRestore, [&frame] { RunDialog(CWizRestore(&frame)); }).ClosesWindows();
}

}  // namespace quorvex
