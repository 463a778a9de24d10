#include "jobs/delivery/delivery_run.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "core/text/strings.h"
#include "dictionary/dix_copying.h"
#include "document/files/saving.h"
#include "jobs/delivery/delivery_plan.h"
#include "jobs/delivery/export_notice.h"
#include "jobs/delivery/lent_transcript.h"
#include "jobs/files/file_engine.h"
#include "jobs/files/outdated_texts.h"
#include "jobs/manager/whole_files.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Files = DeliveryOffice::Files;

bool Refuse(int message, std::string_view extra) {
  ShowAlert(message, Buttons::kOk, extra);
  return false;
}

/// Copies the files into a folder that stays, since a mail program reads its attachments only when
/// the letter is sent.
bool CopyAside(Files& files) {
  std::string folder = GetTempEnvironmentFolder() / "mail-XXXXXX";
  if (mkdtemp(folder.data()) == nullptr) {
    ShowExceptionMessage("", FailureAt(folder, "created", errno));
    return false;
  }
  const std::vector<FileTransfer> copies = IntoFolder(files, folder);
  std::ranges::transform(copies, files.begin(), &FileTransfer::target);
  return TransferFiles(copies).IsAllDone();
}

class JobDelivery {
 public:
  JobDelivery(const DeliveryJob& job, DeliveryOffice& office, FileReleaser& release,
              ExportNotice& notice)
      : job_(job),
        path_(GetUserSet().ResolveFolder("JOB", job.name + ".qvx")),
        office_(office),
        release_(release),
        notice_(notice) {}

  /// The task that failed; none when all were done.
  std::optional<DeliveryTask> Run(const std::vector<DeliveryTask>& tasks) {
    const std::vector<DeliveryStep> steps =
        PlanDelivery(job_, tasks, path_.parent_path(), GetUserSet().settings.document);
    is_moved_ = std::ranges::count(tasks, kDeliverMove, &DeliveryTask::type) > 0;
    // Taken before the first task, so that nothing that this run makes counts as outdated, though a
    // live transcript goes on meanwhile.
    last_change_ = GetLastChange(path_);
    const auto failed =
        std::ranges::find_if_not(steps, [this](const DeliveryStep& step) { return Do(step); });
    GiveBackTranscript(transcript_);
    return failed == steps.end() ? std::nullopt : std::optional(failed->task);
  }

  const fs::path& bundle() const { return bundle_; }

 private:
  bool Do(const DeliveryStep& step) {
    const DeliveryTask& task = step.task;
    if (IsTransfer(task)) return HandOn(step);
    if (!transcript_) transcript_ = BorrowTranscript(path_);
    if (!transcript_) return false;
    if (task.type == kDeliverPdf || task.type == kDeliverAscii) notice_.Add(*transcript_);
    if (task.type == kDeliverBundle) notice_.AddCover(*transcript_);
    if (task.print) notice_.AddPrintout(*transcript_, *task.print);
    if (task.ascii) notice_.AddPages(*transcript_, PlainTextOptions(*transcript_, *task.ascii));
    switch (task.type) {
      case kDeliverPrint:
        return office_.Print(*transcript_, {*task.print, job_.pages, job_.volumes});
      case kDeliverPdf:
        return office_.WritePdf(*transcript_, {*task.print, job_.pages, job_.volumes}, *task.pdf,
                                step.output);
      case kDeliverAscii:
        return WriteText(step);
      case kDeliverBundle:
        return WriteBundle(step);
      default:
        return true;
    }
  }

  bool WriteText(const DeliveryStep& step) {
    if (!step.task.ascii) return Refuse(str::kAsciiStyleIsGone, step.task.description);
    AsciiFileJob text;
    text.text = {.style = *step.task.ascii,
                 .pages = job_.pages,
                 .volumes = job_.volumes,
                 .time_marks = step.task.value == kStyleWithTimeMarks};
    text.path = step.output;
    text.lost_letters = &notice_.lost_letters;
    return WriteTextFiles(*transcript_, text);
  }

  bool WriteBundle(const DeliveryStep& step) {
    if (step.files.empty()) return Refuse(str::kNoFilesForTask, step.task.description);
    if (!MayGoOut(step.files)) return false;
    if (!office_.WriteBundle(*transcript_, step.files, step.output)) return false;
    bundle_ = step.output;
    return true;
  }

  bool HandOn(const DeliveryStep& step) {
    GiveBackTranscript(transcript_);
    const DeliveryTask& task = step.task;
    const std::vector<std::string>& places = task.transfer->trans_destinations;
    if (task.type != kDeliverEmail && places.empty()) {
      return Refuse(str::kNoDestinationForTask, task.description);
    }
    if (!HasItsFiles(step) || !notice_.MayGoOut()) return false;
    // The files of a job that is still being written stay where they are.
    const bool move = task.type == kDeliverMove && !IsLive();
    if (!std::ranges::all_of(step.files, [&](const fs::path& file) { return Free(file, move); })) {
      return false;
    }
    if (task.type == kDeliverEmail) {
      Files files = step.files;
      return MayMailWhole(files) && (!is_moved_ || CopyAside(files)) && office_.Mail(files, places);
    }
    // Only the last destination gets the files themselves.
    return std::ranges::all_of(places, [&](const std::string& place) {
      return TransferFiles(IntoFolder(step.files, GetUserSet().ResolveFolder(place)),
                           {.move = move && &place == &places.back(),
                            .release_target = release_.ForTargets()})
          .IsComplete();
    });
  }

  bool HasItsFiles(const DeliveryStep& step) const {
    if (step.files.empty()) return Refuse(str::kNoFilesForTask, step.task.description);
    for (const fs::path& file : step.files) {
      if (!IsRegularFile(file)) return Refuse(str::kNotFound, PathText(file));
    }
    return MayGoOut(step.files) &&
           (step.missing_types.empty() ||
            ShowAlert(str::kDeliverWithoutTypes, Buttons::kYesNo,
                      job_.name + ": " + JoinStrings(step.missing_types, ' ')) == Answer::kYes);
  }

  /// Texts that lie there from an earlier day may be older than the transcript. Whoever gets that,
  /// too, has the text as it is now.
  bool MayGoOut(const Files& files) const {
    if (std::ranges::count(files, path_) > 0) return true;
    OutdatedTexts outdated(partial_texts_);
    for (const fs::path& file : files) outdated.Add(file, last_change_);
    return outdated.MayGoOut();
  }

  bool IsLive() const {
    const auto open = DocumentRegistry::Get().transcripts.FindOpen(path_);
    return open && open->translation() != nullptr;
  }

  /// Makes a file ready to be handed on, which closes it. A live job goes on instead, and is handed
  /// on as it stands.
  bool Free(const fs::path& file, bool move) {
    if (!IsLive()) return release_.ReleaseOpenFile(file, move ? FileUse::kRemove : FileUse::kRead);
    DocumentRegistry& open = DocumentRegistry::Get();
    if (const auto dictionary = open.dictionaries.FindOpen(file)) return SaveForCopy(*dictionary);
    const auto transcript = open.transcripts.FindOpen(file);
    if (!transcript) return true;
    Saving& saving = transcript->Get<Saving>();
    return saving.Finish(false) && !saving.IsUnsaved();
  }

  const DeliveryJob& job_;
  fs::path path_;
  DeliveryOffice& office_;
  FileReleaser& release_;
  ExportNotice& notice_;
  OpenDocuments<CEngDoc>::Lease transcript_;
  fs::path bundle_;
  fs::file_time_type last_change_;  ///< of the transcript
  PartialTexts partial_texts_;      ///< from before this run
  bool is_moved_ = false;
};

/// Tells that a job has stopped at a task. False when the user wants the other jobs left too.
bool TellOfStop(const DeliveryJob& job, const DeliveryTask& task, bool more_jobs) {
  const std::string where = job.name + " at the task \"" + task.description + '"';
  if (!more_jobs) return Refuse(str::kDeliveryStopped, where);
  return ShowAlert(str::kDeliveryStoppedGoOn, Buttons::kYesNo, where) == Answer::kYes;
}

}  // namespace

int RunDelivery(const std::vector<DeliveryJob>& jobs, const std::vector<DeliveryTask>& tasks,
                DeliveryOffice& office, FileReleaser& release) {
  int delivered = 0;
  ExportNotice notice;
  for (const DeliveryJob& job : jobs) {
    JobDelivery delivery(job, office, release, notice);
    if (const std::optional<DeliveryTask> failed = delivery.Run(tasks)) {
      if (!TellOfStop(job, *failed, &job != &jobs.back())) break;
      continue;
    }
    ++delivered;
    if (jobs.size() == 1 && IsRegularFile(delivery.bundle())) office.ShowBundle(delivery.bundle());
  }
  notice.Tell();
  return delivered;
}

}  // namespace quorvex
