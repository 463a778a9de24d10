#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <future>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/home_folder.h"
#include "core/result.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

struct DixChange {
  bool added = false;  ///< false: deleted
  DixEntry entry;
  bool begins_step = true;  ///< for Undo
  std::int64_t made = 0;    ///< when, in seconds since 1970 UTC; 0 when that isn't known
};

/// Writes a change that is made now as a line of the journal, without the line end. It holds the
/// whole entry.
std::string FormatChange(bool added, const DixEntry& entry);
/// Reads a line of the journal. Earlier versions wrote shorter ones, without the entry's times.
std::optional<DixChange> ParseChange(std::string_view line);

/// The changes that a dictionary file doesn't hold yet, in a text file beside it. Every running
/// program that has the dictionary open adds its lines there. May be used from any thread.
class DixJournal {
 public:
  /// The journal gets the permissions of the file `dictionary`, so whoever can change that can
  /// write here too, and stays beside it.
  explicit DixJournal(std::filesystem::path path, std::filesystem::path dictionary = {})
      : path_(std::move(path)), dictionary_(std::move(dictionary)), home_(dictionary_) {}

  /// Sets a function that is called when writing begins to fail, and then not again until it has
  /// worked. The function must not use the journal.
  void SetOnFailure(std::function<void()> on_failure) { on_failure_ = std::move(on_failure); }

  /// Size and last lines of the file, by which one version is told from the next, and from the
  /// journal of another computer that has taken its place.
  struct Version {
    std::uintmax_t size = 0;
    std::string end;
    bool operator==(const Version&) const = default;
  };
  struct Content {
    std::vector<DixChange> changes;  ///< in the order in which they were made
    std::string text;
    Version version;
    Result read = Result::Ok();
  };
  /// Reads the journal. A last line that is incomplete, and lines that can't be understood, are
  /// left out.
  Content Read() const;
  /// Says that the dictionary in memory includes all that was read.
  void SetKnown(const Content& content);
  /// The changes that this program has last read or written itself since, without those that it has
  /// saved, or with `also_saved` all of them. Nothing while the file still has every one. If not,
  /// another program has saved them, or the file was replaced.
  std::vector<DixChange> GetOwnIfMissing(bool also_saved);

  /// Says that the next change begins a step for Undo, which is then one after a crash, too.
  void BeginStep();
  /// Writes a change. What can't be written now, as on a full disk, is kept and written before the
  /// next one.
  void Add(bool added, const DixEntry& entry);
  /// Between Hold and the last Release, changes are only collected. They are then written together.
  void Hold();
  void Release();
  /// Tries again to write what is still waiting. After a failure, there are changes that exist only
  /// in memory.
  Result CatchUp();

  struct State {
    Version version;
    bool all_known = true;           ///< false: other programs have added changes that memory lacks
    std::vector<DixChange> waiting;  ///< changes that could not be written
    std::size_t waiting_bytes = 0;
  };
  State GetState();
  /// Deletes the journal after its changes were saved in the dictionary's file. If it has changed
  /// since `saved`, it stays whole: applying the older changes again does no harm.
  void Finish(const State& saved);

 private:
  void WriteWaiting();
  Result AppendWaiting();
  void FlushSoon();
  Version GetVersion() const;

  const std::filesystem::path path_;
  const std::filesystem::path dictionary_;
  HomeFolder home_;
  std::function<void()> on_failure_;
  std::mutex mutex_;
  std::string waiting_;
  std::string lines_;      ///< all that this program has read or written
  std::size_t saved_ = 0;  ///< how much of that was in the dictionary's file already
  int holds_ = 0;
  bool begins_step_ = false;
  Version known_;
  bool others_wrote_ = false;
  Result written_ = Result::Ok();  ///< result of the last attempt
  bool flush_due_ = false;
  bool flushing_ = false;
  std::future<void> flusher_;  ///< last member: its destructor waits for a thread that uses others
};

}  // namespace quorvex
