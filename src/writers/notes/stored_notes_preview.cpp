#include "writers/notes/stored_notes_preview.h"

#include <utility>

#include "writers/notes/tape_text.h"

namespace quorvex {

std::optional<std::vector<std::string>> StoredNotesPreview::Step() {
  constexpr int kFirstStrokes = 128;
  if (IsIdle() || writer_.IsBusy()) return std::nullopt;
  if (stage_ == Stage::kClosed) {
    stage_ = Stage::kOpening;
    writer_.SetTargetNotesName({});  // a look copies no recording
    if (writer_.OpenStoredFile(*std::exchange(wanted_, {}))) return std::nullopt;
  } else if (stage_ == Stage::kOpening && !writer_.HasRequestFailed() && !wanted_) {
    stage_ = Stage::kReading;
    writer_.ReadStoredStrokes(0, kFirstStrokes);
    return std::nullopt;
  }
  std::vector<std::string> lines = Close();
  return wanted_ ? std::nullopt : std::optional(std::move(lines));
}

std::vector<std::string> StoredNotesPreview::Close() {
  std::vector<std::string> lines;
  for (TimedStroke next; writer_.GetStroke(next);) lines.push_back(ToTapeLine(next.stroke));
  writer_.CloseNotesFile();
  stage_ = Stage::kClosed;
  return lines;
}

}  // namespace quorvex
