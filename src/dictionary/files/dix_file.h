#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/files/home_folder.h"
#include "core/findings.h"
#include "core/result.h"
#include "dictionary/files/dix_file_image.h"
#include "dictionary/files/dix_journal.h"
#include "dictionary/store/dix_entry_store.h"

namespace quorvex {

/// A dictionary on disk: its file, and beside it a journal of the changes that the file doesn't
/// hold yet.
///
/// Several running programs may have the dictionary open. Each writes its changes to the journal at
/// once, so file and journal together always hold everybody's work. Whoever saves writes the
/// entries that he has in memory or, when others have changed anything, those of file and journal.
class DixFile {
 public:
  /// Only with `shared` is there a journal, and are changes of other programs looked for.
  DixFile(std::filesystem::path path, bool shared);

  const std::filesystem::path& path() const { return path_; }
  /// Notes a change in the journal.
  void Add(bool added, const DixEntry& entry);
  DixJournal& journal() { return journal_; }

  /// Writes an empty dictionary. If an interrupted save of an earlier version has left a complete
  /// file, that one is restored instead.
  Result Create();

  enum class Kind { kNative, kOldFormat, kOther, kDamaged };
  struct Content {
    Kind kind = Kind::kOther;
    std::vector<DixEntry> entries;
    std::vector<DixChange> changes;  ///< still to be applied to the entries
  };
  Result Read(Content& content, const DixProgress& progress);

  struct Outcome {
    Result saved = Result::Ok();
    Result backed_up = Result::Ok();
    Findings replaced;  ///< see ApplyChanges
  };
  /// Replaces the file by these entries and deletes the journal, if it is still in the state that
  /// the entries include. With a backup folder, that keeps the last ten versions.
  Outcome Save(std::vector<DixEntry> entries, DixJournal::State journal,
               const std::filesystem::path& backup_folder, const DixProgress& progress);
  /// Puts into the entries in memory what others have written into file and journal since these
  /// were read, joined as by Save. Returns the texts that have given way; nothing when there was
  /// nothing to take in. Costs next to nothing then. `is_due` tells whether some changes are only
  /// in memory now.
  std::optional<Findings> TakeInOthers(DixEntryStore& store, bool& is_due);
  static std::filesystem::path JournalPath(const std::filesystem::path& dictionary);
  /// Writes these entries into a new dictionary file.
  static Result SaveCopy(const std::filesystem::path& path, std::vector<DixEntry> entries);

 private:
  /// Time, size and the checksum at the end of the file, by which one version is told from the
  /// next.
  struct Stamp {
    std::filesystem::file_time_type time;
    std::uintmax_t size = 0;
    std::string end;
    bool operator==(const Stamp&) const = default;
  };
  /// The stamp of the present file; nothing when there is none.
  std::optional<Stamp> GetStamp() const;
  /// Whether the entries in memory may lack something that others have written.
  bool LacksOthers(const DixJournal::State& journal) const;
  enum class Merged {
    kNothing,  ///< the file can't be read, so the entries in memory are the best there are
    kFromDisk,
    kWithOwn,  ///< with changes of this program that neither file nor journal has any more
  };
  Merged MergeWithOthers(std::vector<DixEntry>& entries, std::vector<DixChange> waiting,
                         DixJournal::Content& written, Findings& replaced);
  /// Leaves out what the user was told before.
  void KeepUntold(Findings& replaced);

  const std::filesystem::path path_;
  const bool shared_;
  HomeFolder home_;
  DixJournal journal_;
  std::optional<Stamp> known_;  ///< the version that was last read or written here
  bool lags_ = false;           ///< whether the entries in memory lack some of that version
  std::set<std::u16string> told_;
};

/// Applies a change from the journal, unless the entry is already as it says.
void ApplyChange(DixEntryStore& store, DixChange change);
/// Applies the changes of a journal to the entries of a file, which may have come from another
/// computer since: what was defined there later stays. Returns the texts that have given way on
/// either side.
Findings ApplyChanges(DixEntryStore& store, std::vector<DixChange> changes);

}  // namespace quorvex
