#include "writers/notes/stored_notes_reader.h"

namespace quorvex {
namespace {

constexpr int kStrokesAtATime = 128;
constexpr int kMostPasses = 5;  ///< since the last stroke

}  // namespace

StoredNotesReader::StoredNotesReader(CWriter& writer, std::size_t index, CNoteDoc& notes)
    : writer_(writer), index_(index), notes_(notes), first_(notes.GetStrokeCount()) {
  const auto stored = writer.stored_notes();
  if (index < stored.size()) expected_ = stored[index].strokes;
  writer.ForgetStrokes();  // the first ones may have been read to show them
}

StoredNotesReader::State StoredNotesReader::Step() {
  if (state_ != State::kReading || writer_.IsBusy()) return state_;
  const bool failed = writer_.HasRequestFailed();
  if (stage_ == Stage::kClosed || (stage_ == Stage::kOpening && failed)) return Open();
  if (stage_ == Stage::kReading) TakeStrokes(failed);
  if (empty_passes_ == kMostPasses || failures_ == kMostPasses) {
    const bool complete = empty_passes_ > 0 && !(strokes_ < expected_);
    return Finish(complete ? State::kDone : State::kInterrupted);
  }
  stage_ = Stage::kReading;
  writer_.ReadStoredStrokes(strokes_, kStrokesAtATime);
  return state_;
}

StoredNotesReader::State StoredNotesReader::Open() {
  stage_ = Stage::kOpening;
  if (failures_++ == kMostPasses || !writer_.OpenStoredFile(index_)) {
    return Finish(State::kInterrupted);
  }
  return state_;
}

void StoredNotesReader::TakeStrokes(bool failed) {
  const int before = strokes_;
  for (TimedStroke stroke; writer_.GetStroke(stroke); ++strokes_) {
    stroke.stroke.flags |= kReadIn;
    if (first_ == 0) {
      notes_.AppendStroke(stroke);
      continue;
    }
    // No outline goes on from one machine to another.
    if (strokes_ == 0) stroke.stroke.flags |= kBeginsSitting;
    undecided_.push_back(stroke);
  }
  if (strokes_ != before) {
    failures_ = empty_passes_ = 0;
  } else {
    ++(failed ? failures_ : empty_passes_);
  }
}

void StoredNotesReader::Stop() {
  if (state_ == State::kReading) Finish(State::kInterrupted);
}

StoredNotesReader::State StoredNotesReader::Finish(State state) {
  writer_.CloseNotesFile();
  return state_ = state;
}

}  // namespace quorvex
