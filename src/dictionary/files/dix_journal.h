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
};

/// Writes a change as a line of the journal, without the line end. It holds the whole entry.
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

  struct Content {
    std::vector<DixChange> changes;  ///< in the order in which they were made
    std::uintmax_t size = 0;         ///< size of the journal file
    Result read = Result::Ok();
  };
  /// Reads the journal. A last line that is incomplete, and lines that can't be understood, are
  /// left out.
  Content Read() const;
  /// Says that the dictionary in memory includes all changes up to this size of the file.
  void SetKnown(std::uintmax_t size);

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
    std::uintmax_t size = 0;
    bool all_known = true;           ///< false: other programs have added changes that memory lacks
    std::vector<DixChange> waiting;  ///< changes that could not be written
    std::size_t waiting_bytes = 0;
  };
  State GetState();
  /// Deletes the journal after its changes were saved in the dictionary's file. If it has grown
  /// since `saved`, it stays whole: applying the older changes again does no harm.
  void Finish(const State& saved);

 private:
  void WriteWaiting();
  Result AppendWaiting();
  void FlushSoon();
  std::uintmax_t Size() const;

  const std::filesystem::path path_;
  const std::filesystem::path dictionary_;
  HomeFolder home_;
  std::function<void()> on_failure_;
  std::mutex mutex_;
  std::string waiting_;
  int holds_ = 0;
  bool begins_step_ = false;
  std::uintmax_t known_size_ = 0;
  bool others_wrote_ = false;
  Result written_ = Result::Ok();  ///< result of the last attempt
  bool flush_due_ = false;
  bool flushing_ = false;
  std::future<void> flusher_;  ///< last member: its destructor waits for a thread that uses others
};

}  // namespace quorvex
