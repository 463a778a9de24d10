#include "windows/jobs/wizards_part.h"

#include "command_ids.h"
#include "windows/editor/editor_commands.h"
#include "windows/frame/main_frame.h"
#include "windows/jobs/backup/backup_wizard.h"
#include "windows/jobs/backup/restore_wizard.h"
#include "windows/jobs/reports/auto_index_dialog.h"
#include "windows/jobs/reports/timekeeper_wizard.h"
#include "windows/jobs/setup/document_wizard.h"

namespace quorvex {

void AddWizardsPart(CMainFrame& frame) {
  frame.commands().On(cmd::kBackup, [&frame] { RunDialog(CWizBackup(&frame)); });
  frame.commands().On(cmd::kRestore, [&frame] { RunDialog(CWizRestore(&frame)); }).ClosesWindows();
  frame.commands().On(cmd::kDocumentWizard, [&frame] { RunDialog(CWizDocument(frame)); });
  EditorCommands editor(frame);
  editor.OnView(cmd::kIndex, MakeAutomaticIndex);
  editor.OnView(cmd::kTimekeeper,
                [](CEngView& view) { RunDialog(CWizTimekeeper(view.edit(), &view)); });
}

}  // namespace quorvex
