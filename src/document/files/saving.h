#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "core/files/file_lock.h"
#include "core/files/home_folder.h"
#include "document/eng_doc.h"
#include "document/files/background.h"
#include "document/files/change_log.h"
#include "document/files/quiet_moment.h"
#include "document/files/saving_job.h"

namespace quorvex {

/// The one owner of a transcript's file, its change log and its backup copies.
///
/// A full save takes a snapshot of the document and leaves the rest to a thread: the file is
/// replaced whole, then the change log begins anew. Between full saves the log gets what has
/// changed. Only a finished save clears the mark that something is unsaved.
class Saving {
 public:
  explicit Saving(CEngDoc& document);
  /// Waits for files that are being written, but doesn't save.
  ~Saving();
  Saving(const Saving&) = delete;
  Saving& operator=(const Saving&) = delete;

  /// Locks the document's file for as long as the document exists, so that no other program saves
  /// it. False when another program holds the lock.
  bool Claim();
  /// Remembers the file's content as it was read. If a save finds another content there, it keeps a
  /// copy of that.
  void NoteFileContent(std::string_view content) { known_file_ = FileDigest(content); }

  /// Leaves the file of an earlier transcript as it is, since this one is to take its place.
  /// Nothing is written until `TakePlace` is called.
  void AwaitPlace() { awaits_place_ = true; }
  bool AwaitsPlace() const { return awaits_place_; }
  /// To be called when the transcript has all that it is to have of the earlier one: replaces that
  /// in one step. Does nothing unless the transcript awaits it.
  void TakePlace();

  /// Keeps the change log and the backup copies of an earlier transcript at this path apart from
  /// those of the new one. They are found if that transcript is opened again.
  void LeaveEarlierFiles();

  /// Whether the document has changed since its file was written.
  bool IsUnsaved() const { return document_.revision() != saved_revision_; }
  /// To be called when the file holds all that the document holds.
  void MarkSaved() { saved_revision_ = document_.revision(); }

  /// Whether a crash would lose the latest changes, because the change log can't be written.
  bool IsAtRisk() const { return log_is_behind_ && IsUnsaved(); }

  /// Begins to write the whole transcript, unless the file is up to date and there is no change
  /// log. False when files are being written just now and the call has to be repeated later.
  bool StartFullSave(bool backup);
  /// Begins to write the changes to the change log. False as for StartFullSave.
  bool StartLogWrite();
  /// Finishes what has been written in the background. If something went wrong, the user is asked
  /// what to do.
  void Collect();
  /// Waits until nothing is being written any more.
  void Wait();
  /// Saves everything and waits for it. False when the present state of the document is nowhere on
  /// the disk: neither in the file nor in the log nor in an emergency copy.
  bool Finish(bool backup);
  /// Offers to save an emergency copy when a read-only transcript with changes closes. False when
  /// the user wants one and it can't be saved.
  bool OfferCopyOfChanges();

  /// Does the work of CheckAutoSave.
  void Check(bool force);

  int first_save = 0;  ///< the number of the first one since the document was opened; 0: none

 private:
  using Steady = std::chrono::steady_clock::time_point;

  bool CanSave() const;
  bool IsTakenAway() const;
  bool IsFileAwaited(Steady now);
  ChangeLog& Log();
  bool StartRecord(bool even_if_empty);
  void StartWholeFile(bool backup);
  void StartWriting(std::shared_ptr<SavingJob> job);
  void AddMissingBackup();
  /// `is_awaited` says that somebody is waiting for the save, as when the program ends. Then
  /// problems are shown in a message box.
  void OnFileWritten(bool is_awaited);
  void OnLogWritten();
  void AfterFailure(const std::shared_ptr<SavingJob>& job, const Result& failure);
  bool SaveElsewhere(SavingJob& job);
  std::function<void()> CollectSoon() const;

  CEngDoc& document_;
  FileLock lock_;  ///< first of these members, since it has to outlive the threads
  std::shared_ptr<HomeFolder> home_;
  std::optional<std::size_t> known_file_;
  bool awaits_place_ = false;
  std::shared_ptr<Saving*> self_;  ///< tells late calls of the threads that this object is gone
  std::shared_ptr<ChangeLog> log_;

  std::uint64_t saved_revision_ = 0;
  std::uint64_t rescued_revision_ = 0;  ///< revision of the document in the last emergency copy
  Steady last_backup_;
  Steady last_log_write_;

  QuietMoment quiet_moment_;

  std::shared_ptr<SavingJob> job_;
  std::shared_ptr<SavingJob> without_backup_;  ///< the last save, if there is no copy of it yet
  Background<SavingJob::Outcome> file_;
  UnsavedChanges logged_;
  std::vector<StoredMarker> logged_markers_;
  int logged_save_id_ = 0;          ///< the save that `logged_` follows
  std::size_t logged_entries_ = 0;  ///< how many of the document's SourceEntries the log holds
  std::size_t entries_taken_ = 0;   ///< the same, with those that are being logged
  int missing_since_ = 0;           ///< save before the first changes that the log lacks; 0: none
  Background<Result> log_write_;
  bool log_again_ = false;      ///< changes came while a record was being written
  int keep_log_since_ = 0;      ///< older log records aren't needed any more; 0: none can go
  bool log_is_behind_ = false;  ///< the last record could not be written
  bool asking_ = false;
};

/// For numbers that the program works out again and again (pages, words, edit time). What is set
/// during the life of this object doesn't make the transcript unsaved; it is written with the next
/// real change.
class QuietChange {
 public:
  explicit QuietChange(CEngDoc& document);
  ~QuietChange();
  QuietChange(const QuietChange&) = delete;
  QuietChange& operator=(const QuietChange&) = delete;

 private:
  Saving& saving_;
  bool was_unsaved_;
};

/// Gives a transcript that is about to be saved a higher number than before. A change log belongs
/// to the save with its number, so a copy that is saved on another computer mustn't get the same.
void NumberSave(CEngDoc& document);

/// Begins to write, in the background: with `full` the whole transcript, otherwise the changes into
/// the change log.
void WriteFile(CEngDoc& document, bool full, bool backup);

/// To be called regularly. Starts a full save with a backup copy after the interval that the user
/// has set, and one without whenever other programs should find the file as it is now. Otherwise
/// logs changes every five seconds, or at once in realtime and with `force`.
void CheckAutoSave(CEngDoc& document, bool force = false);

}  // namespace quorvex
