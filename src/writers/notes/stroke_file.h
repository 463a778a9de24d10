#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string_view>

#include "core/files/file_lock.h"
#include "core/files/home_folder.h"
#include "core/result.h"
#include "core/steno/steno.h"
#include "writers/notes/disk_flusher.h"

namespace quorvex {

/// A stroke as notes files store it: its time ends in frames, 30 a second.
using StrokeRecord = std::array<std::uint8_t, 16>;

/// What a live session notes beside a stroke for whoever translates the notes again: bits of the
/// first byte. Other bits say nothing and are read as 0.
enum NoteMark : std::uint8_t {
  kWroteNoText = 0x80,    ///< went as keys to some window
  kRulesApplied = 0x40,   ///< is what the user's rules of misstrokes have made of it
  kBeginsSitting = 0x20,  ///< the session before it had ended in order
  kPauseFollows = 0x10,   ///< so long that what was written so far waited for no longer entry
  kReadIn = 0x08,         ///< comes from a machine's memory or another file, and was never live
  kChosenMode = 0x07,     ///< the mode that no stroke has led to, plus one: see `StrokeMode`
  kBehindGap = 0x06,      ///< in place of such a mode: strokes before it may be missing
  kJoinsAtGap = 0x07,     ///< the same, but none once strokes that were read in are in their place
  kKeptForJob = 0x0A,     ///< was read in behind the last stroke of an interrupted job: it goes on
};

constexpr bool IsBehindGap(const TimedStroke& stroke) {
  return (stroke.stroke.flags & kChosenMode) >= kBehindGap;
}

constexpr bool IsKeptForJob(const TimedStroke& stroke) {
  return (stroke.stroke.flags & (kReadIn | kChosenMode)) == kKeptForJob;
}
/// Whether nobody knows who said it: what was read from a file stands behind words of others.
constexpr bool LacksPlace(const TimedStroke& stroke) {
  return (stroke.stroke.flags & kReadIn) && !IsKeptForJob(stroke);
}

/// Whether this stroke was read in for a transcript which was there before, and is the first one of
/// those: the first stroke of notes that are read in bears no such mark otherwise.
constexpr bool BeginsReadIn(const TimedStroke& stroke) {
  constexpr std::uint8_t kBoth = kReadIn | kBeginsSitting;
  return (stroke.stroke.flags & kBoth) == kBoth || IsKeptForJob(stroke);
}

StrokeRecord ToStrokeRecord(const TimedStroke& stroke);
TimedStroke FromStrokeRecord(const StrokeRecord& record);

/// The file of steno notes: a mark of 16 bytes, then 16 bytes for each stroke. Nobody else can open
/// it meanwhile.
class StrokeFile {
 public:
  static constexpr std::string_view kMark = "Quorvex notes\r\n\x1a";

  StrokeFile() = default;
  ~StrokeFile();
  StrokeFile(const StrokeFile&) = delete;
  StrokeFile& operator=(const StrokeFile&) = delete;

  /// Whether a file with this beginning is one of these.
  static bool IsNotes(std::string_view content);

  /// Makes the file when there is none. One that is write-protected is only read until somebody
  /// lifts that. `is_notes` tells a file of another kind, which stays as it is, from one that can't
  /// be opened.
  Result Open(const std::filesystem::path& path, bool& is_notes);
  const std::filesystem::path& path() const { return path_; }

  int Count() const { return count_; }
  bool Read(int index, StrokeRecord& record) const;
  /// Reads strokes from `first` on, and returns how many there were.
  std::size_t Read(int first, std::span<StrokeRecord> records) const;
  /// Writes strokes from a place on. Returns how many of them are in the file; `failure` says why
  /// not all.
  std::size_t Write(int index, std::span<const StrokeRecord> records, Result& failure);
  /// Keeps the first `count` strokes.
  bool Truncate(int count);

 private:
  bool IsProtected();
  bool IsInPlace();
  void OpenAgain();
  void GoOnWith(int descriptor);

  std::filesystem::path path_;
  HomeFolder home_;
  FileLock lock_;
  int descriptor_ = -1;
  bool is_read_only_ = false;
  int count_ = 0;
  std::optional<DiskFlusher> flusher_;  ///< once something has been written
};

}  // namespace quorvex
