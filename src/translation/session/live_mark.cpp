#include "translation/session/live_mark.h"

#include <algorithm>
#include <chrono>
#include <set>
#include <sstream>
#include <string>
#include <string_view>
#include <tuple>

#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "document/files/job_files.h"
#include "document/files/saving.h"
#include "document/job/day_on_air.h"
#include "translation/session/live_state.h"
#include "writers/notes/note_doc.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

/// By what a stroke of the transcript is found in the notes: its keys and its times, in frames
/// since notes keep no hundredths of a second.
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

constexpr int kBegins = 1, kOthersNotes = 2;
constexpr char kPlace = '@';  ///< before the place in the writer

struct LiveMark {
  int first_note = 0;
  std::size_t units = 0;        ///< strokes in the transcript when the mark was set
  bool begins_sitting = false;  ///< the first note does
  bool has_others_notes = false;
  std::string place = {};       ///< see `KeepLivePlace`
  std::filesystem::path notes;  ///< empty: those of the job
};

std::optional<LiveMark> ReadMark(const CEngDoc& document) {
  std::istringstream text(WideToUtf8(document.GetInfoString(DocInfoKey::kLiveSince)));
  LiveMark mark;
  if (!(text >> mark.first_note >> mark.units)) return {};
  // Marks of earlier versions don't say whether a sitting begins: the file's name comes at once.
  int bits = 0;
  if ((text >> std::ws).peek() != '/') text >> bits;
  mark.begins_sitting = bits & kBegins;
  mark.has_others_notes = bits & kOthersNotes;
  if ((text >> std::ws).peek() == kPlace) text.ignore() >> mark.place;
  std::string notes;
  std::getline(text >> std::ws, notes);
  mark.notes = notes;
  return mark;
}

std::string DescribeMark(const LiveMark& mark) {
  const int bits = (mark.begins_sitting ? kBegins : 0) | (mark.has_others_notes ? kOthersNotes : 0);
  std::string text = std::to_string(mark.first_note) + ' ' + std::to_string(mark.units) + ' ' +
                     std::to_string(bits);
  if (!mark.place.empty()) text += std::string(" ") + kPlace + mark.place;
  if (!mark.notes.empty()) text += ' ' + mark.notes.native();
  return text;
}

void WriteMark(CEngDoc& document, std::string_view mark) {
  document.SetInfoString(DocInfoKey::kLiveSince, Utf8ToWide(mark));
  document.EditHeaderKeepingLayout();  // the change log takes it with the header
  // Whoever copies the files from a broken computer leaves the hidden log behind.
  if (!mark.empty()) WriteFile(document, true, false);
  CheckAutoSave(document, true);
}

}  // namespace

void SetLiveMark(CEngDoc& document, int first_note, bool begins_sitting,
                 const std::filesystem::path& notes, bool are_others) {
  WriteMark(document, DescribeMark({.first_note = first_note,
                                    .units = static_cast<std::size_t>(CountUnits(document)),
                                    .begins_sitting = begins_sitting,
                                    .has_others_notes = are_others,
                                    .place = FindLivePlace(document),
                                    .notes = notes}));
}

bool WasInterrupted(const CEngDoc& document) {
  return !document.GetInfoString(DocInfoKey::kLiveSince).empty();
}

bool GoesOnOffAir(const CEngDoc& document) {
  return WasInterrupted(document) ? document.GetInfoInt(DocInfoKey::kLiveOutputIsOff) != 0
                                  : HasJustEndedOffAir(document);
}

std::string FindLivePlace(const CEngDoc& document) {
  return ReadMark(document).value_or(LiveMark()).place;
}

void KeepLivePlace(CEngDoc& document, const std::string& place) {
  std::optional<LiveMark> mark = ReadMark(document);
  if (!mark || mark->place == place) return;
  mark->place = place;
  document.SetInfoString(DocInfoKey::kLiveSince, Utf8ToWide(DescribeMark(*mark)));
  document.EditHeaderKeepingLayout();
}

bool MayGoOn(const std::filesystem::path& notes) {
  constexpr std::chrono::hours kGoesOnWithin{1};
  std::error_code error;
  const auto written = std::filesystem::last_write_time(notes, error);
  return !error && std::filesystem::file_time_type::clock::now() - written < kGoesOnWithin;
}

void ForgetLiveMark(CEngDoc& document) {
  if (!WasInterrupted(document)) return;
  for (const DocInfoKey key : {DocInfoKey::kLiveAirMark, DocInfoKey::kLiveOutputIsOff,
                               DocInfoKey::kLiveRecordingIsPaused}) {
    document.SetInfoString(key, {});
  }
  WriteMark(document, {});
}

std::optional<LiveSwitches> FindLiveSwitches(const CEngDoc& document) {
  if (!WasInterrupted(document)) return {};
  const std::optional<LiveState> state = FindLiveState(document);
  return LiveSwitches{document.GetInfoString(DocInfoKey::kLiveAirMark),
                      document.GetInfoString(DocInfoKey::kLiveOutputIsOff),
                      state ? state->unsent : UnsentText()};
}

void KeepLiveSwitches(CEngDoc& document, const LiveSwitches& switches) {
  document.SetInfoString(DocInfoKey::kLiveAirMark, switches.air_mark);
  document.SetInfoString(DocInfoKey::kLiveOutputIsOff, switches.outputs_off);
  KeepUnsentText(document, switches.unsent);
}

bool HasNewNotes(const CEngDoc& document, const CNoteDoc& notes) {
  const std::optional<LiveMark> mark = ReadMark(document);
  return mark && mark->first_note < notes.GetStrokeCount();
}

bool BeginsSitting(const CEngDoc& document, int note) {
  const std::optional<LiveMark> mark = ReadMark(document);
  return mark && mark->begins_sitting && mark->first_note == note;
}

std::filesystem::path FindMovedNotes(const CEngDoc& document) {
  return ReadMark(document).value_or(LiveMark()).notes;
}

std::filesystem::path FindOthersNotes(const CEngDoc& document) {
  const LiveMark mark = ReadMark(document).value_or(LiveMark());
  return mark.has_others_notes && PathExists(mark.notes) ? mark.notes : std::filesystem::path();
}

std::optional<TimedStroke> ReadNote(const CNoteDoc& notes, int index) {
  TimedStroke stroke;
  if (!notes.ReadStroke(index, stroke)) return {};
  ApplyRules({&stroke, 1});
  return stroke;
}

int FindFirstWithoutText(const CEngDoc& document, const CNoteDoc& notes, int from) {
  // Passages may have been moved or deleted meanwhile, so the strokes can't just be counted.
  std::multiset<decltype(Identity({}))> units;
  ForEachUnit(document,
              [&](const ParagraphUnit& unit) { units.insert(Identity(unit.ToStroke())); });
  // Each stands for one stroke of the notes: machines that keep no time have many that are alike.
  int missed = from;
  for (int index = 0; const auto stroke = ReadNote(notes, index); ++index) {
    const auto found = units.find(Identity(*stroke));
    if (found == units.end()) continue;
    units.erase(found);
    missed = std::max(missed, index + 1);
  }
  return missed;
}

std::optional<int> FindMissedNotes(const CEngDoc& document, const CNoteDoc& notes) {
  const std::optional<LiveMark> mark = ReadMark(document);
  if (!mark) return {};
  const int count = notes.GetStrokeCount();
  const int first = std::clamp(mark->first_note, 0, count);
  const int missed = FindFirstWithoutText(document, notes, first);
  const bool has_grown = static_cast<std::size_t>(CountUnits(document)) > mark->units;
  TimedStroke next;
  const bool are_for_job = notes.ReadStroke(missed, next) && BeginsReadIn(next);
  const bool are_other_notes = has_grown && missed == first && !are_for_job;
  return are_other_notes ? count : missed;
}

bool ComesFrom(const CEngDoc& document, const CNoteDoc& notes) {
  return WasInterrupted(document) || GetNotesOfJob(document.GetPath()) == notes.path();
}

int CountHeld(const CEngDoc& document) {
  const std::optional<LiveMark> mark = ReadMark(document);
  if (!mark) return document.GetInfoInt(DocInfoKey::kNotesInText);
  const std::optional<LiveState> state = FindLiveState(document);
  return std::max(mark->first_note, state ? state->notes : 0);
}

std::vector<TimedStroke> FindLostNotes(const CEngDoc& document, const CNoteDoc& notes) {
  const int lost = ComesFrom(document, notes) ? CountHeld(document) - notes.GetStrokeCount() : 0;
  if (lost <= 0) return {};
  std::multiset<decltype(Identity({}))> noted;
  for (int i = 0; const auto stroke = ReadNote(notes, i); ++i) noted.insert(Identity(*stroke));
  // What stands before strokes of the notes may come from elsewhere.
  std::vector<TimedStroke> strokes;
  ForEachUnit(document, [&](const ParagraphUnit& unit) {
    TimedStroke stroke = unit.ToStroke();
    const auto found = noted.find(Identity(stroke));
    if (found != noted.end()) {
      noted.erase(found);
      return strokes.clear();
    }
    stroke.stroke.flags = kRulesApplied;
    strokes.push_back(stroke);
  });
  // Notes that go on otherwise than the transcript have lost nothing: a colleague has written on in
  // a copy of it.
  const auto last = ReadNote(notes, notes.GetStrokeCount() - 1);
  if (last && noted.contains(Identity(*last))) return {};
  if (std::ssize(strokes) > lost) strokes.erase(strokes.begin(), strokes.end() - lost);
  return strokes;
}

}  // namespace quorvex
