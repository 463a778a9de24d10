#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "core/files/file_lock.h"
#include "document/eng_doc.h"
#include "document/files/background.h"
#include "document/files/change_log.h"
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
  /// Waits for files that are being written. Saves nothing.
  ~Saving();
  Saving(const Saving&) = delete;
  Saving& operator=(const Saving&) = delete;

  /// Keeps other programs from saving the document's file as long as the document lives. False when
  /// one of them came first.
  bool Claim();
  /// Notes what the file held when it was read. Anything else that a save finds there is kept.
  void NoteFileContent(std::string_view content) { known_file_ = FileDigest(content); }

  /// Whether the file lacks something that the document holds.
  bool IsUnsaved() const { return document_.revision() != saved_revision_; }
  /// To be called when the file holds all that the document holds.
  void MarkSaved() { saved_revision_ = document_.revision(); }

  /// Whether a crash would cost what was changed last, since the disk takes no log.
  bool IsAtRisk() const { return log_is_behind_ && IsUnsaved(); }

  /// Begins to write the whole transcript, unless the file is up to date and no log waits to be
  /// folded into it. False when that must be tried again later: files are being written.
  bool StartFullSave(bool backup);
  /// Begins to add what has changed to the change log. False like above.
  bool StartLogWrite();
  /// Takes the outcome of what has been written, and asks the user when it went wrong.
  void Collect();
  /// Waits until nothing is being written any more.
  void Wait();
  /// Brings everything into the file and waits for that. False when nothing on the disk holds the
  /// document as it is now: neither the file nor the log nor an emergency copy.
  bool Finish(bool backup);
  /// For a read-only transcript that is about to close: what was written into it nevertheless can
  /// go into an emergency copy. False when the user wants that and it can't be done.
  bool OfferCopyOfChanges();

  /// What the program's pump asks for; see CheckAutoSave.
  void Check(bool force);

 private:
  using Steady = std::chrono::steady_clock::time_point;

  bool CanSave() const;
  ChangeLog& Log();
  bool StartRecord(bool even_if_empty);
  void StartWriting(std::shared_ptr<SavingJob> job);
  /// Somebody may be waiting for it, as at the end of the program.
  void OnFileWritten(bool is_awaited);
  void OnLogWritten();
  void AfterFailure(const std::shared_ptr<SavingJob>& job, const Result& failure);
  bool SaveElsewhere(SavingJob& job);
  std::function<void()> CollectSoon() const;

  CEngDoc& document_;
  FileLock lock_;  ///< outlives the threads below
  std::optional<std::size_t> known_file_;
  std::shared_ptr<Saving*> self_;  ///< for those who may come too late
  std::shared_ptr<ChangeLog> log_;

  std::uint64_t saved_revision_ = 0;
  std::uint64_t rescued_revision_ = 0;  ///< of the last emergency copy
  Steady last_full_save_;
  Steady last_log_write_;

  std::shared_ptr<SavingJob> job_;
  Background<SavingJob::Outcome> file_;
  UnsavedChanges logged_;
  std::vector<StoredMarker> logged_markers_;
  int logged_save_id_ = 0;  ///< which save these changes follow
  int missing_since_ = 0;   ///< the same of the first changes that the log lacks; 0: none
  Background<Result> log_write_;
  bool log_again_ = false;      ///< more was to be logged while a record was being written
  int keep_log_since_ = 0;      ///< what the log holds of earlier saves is in the file now
  bool log_is_behind_ = false;  ///< the last record could not be written
  bool asking_ = false;
};

/// Numbers that are worked out anew (pages, words, edit time) don't make a transcript unsaved: what
/// is set while this object lives goes into the file with the next real change.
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

/// Writes the whole transcript, or only what has changed into the change log. The writing goes on
/// in the background.
void WriteFile(CEngDoc& document, bool full, bool backup);

/// To be called all the time: a full save with a backup copy after the user's interval, otherwise
/// what has changed after five seconds, or at once when `force` is set.
void CheckAutoSave(CEngDoc& document, bool force = false);

}  // namespace quorvex
