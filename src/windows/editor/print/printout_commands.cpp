#include <QDir>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "document/model/redaction.h"
#include "jobs/delivery/export_notice.h"
#include "layout/pages/running_paragraphs.h"
#include "settings/user_set.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/frame/main_frame.h"
#include "windows/layout/print/pdf_dialog.h"
#include "windows/layout/print/print_dialog.h"
#include "windows/layout/print/printout.h"
#include "windows/layout/print/spool_files.h"

namespace quorvex {
namespace {

PrintSettings& UsersPrintSettings() { return GetUserSet().settings.document.print; }

std::string GetCurrentPage(CEngView& view) {
  EditSession& edit = view.edit();
  return edit.document().Get<RunningParagraphs>().NamePage(edit.cursor).InRange();
}

/// The settings for a printout with the usual defaults. They are a copy, which is stored as the
/// user's settings only when the dialogs end with OK.
PrintJob MakeOrdinaryJob() {
  PrintJob job{UsersPrintSettings()};
  ResetPrintDefaults(job.settings);
  return job;
}

void OnFilePrint(CEngView& view) {
  PrintJob job = MakeOrdinaryJob();
  CPrintDlg dialog(job.settings, CPrintDlg::Use::kPrinter, GetCurrentPage(view), &view);
  if (!RunDialog(dialog)) return;
  UsersPrintSettings() = job.settings;
  job.settings.print_device = FromQtWide(dialog.printer());
  job.pages = dialog.pages;
  job.volumes = dialog.volumes;
  CEngDoc& document = view.edit().document();
  if (!PrintTranscript(document, job)) return;
  ExportNotice notice;
  notice.AddPrintout(document, job.settings);
  notice.Tell();
}

void OnFilePdf(CEngView& view) {
  PrintJob job = MakeOrdinaryJob();
  PdfOptions options = GetUserSet().settings.document.pdf;
  CPDFDlg dialog(options, job.settings, GetCurrentPage(view), &view);
  if (!RunDialog(dialog)) return;
  UsersPrintSettings() = job.settings;
  GetUserSet().settings.document.pdf = options;
  job.pages = dialog.pages;
  job.volumes = dialog.volumes;
  CEngDoc& document = view.edit().document();
  const std::filesystem::path path = GetPdfPath(document);
  // The version without what is redacted may still be needed.
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  const bool shows_redacted = !HidesRedacted(document) && HoldsRedacted(CDocHandle(document), end);
  if (shows_redacted && !ConfirmOverwrite(path)) return;
  if (!WritePdfFile(document, job, options, path)) return;
  OpenPdfFile(path);
  ExportNotice notice;
  notice.Add(document);
  if (job.settings.draft_mode != 0) notice.AddComments(document);
  notice.AddPrintout(document, job.settings);
  notice.Tell();
}

}  // namespace

void AddPrintoutCommands(CMainFrame& frame) {
  frame.AddStage(
      {.name = "Remove abandoned printouts",
       .start = Doing([] { RemoveAbandonedSpoolFiles(QDir::temp().filesystemPath()); })});
  EditorCommands editor(frame);
  editor.OnView(cmd::kPrint, OnFilePrint);
  editor.OnView(cmd::kCreatePdf, OnFilePdf);
}

}  // namespace quorvex
