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

#include "core/result.h"
#include "dictionary/dix_entry.h"

namespace quorvex {

struct DixChange {
  bool added = false;  ///< else deleted
  DixEntry entry;
};

/// One line of a journal, without its end. It holds the whole entry.
std::string FormatChange(bool added, const DixEntry& entry);
/// Reads such a line, also the short ones of earlier versions, whose entries have no times.
std::optional<DixChange> ParseChange(std::string_view line);

/// The changes that a dictionary file doesn't hold yet, in a text file beside it. Every running
/// program that has the dictionary open adds its lines there. May be used from any thread.
class DixJournal {
 public:
  /// Whoever may change the file `dictionary` may also write to its journal.
  explicit DixJournal(std::filesystem::path path, std::filesystem::path dictionary = {})
      : path_(std::move(path)), dictionary_(std::move(dictionary)) {}

  /// Is called when writing begins to fail, and not again before it has worked. It must not use the
  /// journal.
  void SetOnFailure(std::function<void()> on_failure) { on_failure_ = std::move(on_failure); }

  struct Content {
    std::vector<DixChange> changes;  ///< in order
    std::uintmax_t size = 0;         ///< of the file
    Result read = Result::Ok();
  };
  /// A last line that was cut off is left out, one that can't be understood passed over.
  Content Read() const;
  /// Says that the reader's dictionary knows everything up to this size.
  void SetKnown(std::uintmax_t size);

  /// Notes a change. What can't be written now, on a full disk say, goes ahead of the next one.
  void Add(bool added, const DixEntry& entry);
  /// While held, changes are only collected; they are written together at the last release.
  void Hold();
  void Release();
  /// Tries once more; a failure means that there are changes which only the memory holds.
  Result CatchUp();

  struct State {
    std::uintmax_t size = 0;
    bool all_known = true;           ///< nobody else has written meanwhile
    std::vector<DixChange> waiting;  ///< what could not be written
    std::size_t waiting_bytes = 0;
  };
  State GetState();
  /// Deletes the journal once the dictionary file holds everything in it. One that has grown past
  /// that state stays whole: doing the older changes again changes nothing.
  void Finish(const State& saved);

 private:
  void WriteWaiting();
  Result AppendWaiting();
  void FlushSoon();
  std::uintmax_t Size() const;

  const std::filesystem::path path_;
  const std::filesystem::path dictionary_;
  std::function<void()> on_failure_;
  std::mutex mutex_;
  std::string waiting_;
  int holds_ = 0;
  std::uintmax_t known_size_ = 0;
  bool others_wrote_ = false;
  Result written_ = Result::Ok();  ///< how the last attempt went
  bool flush_due_ = false;
  bool flushing_ = false;
  std::future<void> flusher_;  ///< last, since its end waits for a thread that uses the others
};

}  // namespace quorvex
