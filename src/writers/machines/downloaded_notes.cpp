#include "writers/machines/downloaded_notes.h"

#include <algorithm>
#include <ctime>

#include "core/text/strings.h"
#include "core/time/time_text.h"

namespace quorvex {
namespace {

std::string NumberedName(std::string_view name, int number) {
  return std::string(name) + "." + IntToString(number / 100) + FormatTwoDigits(number);
}

}  // namespace

void DownloadedNotes::Add(const StenoKeys& keys) {
  recordings_.back().strokes.append(keys.bytes.begin(), keys.bytes.begin() + kPlainStrokeSize);
  ++strokes_;
}

void DownloadedNotes::AddEndMark(const StenoKeys& keys) {
  recordings_.back().end_mark.assign(keys.bytes.begin(), keys.bytes.begin() + kPlainStrokeSize);
}

bool DownloadedNotes::EndRecording() {
  if (recordings_.back().strokes.empty()) return false;
  recordings_.emplace_back();
  return true;
}

bool DownloadedNotes::IsWhole() const {
  return std::ranges::all_of(recordings_, &Recording::is_whole);
}

std::vector<StoredNotes> DownloadedNotes::List(std::string_view name) const {
  const std::string today = FormatDateTimeText(" %#m/%#d/%Y", LocalTime(std::time(nullptr)));
  std::vector<StoredNotes> listed;
  for (const auto& [strokes, end_mark, is_whole] : recordings_) {
    if (strokes.empty()) continue;
    listed.push_back({.line = NumberedName(name, static_cast<int>(listed.size())) + ": " +
                              IntToString(strokes.size() + end_mark.size()) + today +
                              (is_whole ? "" : " (incomplete)"),
                      .strokes = static_cast<int>(strokes.size() / kPlainStrokeSize)});
  }
  return listed;
}

}  // namespace quorvex
