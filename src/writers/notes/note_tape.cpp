#include "writers/notes/note_tape.h"

#include <cstdint>
#include <cstdlib>
#include <limits>
#include <vector>

#include "core/time/clock.h"

namespace quorvex {
namespace {

constexpr int kStrokesAtATime = 8192;
/// The most strokes that are taken for an outline. No entry is nearly as long, and a whole day may
/// be marked.
constexpr int kLongestOutline = 256;

bool IsSameSecond(const StrokeTime& a, const StrokeTime& b) {
  return a.hour == b.hour && a.minute == b.minute && a.second == b.second;
}

StenoOutline OutlineOf(std::span<const TimedStroke> strokes) {
  StenoOutline outline;
  for (const TimedStroke& next : strokes) {
    outline.layout = next.stroke.layout;
    AppendKeys(outline.keys, next.stroke.keys);
  }
  return outline;
}

std::vector<TimedStroke> StrokesOf(const StenoOutline& outline) {
  std::vector<TimedStroke> strokes(StrokeCount(outline.keys));
  for (std::size_t i = 0; i < strokes.size(); ++i) {
    strokes[i].stroke = {.layout = outline.layout, .keys = KeysAt(outline.keys, i)};
  }
  return strokes;
}

bool BeginsWith(std::span<const TimedStroke> strokes, std::span<const TimedStroke> wanted) {
  return strokes.size() >= wanted.size() &&
         std::equal(wanted.begin(), wanted.end(), strokes.begin(),
                    [](const auto& a, const auto& b) {
                      return a.stroke.layout == b.stroke.layout && a.stroke.keys == b.stroke.keys;
                    });
}

}  // namespace

StenoOutline NoteTape::GetMarkedOutline() const {
  const int count = std::min(last_marked() - first_marked() + 1, kLongestOutline);
  return OutlineOf(notes_->ReadStrokes(first_marked(), count));
}

NoteTape::SuggestionContext NoteTape::GetSuggestionContext() const {
  if (notes_->GetStrokeCount() == 0) return kNoStrokes;
  if (block_mode || anchor != cursor) return kMarked;
  return search.keys.empty() ? kBrowsing : kSearching;
}

// --- Moving and marking

int NoteTape::Nearest(int index) const {
  return std::max(std::min(index, notes_->GetStrokeCount() - 1), 0);
}

void NoteTape::MoveCursor(Move move, bool marking) {
  switch (move) {
    case Move::kUp:
      return GoTo(cursor - 1, marking);
    case Move::kDown:
      return GoTo(cursor + 1, marking);
    case Move::kPageUp:
      return GoTo(cursor - lines, marking);
    case Move::kPageDown:
      return GoTo(cursor + lines, marking);
    case Move::kHome:
      return GoTo(0, marking);
    case Move::kEnd:
      return GoTo(notes_->GetStrokeCount(), marking);
  }
}

void NoteTape::GoTo(int index, bool marking) {
  cursor = Nearest(index);
  EnsureCursorVisible(marking);
}

void NoteTape::EnsureCursorVisible(bool marking) {
  top_stroke = std::clamp(top_stroke, cursor - lines / 2, cursor);
  if (!marking && !block_mode) anchor = cursor;
}

void NoteTape::KeepWithinNotes() {
  for (int* index : {&cursor, &anchor, &top_stroke}) *index = Nearest(*index);
}

void NoteTape::MarkBlock() {
  if (block_mode) MoveCursor(Move::kDown);
  block_mode = true;
}

void NoteTape::Unmark() {
  block_mode = false;
  EnsureCursorVisible();
}

void NoteTape::MoveEdge(bool start, bool later) {
  if (anchor > cursor) std::swap(anchor, cursor);
  const int step = later ? 1 : -1;
  if (start) {
    anchor = std::min(Nearest(anchor + step), cursor);
  } else {
    GoTo(std::max(cursor + step, anchor), true);
  }
}

// --- Finding

int NoteTape::Scan(int from, bool forward, const StrokeTime* time) const {
  const std::vector<TimedStroke> wanted = StrokesOf(search);
  const int count = wanted.empty() ? 0 : notes_->GetStrokeCount();
  const int step = forward ? 1 : -1;
  for (int index = from; index >= 0 && index < count;) {
    const int first = forward ? index : std::max(index - kStrokesAtATime + 1, 0);
    const int end = std::min(first + kStrokesAtATime, count);
    const std::vector<TimedStroke> strokes =
        notes_->ReadStrokes(first, end - first + static_cast<int>(wanted.size()));
    if (std::ssize(strokes) < end - first) break;
    for (; index >= first && index < end; index += step) {
      const auto rest = std::span(strokes).subspan(index - first);
      if (BeginsWith(rest, wanted) && (!time || IsSameSecond(rest[0].time, *time))) return index;
    }
  }
  return -1;
}

bool NoteTape::FindSteno(bool forward) {
  if (search.keys.empty()) return false;
  const int found = Scan(forward ? cursor + 1 : cursor - 1, forward);
  GoTo(found >= 0 ? found : forward ? notes_->GetStrokeCount() : 0);
  return found >= 0;
}

void NoteTape::FindParagraph(std::span<const TimedStroke> strokes) {
  constexpr std::size_t kEnoughToTell = 8;
  if (strokes.empty()) return;
  search = OutlineOf(strokes.first(std::min(strokes.size(), kEnoughToTell)));
  const int same_time = Scan(0, true, &strokes.front().time);
  GoTo(same_time >= 0 ? same_time : Scan(0, true));
}

// --- Changing

Result NoteTape::AddStrokes(const StenoOutline& strokes) {
  const Result added = notes_->AppendStrokes(StrokesOf(strokes));
  MoveCursor(Move::kEnd);
  return added;
}

bool NoteTape::StampTime() {
  TimedStroke stroke;
  if (!notes_->ReadStroke(cursor, stroke)) return true;
  stroke.time = GetLocalTimeBytes();
  if (!notes_->WriteStroke(cursor, stroke)) return false;
  MoveCursor(Move::kDown);
  return true;
}

void NoteTape::RemoveLastStroke() {
  if (cursor != notes_->GetStrokeCount() - 1) return;
  notes_->TruncateStrokes(cursor);
  KeepWithinNotes();
  EnsureCursorVisible();
}

// --- Folds and the font

int FoldOf(int stroke, int fold_size) { return stroke / std::max(fold_size, 1) + 1; }

int FirstStrokeOf(int fold, int fold_size) {
  const std::int64_t stroke = (std::int64_t{fold} - 1) * std::max(fold_size, 1);
  return static_cast<int>(std::clamp<std::int64_t>(stroke, 0, std::numeric_limits<int>::max() - 1));
}

int ZoomedHeight(int height, bool larger) {
  constexpr int kLeastLetters = 1;
  constexpr int kLeastLine = 10;
  // A negative height is that of the letters, a positive one that of the line.
  const int growth = height < 0 ? -1 : 1;
  if (larger) return height + growth;
  return std::abs(height) > (height < 0 ? kLeastLetters : kLeastLine) ? height - growth : height;
}

}  // namespace quorvex
