#include "writers/notes/waiting_strokes.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "settings/user_set.h"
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

constexpr std::string_view kContinuations = "Notes that go on elsewhere";

fs::path ReadContinuation(const CNoteDoc& notes) {
  return GetUserSet().profile.ReadText(kContinuations, notes.path().native());
}

void ReturnContinuation(CNoteDoc& notes) {
  const fs::path path = ReadContinuation(notes);
  // Empty notes are those of a new job with the same name.
  if (path.empty() || !PathExists(path) || notes.GetStrokeCount() == 0) return;
  StrokeFile file;
  bool is_notes = true;
  if (!file.Open(path, is_notes)) return;  // the session is still there
  const std::vector<TimedStroke> strokes = ReadAll(file);
  const std::span<const TimedStroke> rest(strokes);  // the program may have died while they came
  if (notes.AppendStrokes(rest.subspan(CountNoted(notes, strokes)))) {
    KeepContinuation(notes.path(), {});
  }
}

}  // namespace

int CountNoted(const CNoteDoc& notes, const std::vector<TimedStroke>& strokes) {
  TimedStroke last;
  if (!notes.ReadStroke(notes.GetStrokeCount() - 1, last)) return 0;
  const auto noted = std::ranges::find_if(strokes, [&](const TimedStroke& stroke) {
    return stroke.time == last.time && stroke.stroke.keys == last.stroke.keys;
  });
  return noted == strokes.end() ? 0 : static_cast<int>(noted - strokes.begin()) + 1;
}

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

void KeepContinuation(const fs::path& notes, const fs::path& others) {
  const Result kept =
      GetUserSet().profile.WriteText(kContinuations, notes.native(), others.native());
  if (!kept) WriteLog("These notes won't be joined by themselves. " + kept.reason());
}

std::optional<int> FindContinuation(const CNoteDoc& notes, const CNoteDoc& others) {
  const int noted = CountNoted(notes, others.ReadStrokes(0, others.GetStrokeCount()));
  if (noted == 0 && ReadContinuation(notes) != others.path()) return {};
  return noted;
}

void ReturnWaitingStrokes(CNoteDoc& notes) {
  ReturnContinuation(notes);
  const fs::path path = FindFileBeside(notes.path());
  if (!PathExists(path)) return;
  StrokeFile file;
  bool is_notes = true;
  if (!file.Open(path, is_notes)) return;  // the writer is still there
  std::vector<TimedStroke> strokes = ReadAll(file);
  // They were never live, so the transcript gets them when it is opened. Behind a card that was
  // read meanwhile, they don't go on with its words.
  TimedStroke last;
  bool go_on = !notes.ReadStroke(notes.GetStrokeCount() - 1, last) || !LacksPlace(last);
  for (TimedStroke& stroke : strokes) {
    go_on &= !(stroke.stroke.flags & kBeginsSitting) && !IsBehindGap(stroke);
    stroke.stroke.flags |= go_on ? kKeptForJob : kReadIn;
  }
  strokes.erase(strokes.begin(), strokes.begin() + CountNoted(notes, strokes));
  if (!strokes.empty() && !IsKeptForJob(strokes.front())) {
    strokes.front().stroke.flags |= kBeginsSitting;
  }
  if (notes.AppendStrokes(strokes)) DeleteFileForced(path);
}

}  // namespace quorvex
