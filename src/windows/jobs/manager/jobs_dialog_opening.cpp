#include <QPointer>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/files/job_files.h"
#include "jobs/delivery/lent_transcript.h"
#include "jobs/disc/run_program.h"
#include "jobs/files/file_steps.h"
#include "jobs/files/watched_work.h"
#include "jobs/manager/archives.h"
#include "jobs/manager/job_texts.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "string_ids/jobs.h"
#include "string_ids/layout.h"
#include "translation/session/notes_of_source.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/settings_editor.h"
#include "windows/jobs/file_release.h"
#include "windows/jobs/job_options_dialog.h"
#include "windows/jobs/manager/jobs_dialog.h"
#include "windows/jobs/manager/properties_dialog.h"
#include "windows/kit/desktop_programs.h"
#include "windows/kit/file_picker.h"
#include "windows/layout/print/printer.h"
#include "windows/translation/start_translation.h"

// Commands of the file manager that open jobs in other parts of the program, or in other programs.

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool IsDocument(const fs::path& file) {
  const JobFileName name = JobFileName::Of(file);
  return name.Is("QVX") || name.Is("NOT") || name.Is("DIX");
}

void OpenOnDesktop(const fs::path& path) { ShowOnDesktop(path, str::kNoProgramForFile); }

/// Prints a file as it is. The printing system can handle text, pictures and PDF.
void PrintOnDesktop(const fs::path& file) {
  const std::string printer = GetDefaultPrinterInfo({}).printer.toStdString();
  WatchedWork work(cmd::kPrint, str::kPrinting, 0);
  const Result queued = work.Run({}, [&](const ByteWatch&) {
    const auto output = RunProgram({"lp", "-d", printer, "--", file.native()});
    if (output && output->succeeded) return Result::Ok();
    return Result::Failure(output ? Utf8ToNarrow(JoinStrings(output->lines, '\n'))
                                  : "The program lp is missing.");
  });
  if (!work.IsCancelled()) ShowExceptionMessage(PathText(file) + " was not printed.\n", queued);
}

void PrintDocument(CMainFrame& frame, const fs::path& file) {
  const bool was_open = !frame.windows().FindByPath(file).empty();
  const QPointer window = frame.windows().OpenDocumentFile(file);
  if (!window) return;
  frame.router().Run(cmd::kPrint);
  if (window && !was_open) CloseUnderItsName(*window);
}

}  // namespace

std::vector<fs::path> CJobsDlg::ChooseFilesToOpen() {
  folder_.EnsureSelection();
  const std::vector<fs::path> files = GetFilesToOpen(folder_);
  if (files.empty() && !folder_.IsEmpty()) folder_.types.TellOfNeededType("QVX");
  return files;
}

void CJobsDlg::OnOpen() {
  const std::vector<fs::path> files = ChooseFilesToOpen();
  accept();
  frame_.activateWindow();
  for (const fs::path& file : files) {
    if (IsDocument(file)) {
      frame_.windows().OpenDocumentFile(file);
    } else {
      OpenOnDesktop(file);
    }
  }
}

void CJobsDlg::OnPrint() {
  for (const fs::path& file : ChooseFilesToOpen()) {
    if (IsDocument(file)) {
      PrintDocument(frame_, file);
    } else {
      PrintOnDesktop(file);
    }
  }
}

void CJobsDlg::OnTranslate() {
  const std::string title = JobFileName::Of(folder_.GetSelectedPaths().front()).title();
  // Users may keep their notes apart from the transcripts, and either folder may be listed.
  fs::path text = StoredPath(title + ".qvx", folder_.path());
  fs::path notes = StoredPath(title + ".not", folder_.path());
  if (IsRegularFile(notes)) {
    text = StoredPath(PathText(GetTranscriptOf(notes)));
  } else {
    TakeNotesOfSource(text);
    notes = GetNotesOfJob(text);
  }
  if (!IsRegularFile(notes)) return folder_.types.TellOfNeededType("NOT");
  accept();
  frame_.activateWindow();
  StartTranslation(frame_, text, kOfferQuickly, notes);
}

void CJobsDlg::OnAscii() {
  const std::vector<fs::path> transcripts = OfType(folder_.GetSelectedPaths(), "QVX");
  if (transcripts.empty()) return folder_.types.TellOfNeededType("QVX");
  std::int64_t tried = 0, written = 0;
  ExportNotice notice;
  {
    const auto progress = StartProgress(cmd::kJobsToAscii, str::kWriting);
    progress->SetRange(0, std::ssize(transcripts));
    for (const fs::path& transcript : transcripts) {
      if (!progress->Advance(tried++)) break;
      if (ExportAsciiFile(transcript, notice)) ++written;
    }
  }
  ScanJobs();
  if (written == std::ssize(transcripts)) ShowAlert(str::kAsciiComplete);
  notice.Tell();
}

void CJobsDlg::OnProperties() {
  folder_.EnsureSelection();
  bool goes_on = true;
  for (const CJobInfo& job : folder_.jobs()) {
    for (const CJobFileInfo& file : job.files) {
      if (goes_on && file.selected) goes_on = RunDialog(FilePropertiesDialog(folder_, file, this));
    }
  }
  folder_.ClearSelection();
}

void CJobsDlg::OnSearch() {
  // Asked for as a name is, because that keeps letters outside the code page.
  if (!AskForName(str::kTypeWhatToFind, search_text_)) return;
  if (!SearchJobs(folder_, Utf8ToWide(NameFromText(search_text_)))) {
    ShowAlert(str::kNotFound, Buttons::kOk, search_text_);
  }
}

void CJobsDlg::OnSummary() {
  CFilePicker picker(CFilePicker::kSave, "txt", "JobSummary.txt",
                     CFilePicker::kCallerAsksAboutExisting, "*.txt|*.txt||", this);
  picker.SetFolder("JOB");
  if (!RunDialog(picker) || !ConfirmOverwrite(picker.GetFilePath())) return;
  const std::optional<std::string> summary = SummarizeJobs(folder_);
  if (!summary) return;
  const Result written = ReplaceFile(picker.GetFilePath(), *summary);
  ShowExceptionMessage("", written);
  ScanJobs();
  if (written) OpenOnDesktop(picker.GetFilePath());
}

void CJobsDlg::OnExplore() { OpenOnDesktop(folder_.path()); }

void CJobsDlg::OnUser() {
  auto* const editor = FindService<SettingsEditor>();
  if (editor == nullptr) return;
  editor->EditUserSettings(SettingsPage::kUser, this);
  if (ListTabFolders(GetUserSet()) != tab_folders_) {
    FillTabs();
    tab_index_ = 0;
  }
  // For another user, the same tab may stand for another folder.
  if (tab_index_ != browse_tab()) SelectFolderTab(tab_index_);
}

void CJobsDlg::OnSettings() { RunDialog(CJobOpDlg(this)); }

}  // namespace quorvex
