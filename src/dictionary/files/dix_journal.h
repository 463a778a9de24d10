#pragma once

#include <cstdint>
#include <filesystem>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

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
  explicit DixJournal(std::filesystem::path path) : path_(std::move(path)) {}

  struct Content {
    std::vector<DixChange> changes;  ///< in order
    std::uintmax_t size = 0;         ///< of the file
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

  struct State {
    std::uintmax_t size = 0;
    bool all_known = true;           ///< nobody else has written meanwhile
    std::vector<DixChange> waiting;  ///< what could not be written
  };
  State GetState();
  /// Deletes the journal once the dictionary file holds everything in it. One that has grown past
  /// this size stays whole: doing the older changes again changes nothing.
  void Finish(std::uintmax_t size);

 private:
  void WriteWaiting();
  std::uintmax_t Size() const;

  const std::filesystem::path path_;
  std::mutex mutex_;
  std::string waiting_;
  int holds_ = 0;
  std::uintmax_t known_size_ = 0;
  bool others_wrote_ = false;
};

}  // namespace quorvex
