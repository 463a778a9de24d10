#include "writers/notes/waiting_strokes.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path FindFileBeside(const fs::path& notes) { return notes.native() + "-waiting"; }

std::vector<TimedStroke> ReadAll(const StrokeFile& file) {
  std::vector<TimedStroke> strokes;
  StrokeRecord record;
  for (int i = 0; file.Read(i, record); ++i) strokes.push_back(FromStrokeRecord(record));
  return strokes;
}

/// The program may have died while the notes were taking them.
void RemoveNoted(const CNoteDoc& notes, std::vector<TimedStroke>& strokes) {
  TimedStroke last;
  if (!notes.ReadStroke(notes.GetStrokeCount() - 1, last)) return;
  const auto noted = std::ranges::find_if(strokes, [&](const TimedStroke& stroke) {
    return stroke.time == last.time && stroke.stroke.keys == last.stroke.keys;
  });
  if (noted != strokes.end()) strokes.erase(strokes.begin(), noted + 1);
}

}  // namespace

WaitingStrokes::WaitingStrokes(const fs::path& notes, bool go_on)
    : path_(FindFileBeside(notes)), begins_sitting_(!go_on) {}

WaitingStrokes::~WaitingStrokes() {
  if (file_) DeleteFileForced(path_);
}

void WaitingStrokes::Leave() { file_ = nullptr; }

void WaitingStrokes::Add(const TimedStroke& stroke) {
  if (!file_) {
    file_ = std::make_unique<StrokeFile>();
    bool is_notes = true;
    // Without it they still wait in memory.
    if (!file_->Open(path_, is_notes)) return;
  }
  StrokeRecord record = ToStrokeRecord(stroke);
  if (std::exchange(begins_sitting_, false)) record.front() |= kBeginsSitting;
  Result ignored;
  file_->Write(file_->Count(), {&record, 1}, ignored);
}

void ReturnWaitingStrokes(CNoteDoc& notes) {
  const fs::path path = FindFileBeside(notes.path());
  if (!PathExists(path)) return;
  StrokeFile file;
  bool is_notes = true;
  if (!file.Open(path, is_notes)) return;  // the writer is still there
  std::vector<TimedStroke> strokes = ReadAll(file);
  // They were never live, so the transcript gets them when it is opened.
  bool go_on = true;
  for (TimedStroke& stroke : strokes) {
    go_on &= !(stroke.stroke.flags & kBeginsSitting) && !IsBehindGap(stroke);
    stroke.stroke.flags |= go_on ? kKeptForJob : kReadIn;
  }
  RemoveNoted(notes, strokes);
  if (!strokes.empty() && !IsKeptForJob(strokes.front())) {
    strokes.front().stroke.flags |= kBeginsSitting;
  }
  if (notes.AppendStrokes(strokes)) DeleteFileForced(path);
}

}  // namespace quorvex
