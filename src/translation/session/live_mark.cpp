#include "translation/session/live_mark.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <string>
#include <tuple>

#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/files/saving.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

/// What a stroke has in common in the transcript and in the notes, which only keep frames.
auto Identity(const TimedStroke& stroke) {
  const auto& keys = stroke.stroke.keys.bytes;
  const StrokeTime& time = stroke.time;
  return std::tuple(stroke.milliseconds, time.hour, time.minute, time.second,
                    HundredthsToFrames(time.hundredths), keys[0], keys[1], keys[2]);
}

template <class Visit>
void ForEachUnit(const CEngDoc& document, Visit visit) {
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) visit(unit);
  }
}

int CountUnits(const CEngDoc& document) {
  int count = 0;
  ForEachUnit(document, [&](const ParagraphUnit&) { ++count; });
  return count;
}

void WriteMark(CEngDoc& document, const std::string& mark) {
  document.SetInfoString(DocInfoKey::kLiveSince, StdStringToWString(mark));
  document.EditHeaderKeepingLayout();  // the change log takes it with the header
  CheckAutoSave(document, true);
}

}  // namespace

void SetLiveMark(CEngDoc& document, int first_note) {
  WriteMark(document, std::to_string(first_note) + " " + std::to_string(CountUnits(document)));
}

void ForgetLiveMark(CEngDoc& document) {
  if (!document.GetInfoString(DocInfoKey::kLiveSince).empty()) WriteMark(document, {});
}

std::optional<int> FindMissedNotes(const CEngDoc& document, const CNoteDoc& notes) {
  std::istringstream mark(WStringToStdString(document.GetInfoString(DocInfoKey::kLiveSince)));
  int first = 0;
  std::size_t units_then = 0;
  if (!(mark >> first >> units_then)) return {};
  const int count = notes.GetStrokeCount();
  first = std::clamp(first, 0, count);

  // Passages may have been moved or deleted meanwhile, so the strokes can't just be counted.
  std::multiset<decltype(Identity({}))> units;
  ForEachUnit(document,
              [&](const ParagraphUnit& unit) { units.insert(Identity(unit.ToStroke())); });
  const bool has_grown = units.size() > units_then;
  int missed = first;
  TimedStroke stroke;
  for (int index = first; notes.ReadStroke(index, stroke); ++index) {
    const auto found = units.find(Identity(stroke));
    if (found == units.end()) continue;
    units.erase(found);
    missed = index + 1;
  }
  const bool are_other_notes = has_grown && missed == first;
  return are_other_notes ? count : missed;
}

}  // namespace quorvex
