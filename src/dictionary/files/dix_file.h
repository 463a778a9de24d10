#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/result.h"
#include "dictionary/files/dix_file_image.h"
#include "dictionary/files/dix_journal.h"
#include "dictionary/store/dix_entry_store.h"

namespace quorvex {

/// A dictionary on disk: its file, and beside it the journal of what the file doesn't hold yet.
///
/// Several running programs may have the dictionary open. File and journal together always hold
/// everybody's work, since each adds its changes to the journal at once. Who saves writes what he
/// has in memory, or, when others have changed anything, what file and journal say.
class DixFile {
 public:
  /// Only a `shared` one has a journal and cares for other programs.
  DixFile(std::filesystem::path path, bool shared);

  const std::filesystem::path& path() const { return path_; }
  /// Notes a change in the journal.
  void Add(bool added, const DixEntry& entry);
  DixJournal& journal() { return journal_; }

  /// Writes an empty dictionary, unless a save that never came to its end left a whole one behind.
  Result Create();

  enum class Kind { kNative, kOldFormat, kOther, kDamaged };
  struct Content {
    Kind kind = Kind::kOther;
    std::vector<DixEntry> entries;
    std::vector<DixChange> changes;  ///< to be made to the entries
  };
  Result Read(Content& content, const DixProgress& progress);

  struct Outcome {
    Result saved = Result::Ok();
    Result backed_up = Result::Ok();
  };
  /// Replaces the file by these entries, which hold the journal up to a state. With a backup folder
  /// the last ten versions stay there.
  Outcome Save(std::vector<DixEntry> entries, DixJournal::State journal,
               const std::filesystem::path& backup_folder, const DixProgress& progress);
  static std::filesystem::path JournalPath(const std::filesystem::path& dictionary);
  /// Makes a new dictionary of these entries.
  static Result SaveCopy(const std::filesystem::path& path, std::vector<DixEntry> entries);

 private:
  /// Tells one version of the file from the next: its time and size, and the checksum at its end.
  struct Stamp {
    std::filesystem::file_time_type time;
    std::uintmax_t size = 0;
    std::string end;
    bool operator==(const Stamp&) const = default;
  };
  /// Nothing when there is no file.
  std::optional<Stamp> GetStamp() const;
  std::vector<DixEntry> MergeWithOthers(std::vector<DixEntry> entries, DixJournal::State& journal);

  const std::filesystem::path path_;
  const bool shared_;
  DixJournal journal_;
  /// Of the file that the reader's dictionary goes back to; none when that lags behind.
  std::optional<Stamp> known_;
};

/// Makes a change of the journal, unless it has been made already.
void ApplyChange(DixEntryStore& store, DixChange change);

}  // namespace quorvex
