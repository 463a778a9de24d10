#include "windows/jobs/delivery/delivery_command.h"

#include "core/prompts.h"
#include "jobs/delivery/delivery_run.h"
#include "layout/pdf/pdf_scripts.h"
#include "string_ids/layout.h"
#include "windows/frame/main_frame.h"
#include "windows/jobs/delivery/delivery_dialog.h"
#include "windows/jobs/file_release.h"
#include "windows/kit/send_mail.h"
#include "windows/layout/print/pdf_paper.h"
#include "windows/layout/print/printout.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Writes a PDF with a cover page. The files are attached to it, and each has an item in the
/// outline that opens it.
Result WriteBundleFile(std::u16string_view cover, const std::vector<fs::path>& files,
                       const fs::path& path) {
  PdfPaper paper(path);
  DrawCoverPage(paper, cover, CoverKind::kBundle);
  CPdfLibrary& pdf = paper.pdf();
  for (const fs::path& file : files) {
    std::u16string name;
    if (Result embedded = pdf.EmbedFile(file, name); !embedded) return embedded;
    pdf.SetOutlineJavaScript(pdf.NewOutline(CPdfLibrary::kTopLevel, u"Open file: " + name, 0),
                             OpenFileFromOutlineScript(name));
  }
  return paper.Finish();
}

class DesktopOffice final : public DeliveryOffice {
 public:
  bool Print(CEngDoc& transcript, const PrintJob& job) override {
    return PrintTranscript(transcript, job);
  }

  bool WritePdf(CEngDoc& transcript, const PrintJob& job, const PdfOptions& options,
                const fs::path& path) override {
    return WritePdfFile(transcript, job, options, path);
  }

  bool WriteBundle(const CEngDoc& transcript, const Files& files, const fs::path& path) override {
    const Result written = WriteBundleFile(GetCoverText(transcript), files, path);
    if (!written) ShowAlert(str::kPdfNotWritten, Buttons::kOk, written.reason());
    return static_cast<bool>(written);
  }

  bool Mail(const Files& files, const std::vector<std::string>& recipients) override {
    return SendMapiMail(files, recipients);
  }

  void ShowBundle(const fs::path& path) override { OpenPdfFile(path); }
};

}  // namespace

void OnDelivery(CMainFrame& frame) {
  CDeliveryDlg dialog(&frame);
  if (const ChildFrame* active = frame.windows().active()) dialog.AddJob(active->path());
  if (dialog.jobs.empty()) dialog.AddJobs();
  if (dialog.jobs.empty() || !RunDialog(dialog)) return;
  const std::vector<DeliveryTask> tasks = dialog.GetCheckedTasks();
  if (tasks.empty()) return;
  DesktopOffice office;
  FileRelease release;
  const int delivered = RunDelivery(dialog.jobs, tasks, office, release);
  frame.SetStatusText(
      QObject::tr("Jobs delivered: %1 of %2").arg(delivered).arg(dialog.jobs.size()));
}

}  // namespace quorvex
