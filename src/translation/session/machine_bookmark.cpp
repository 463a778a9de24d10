#include "translation/session/machine_bookmark.h"

#include <algorithm>
#include <chrono>
#include <sstream>
#include <string_view>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "document/document_registry.h"
#include "settings/user_set.h"
#include "translation/session/live_mark.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/stroke_file.h"
#include "writers/writer.h"
#include "writers/writer_exchange.h"

namespace quorvex {
namespace {

constexpr char kMachines[] = "Machines";
constexpr std::string_view kEnded = "ended ";
/// A reporter whose computer has failed goes on, and starts a new job when it works again. Later
/// the machine may have been used for something else.
constexpr std::chrono::hours kGoesOnWithin{1};

/// The stroke `machine` of the writer is the stroke 0 of these notes; it is negative when the notes
/// held others before.
struct Bookmark {
  std::int64_t machine = 0;
  std::filesystem::path notes;
  bool has_ended = false;  ///< in order
};

std::optional<Bookmark> ReadBookmark(const CUserSet& user, const std::string& writer) {
  std::string value = user.profile.ReadText(kMachines, writer);
  Bookmark mark;
  mark.has_ended = value.starts_with(kEnded);
  std::istringstream text(value.substr(mark.has_ended ? kEnded.size() : 0));
  std::string notes;
  if (!(text >> mark.machine) || !std::getline(text >> std::ws, notes)) return std::nullopt;
  mark.notes = notes;
  return mark;
}

bool IsRecent(const std::filesystem::path& notes) {
  std::error_code error;
  const auto written = std::filesystem::last_write_time(notes, error);
  return !error && std::filesystem::file_time_type::clock::now() - written < kGoesOnWithin;
}

WriterPlace PlaceBehind(const Bookmark& mark, int count) {
  return {.next_stroke = mark.machine + count};
}

WriterPlace FindEnd(const Bookmark& mark, const CNoteDoc& notes) {
  const int count = notes.GetStrokeCount();
  WriterPlace place = PlaceBehind(mark, count);
  const int first = std::max(count - kStrokesRemembered, 0);
  for (const TimedStroke& stroke : notes.ReadStrokes(first, count - first)) {
    place.last_strokes.push_back(stroke.stroke.keys);
  }
  return place;
}

/// Of a job that is closed, or open in a window.
std::optional<WriterPlace> FindEndOfOther(const Bookmark& mark) {
  if (const auto open = DocumentRegistry::Get().notes.FindOpen(mark.notes)) {
    return FindEnd(mark, *open);
  }
  StrokeFile file;
  bool is_notes = false;
  if (!PathExists(mark.notes) || !file.Open(mark.notes, is_notes)) return std::nullopt;
  const int count = file.Count();
  WriterPlace place = PlaceBehind(mark, count);
  StrokeRecord record;
  for (int i = std::max(count - kStrokesRemembered, 0); i < count && file.Read(i, record); ++i) {
    place.last_strokes.push_back(FromStrokeRecord(record).stroke.keys);
  }
  return place;
}

}  // namespace

void MachineBookmark::HandOver(CUserSet& user, const CEngDoc& document, const CNoteDoc& notes) {
  const std::string writer = ReadWriterOptions(user, WriterMode::kRealtime).name;
  const std::optional<Bookmark> mark = ReadBookmark(user, writer);
  if (!mark) return;
  const bool is_same_job = mark->notes == notes.path();
  std::optional<WriterPlace> place = is_same_job ? FindEnd(*mark, notes) : FindEndOfOther(*mark);
  if (!place || place->next_stroke < 0) return;
  place->is_of_job =
      is_same_job ? WasInterrupted(document) : !mark->has_ended && IsRecent(mark->notes);
  // Notes that have been begun anew tell nothing of the machine.
  if (place->last_strokes.empty() && !place->is_of_job) return;
  GivePlace(writer, *std::move(place));
}

void MachineBookmark::Follow(CUserSet& user, const CWriter& writer, const CNoteDoc& notes) {
  const std::optional<std::int64_t> next = writer.next_stroke();
  if (!next) return;
  std::string mark = std::to_string(*next - notes.GetStrokeCount()) + ' ' + notes.path().native();
  if (mark == written_) return;
  written_ = std::move(mark);
  writer_ = writer.options().name;
  const Result result = user.profile.WriteText(kMachines, writer_, written_);
  if (!result) WriteLog("The place in the writer could not be kept: " + result.reason());
}

void MachineBookmark::End(CUserSet& user) {
  // Without the mark, the next job only takes some strokes too many.
  if (!written_.empty()) {
    static_cast<void>(user.profile.WriteText(kMachines, writer_, std::string(kEnded) + written_));
  }
  written_.clear();
}

}  // namespace quorvex
