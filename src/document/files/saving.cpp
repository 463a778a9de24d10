#include "document/files/saving.h"

#include <algorithm>
#include <new>
#include <random>
#include <string>
#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/post.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/document_registry.h"
#include "document/files/backup_copies.h"
#include "document/files/save_history.h"
#include "document/files/transcript_file.h"
#include "document/pages/pagination.h"
#include "document/xml/transcript_xml.h"
#include "settings/user_set.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

constexpr std::chrono::seconds kLogInterval(5);

/// The changes for one record of the log: paragraphs and, if it has changed, the header.
struct ChangeRecord {
  TranscriptData data;
  XmlKind kind = XmlKind::kChanges;

  ChangeRecord(const CEngDoc& document, const UnsavedChanges& changes) {
    if (changes.header) {
      data = TakeFileHeaderSnapshot(document);
      kind = XmlKind::kChangesOfHeader;
    } else {
      data.info = document.info();
    }
    data.logged_for = Utf8ToWide(WholePath(document.GetPath()).native());
    for (const auto& [id, exists] : changes.paragraphs) {
      CParagraph* const paragraph = exists ? document.GetParagraphById(id) : nullptr;
      if (paragraph != nullptr && paragraph->GetId() == id) {
        data.paragraphs.push_back(TakeParagraphSnapshot(document, *paragraph));
      } else {
        StoredParagraph& gone = data.paragraphs.emplace_back();
        gone.content.id = id;
        gone.deleted = true;
      }
    }
  }
};

/// A record without changes. It names an earlier save, to which the following records are connected
/// by it.
TranscriptData MakeLink(const ChangeRecord& record, int save_id) {
  TranscriptData data;
  data.info = record.data.info;
  data.info[DocInfoKey::kSaveId] = IntToWideText(save_id);
  data.logged_for = record.data.logged_for;
  return data;
}

/// The outcome of the work. If the thread has ended with an exception, it is the result of
/// `failed`.
template <typename Outcome, typename Failed>
Outcome TakeOutcome(Background<Outcome>& work, Failed failed) {
  try {
    return work.Take();
  } catch (const std::bad_alloc&) {
    return failed(Result::Failure("the memory is full"));
  } catch (const std::exception& problem) {
    return failed(Result::Failure(problem.what()));
  } catch (...) {
    return failed(Result::Failure("the memory is full"));
  }
}

void TellUnasked(SavingNotice kind, std::string_view prefix, const Result& result) {
  const auto& show = DocumentRegistry::Get().hooks.show_saving_notice;
  if (!show) return ShowExceptionMessage(prefix, result);
  if (!result) show(kind, std::string(prefix) + result.reason());
}

}  // namespace

Saving::Saving(CEngDoc& document)
    : document_(document),
      home_(std::make_shared<HomeFolder>()),
      self_(std::make_shared<Saving*>(this)),
      last_backup_(Clock::Get().Steady()),
      last_log_write_(last_backup_),
      quiet_moment_(last_backup_) {}

Saving::~Saving() = default;

bool Saving::CanSave() const {
  return !awaits_place_ && !document_.IsSavingDisabled() && !document_.GetPath().empty();
}

bool Saving::Claim() {
  lock_ = FileLock::TryLock(document_.GetPath());
  home_->Settle(document_.GetPath());
  return !lock_.IsBusy();
}

/// Whether somebody has moved or deleted the file. Without its lock beside it, the whole folder is
/// another one or away.
bool Saving::IsTakenAway() const {
  std::error_code error;
  return lock_.IsInPlace() && !std::filesystem::exists(document_.GetPath(), error) && !error;
}

ChangeLog& Saving::Log() {
  const auto path = ChangeLog::PathFor(document_.GetPath());
  if (log_ == nullptr || log_->path() != path) log_ = std::make_shared<ChangeLog>(path);
  return *log_;
}

std::function<void()> Saving::CollectSoon() const {
  return [self = std::weak_ptr<Saving*>(self_)] {
    Post::Get().Send([self] {
      if (const auto saving = self.lock()) (*saving)->Collect();
    });
  };
}

// The change log ----------------------------------------------------------------------------------

bool Saving::StartLogWrite() { return StartRecord(false); }

bool Saving::StartRecord(bool even_if_empty) {
  if (!CanSave()) return true;
  if (log_write_.IsBusy()) {
    log_again_ = true;
    return false;
  }
  const bool has_record = !document_.changes().empty() || even_if_empty;
  const int keep_since = std::exchange(keep_log_since_, 0);
  if (!has_record && keep_since == 0) return true;
  Log();
  std::shared_ptr<ChangeRecord> record;
  if (has_record) {
    logged_ = document_.TakeChanges();
    // Edits move the markers, but only a record with the header can hold them.
    const std::vector<StoredMarker> markers = TakeFileMarkers(document_);
    if (std::exchange(logged_markers_, markers) != markers) logged_.header = true;
    logged_save_id_ = document_.GetInfoInt(DocInfoKey::kSaveId);
    record = std::make_shared<ChangeRecord>(document_, logged_);
    const std::vector<SourceEntry>& entries = document_.Get<SourceEntries>().all();
    entries_taken_ = entries.size();
    record->data.entries.assign(entries.begin() + std::min(logged_entries_, entries_taken_),
                                entries.end());
  }
  log_write_.Start(
      [record, keep_since, missing_since = missing_since_, log = log_, home = home_] {
        if (Result there = home->Check(log->path()); !there) return there;
        // If this fails, the older records stay. That does no harm, since each names the save that
        // it follows.
        if (keep_since != 0) static_cast<void>(bool(log->KeepSince(keep_since)));
        if (!record) return Result::Ok();
        if (missing_since != 0) {
          const Result linked = log->Append(MakeLink(*record, missing_since), XmlKind::kChanges);
          if (!linked) return linked;
        }
        return log->Append(std::move(record->data), record->kind);
      },
      CollectSoon());
  return true;
}

void Saving::OnLogWritten() {
  const Result written = TakeOutcome(log_write_, [](Result failure) { return failure; });
  if (!written) {
    document_.ReturnChanges(logged_);
    entries_taken_ = logged_entries_;
    if (missing_since_ == 0) missing_since_ = logged_save_id_;
    // The user is told once only, since writing is tried again every few seconds.
    if (!std::exchange(log_is_behind_, true)) {
      TellUnasked(SavingNotice::kChangesNotLogged, "Log changes error: ", written);
    }
    return;
  }
  log_is_behind_ = false;
  missing_since_ = 0;
  logged_entries_ = entries_taken_;
  // Notes and sound come back in the same way while people speak.
  if (document_.translation() && rescued_revision_ == 0 && IsTakenAway()) StartFullSave(false);
  if (std::exchange(log_again_, false)) StartLogWrite();
}

// The file ----------------------------------------------------------------------------------------

bool Saving::StartFullSave(bool backup) {
  if (!CanSave()) return true;
  if (asking_ || file_.IsBusy()) return false;
  if (log_write_.IsBusy()) {
    log_again_ = false;  // the full save that comes next makes it unnecessary
    return false;
  }
  const bool has_log = Log().Exists();
  if (!IsUnsaved() && !has_log) return true;

  // Until the new file is complete, the old file and its log have to hold everything. A record that
  // belongs to the old save is written even without changes, so that those of the new save continue
  // it.
  StartRecord(true);
  StartWholeFile(backup);
  return true;
}

void Saving::StartWholeFile(bool backup) {
  UpdatePageCounts(document_);
  NumberSave(document_);

  auto job = std::make_shared<SavingJob>(TakeSnapshot(document_));
  job->path = document_.GetPath();
  if (backup) job->backup_folder = GetUserSet().ResolveFolder("BACKUP");
  job->home = home_;
  job->known_file = known_file_;
  job->revision = document_.revision();
  StartWriting(std::move(job));
}

void Saving::LeaveEarlierFiles() {
  if (Log().Exists()) Log().SetAside();
  BackupCopies(GetUserSet().ResolveFolder("BACKUP"), document_.GetPath(), {}).Disown();
}

void Saving::TakePlace() {
  if (!std::exchange(awaits_place_, false) || !CanSave()) return;
  LeaveEarlierFiles();
  // No record comes first: until the file is replaced, the log would be that of the earlier one.
  StartWholeFile(false);
  Wait();
}

void Saving::StartWriting(std::shared_ptr<SavingJob> job) {
  job_ = std::move(job);
  file_.Start([job = job_] { return job->Write(); }, CollectSoon());
}

/// Copies what was saved without a backup. The file itself stays as it is: a new time would make
/// the texts that were exported since then look outdated.
void Saving::AddMissingBackup() {
  if (!without_backup_) return;
  job_ = std::exchange(without_backup_, nullptr);
  job_->path = document_.GetPath();
  job_->backup_folder = GetUserSet().ResolveFolder("BACKUP");
  file_.Start([job = job_] { return SavingJob::Outcome{.backup = job->AddBackup()}; },
              CollectSoon());
}

void Saving::OnFileWritten(bool is_awaited) {
  const std::shared_ptr<SavingJob> job = std::move(job_);
  const SavingJob::Outcome outcome = TakeOutcome(
      file_, [](Result failure) { return SavingJob::Outcome{.file = std::move(failure)}; });
  known_file_ = job->known_file;
  if (outcome.file) {
    saved_revision_ = std::max(saved_revision_, job->revision);
    without_backup_ = job->backup_folder.empty() ? job : nullptr;
    if (!IsUnsaved()) document_.TakeChanges();  // what could not be logged is in the file now
    keep_log_since_ = job->save_id();
    StartLogWrite();
    constexpr std::string_view kProblem = "Auto-backup error: ";
    is_awaited ? ShowExceptionMessage(kProblem, outcome.backup)
               : TellUnasked(SavingNotice::kNotBackedUp, kProblem, outcome.backup);
  } else if (!job->is_quiet) {
    AfterFailure(job, outcome.file);
  }
  if (!outcome.other_version.empty()) {
    ShowAlert(str::kOtherVersionKept, Buttons::kOk, PathText(outcome.other_version));
  }
}

void Saving::AfterFailure(const std::shared_ptr<SavingJob>& job, const Result& failure) {
  WriteLog("A transcript could not be saved: " + failure.reason());
  asking_ = true;
  ShowExceptionMessage("Save error: ", failure);
  const bool again =
      ShowAlert(str::kRetrySaving, Buttons::kYesNo, PathText(job->path)) == Answer::kYes;
  if (!again && SaveElsewhere(*job)) rescued_revision_ = job->revision;
  asking_ = false;
  if (again) StartWriting(job);
}

bool Saving::SaveElsewhere(SavingJob& job) {
  const std::filesystem::path folder = GetUserSet().documents_folder();
  constexpr std::size_t kRoom = 200;  // a longer name would leave no room for the words before it
  const std::string name = job.path.stem().native().substr(0, kRoom);
  for (int number = 0;; ++number) {
    const std::filesystem::path copy =
        folder / ("EMERGENCY BACKUP " + std::to_string(number) + " of " + name + ".qvx");
    std::error_code error;
    if (std::filesystem::exists(copy, error)) continue;
    const SavingJob::Outcome outcome = job.WriteTo(copy);
    if (outcome.file) {
      ShowExceptionMessage("Auto-backup error: ", outcome.backup);
      ShowAlert(str::kEmergencyBackupSaved, Buttons::kOk, PathText(copy));
      return true;
    }
    ShowExceptionMessage("Save error: ", outcome.file);
    if (ShowAlert(str::kRetrySaving, Buttons::kYesNo, PathText(copy)) != Answer::kYes) return false;
  }
}

bool Saving::OfferCopyOfChanges() {
  if (document_.changes().paragraphs.empty()) return true;
  const std::string name = PathText(document_.GetPath());
  if (ShowAlert(str::kSaveChangesElsewhere, Buttons::kYesNo, name) == Answer::kNo) return true;
  SavingJob job(TakeSnapshot(document_));
  job.path = document_.GetPath();
  return SaveElsewhere(job);
}

// File and change log -----------------------------------------------------------------------------

void Saving::Collect() {
  if (log_write_.IsDone()) OnLogWritten();
  if (file_.IsDone()) OnFileWritten(false);
}

void Saving::Wait() {
  while (log_write_.IsBusy() || file_.IsBusy()) {
    if (log_write_.IsBusy()) OnLogWritten();
    if (file_.IsBusy()) OnFileWritten(true);
  }
}

bool Saving::Finish(bool backup) {
  if (!CanSave()) return true;
  Wait();
  StartFullSave(backup);
  // What was saved unasked while the user rested is as much her work as the rest.
  if (backup && !job_ && without_backup_ && without_backup_->is_quiet) AddMissingBackup();
  Wait();
  if (!IsUnsaved()) return true;
  const bool rescued = rescued_revision_ == document_.revision();
  // For a session's guest the log holds no paragraphs, so it doesn't count.
  const bool logged = document_.changes().empty() && Log().Exists() && !document_.IsSessionGuest();
  return rescued || logged;
}

bool Saving::IsFileAwaited(Steady now) {
  const auto& is_elsewhere = DocumentRegistry::Get().hooks.user_is_elsewhere;
  return quiet_moment_.HasCome(document_.revision(), is_elsewhere && is_elsewhere(), now) &&
         IsUnsaved();
}

void Saving::Check(bool force) {
  Collect();
  const Steady now = Clock::Get().Steady();
  const std::chrono::minutes interval(document_.user().settings.edit.autobackup);
  const bool saves = interval.count() > 0;
  const bool is_backup_due = saves && now > last_backup_ + interval;
  if (is_backup_due || (saves && IsFileAwaited(now))) {
    if (StartFullSave(is_backup_due)) {
      if (is_backup_due) last_backup_ = now;
      if (is_backup_due && !job_) AddMissingBackup();
      if (!is_backup_due && job_) job_->is_quiet = true;
      quiet_moment_.Pass(document_.revision(), now);
      return;
    }
    if (log_write_.IsBusy()) return;
    // A full save may be held up by a slow disk or by a question that nobody answers. Changes are
    // still logged meanwhile.
  }
  // What somebody types while people speak goes out at once, and is hard to remember after a crash.
  const bool is_urgent = force || (document_.translation() && !log_is_behind_);
  if (!is_urgent && now <= last_log_write_ + kLogInterval) return;
  if (StartLogWrite()) last_log_write_ = now;
}

QuietChange::QuietChange(CEngDoc& document)
    : saving_(document.Get<Saving>()), was_unsaved_(saving_.IsUnsaved()) {}

QuietChange::~QuietChange() {
  if (!was_unsaved_) saving_.MarkSaved();
}

void NumberSave(CEngDoc& document) {
  int& first = document.Get<Saving>().first_save;
  // By their first number, the saves of two who have opened copies of one text are told apart.
  const unsigned longest_step = first == 0 ? 100'000 : 1000;
  const int step = 1 + static_cast<int>(std::random_device{}() % longest_step);
  const int save = document.GetInfoInt(DocInfoKey::kSaveId) + step;
  if (first == 0) first = save;
  SaveHistory history(document);
  history.Add(first, save);
  history.KeepIn(document);
  document.SetInfoInt(DocInfoKey::kSaveId, save);
}

void WriteFile(CEngDoc& document, bool full, bool backup) {
  Saving& saving = document.Get<Saving>();
  saving.Collect();
  if (full) {
    saving.StartFullSave(backup);
  } else {
    saving.StartLogWrite();
  }
}

void CheckAutoSave(CEngDoc& document, bool force) { document.Get<Saving>().Check(force); }

}  // namespace quorvex
