#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

#include "writers/writer.h"

namespace quorvex {

/// Fetches the first strokes of notes that a writer has stored, to let the user see which they are.
/// `Step` never waits.
class StoredNotesPreview {
 public:
  explicit StoredNotesPreview(CWriter& writer) : writer_(writer) {}

  /// Says which notes are wanted, in place of those that were wanted before; nothing for none.
  void Want(std::optional<std::size_t> index) { wanted_ = index; }
  /// Goes on with the work. Returns the lines of tape, once, when those that were wanted last have
  /// come.
  std::optional<std::vector<std::string>> Step();
  /// Whether the writer is free for other requests.
  bool IsIdle() const { return stage_ == Stage::kClosed && !wanted_; }

 private:
  enum class Stage { kClosed, kOpening, kReading };

  std::vector<std::string> Close();

  CWriter& writer_;
  std::optional<std::size_t> wanted_;
  Stage stage_ = Stage::kClosed;
};

}  // namespace quorvex
