#include "windows/layout/layout_part.h"

#include "command_ids.h"
#include "jobs/delivery/export_notice.h"
#include "layout/exports/ascii_file.h"
#include "layout/exports/html_files.h"
#include "settings/user_set.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/frame/window_commands.h"
#include "windows/kit/send_mail.h"
#include "windows/layout/ascii_dialog.h"
#include "windows/layout/print/print_setup_dialog.h"

namespace quorvex {
namespace {

void CreateAscii(CEngDoc& document, QWidget* parent) {
  CUserSet& user = GetUserSet();
  CAsciiDlg dialog(user, GetAsciiPath(document, user), parent);
  if (auto* editor = FindService<SettingsEditor>()) {
    dialog.open_user_settings = [&, editor] {
      editor->EditUserSettings(SettingsPage::kDocument, &dialog);
    };
  }
  if (!RunDialog(dialog)) return;
  AsciiFileJob job = dialog.GetJob();
  job.write_html = [&](const std::filesystem::path& file, const TextExportResult& exported) {
    return WriteHtmlFiles(file, exported, document);
  };
  if (dialog.WantsMail()) {
    job.send_mail = [](const std::vector<std::filesystem::path>& files) { SendMapiMail(files); };
  }
  ExportNotice notice;
  notice.Add(document);
  notice.AddPages(document, PlainTextOptions(document, job.text.style));
  job.lost_letters = &notice.lost_letters;
  if (WriteAsciiFile(document, user, job)) notice.Tell();
}

}  // namespace

void AddLayoutPart(CMainFrame& frame) {
  frame.commands().On(cmd::kPrintSetup, [&frame] { RunDialog(PrintSetupDialog(&frame)); });
  WindowCommands<> transcripts(frame, DocumentKind::kTranscript);
  transcripts.On(cmd::kCreateAscii,
                 [&frame](ChildFrame& window) { CreateAscii(*window.transcript(), &frame); });
}

}  // namespace quorvex
