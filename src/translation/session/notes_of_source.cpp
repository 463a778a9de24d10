#include "translation/session/notes_of_source.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/model/stroke_identity.h"
#include "document/notes/deleted_sittings.h"
#include "document/notes/identified_notes.h"
#include "document/notes/redacted_strokes.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"
#include "translation/strokes/stroke_source.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// What was put under seal elsewhere in the job doesn't go out with the volume.
Result CopyPart(const CEngDoc& volume, const fs::path& from, const fs::path& to) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(from);
  if (!notes) return Result::Failure(PathText(from) + " could not be read.");
  const std::vector<TimedStroke> strokes =
      PutIntoGaps(notes->ReadStrokes(0, notes->GetStrokeCount())).strokes;
  open.Close(notes);
  notes = open.Open(to);
  if (!notes) return Result::Failure(PathText(to) + " could not be written.");
  const Result copied =
      notes->AppendStrokes(LeaveOut(FindPassagesOfOthers(volume, strokes), strokes));
  open.Close(notes);
  if (!copied) DeleteFileForced(to);  // a part would be taken for the whole
  return copied;
}

/// Says that the transcript has the text of all its notes.
void LeaveOutNotesOf(const fs::path& transcript) {
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto text = transcripts.Open(transcript);
  if (!text) return;
  LeaveOutNotes(*text);
  text->Get<Saving>().Finish(false);
  transcripts.Close(text);
}

/// A stroke that a transcript has and its notes lack.
struct LackedStroke {
  std::string identity;
  std::int32_t milliseconds;
  int place;     ///< behind as many strokes of the notes
  bool goes_on;  ///< behind the one before
  std::optional<TimedStroke> noted = {};
};

std::vector<LackedStroke> FindLackedStrokes(const CEngDoc& text,
                                            const std::vector<TimedStroke>& notes) {
  std::map<std::string, int> places;
  std::map<std::string, int> left;  // another day may have the same stroke at the same time
  for (int i = 0; const std::string& stroke : IdentifyNotes(notes)) {
    places.emplace(stroke, i++);
    ++left[stroke];
  }
  const auto for_each = [&text](const auto& use) {
    for (const CParagraph* at = &text.GetFirstParagraph(); at; at = at->Next()) {
      for (const ParagraphUnit& unit : at->units().all()) use(IdentifyStroke(unit), unit);
    }
  };
  for_each([&](const std::string& stroke, const ParagraphUnit&) { --left[stroke]; });
  std::vector<LackedStroke> missing;
  int place = 0;
  bool goes_on = false;
  for_each([&](const std::string& stroke, const ParagraphUnit& unit) {
    const auto own = places.find(stroke);
    const bool is_missing = own == places.end() || (goes_on && left[stroke] < 0);
    if (is_missing) {
      ++left[stroke];
      missing.push_back({stroke, unit.milliseconds, place, goes_on});
    } else {
      place = own->second + 1;
    }
    goes_on = is_missing;
  });
  return missing;
}

/// Takes passages of the missing strokes from the notes of another job. The transcript knows
/// whether they have sound in its own recording.
void TakeFromJob(const fs::path& job, std::vector<LackedStroke>& missing) {
  constexpr int kPassage = 5;  // fewer may be alike by chance
  const std::vector<TimedStroke> notes = ReadNotesFile(job);
  std::map<std::string, const TimedStroke*> noted;
  for (std::size_t i = 0; const std::string& stroke : IdentifyNotes(notes)) {
    const TimedStroke& note = notes[i++];
    if (note.time != StrokeTime()) noted.emplace(stroke, &note);  // or only its keys would tell
  }
  const auto is_there = [&](const LackedStroke& stroke) {
    return !stroke.noted && noted.contains(stroke.identity);
  };
  for (auto first = missing.begin(); first != missing.end();) {
    auto end = first;
    while (end != missing.end() && is_there(*end) && (end == first || end->goes_on)) ++end;
    if (end - first < kPassage) {
      first = std::max(end, first + 1);
      continue;
    }
    for (auto stroke = first; stroke != end; ++stroke) {
      stroke->noted = *noted[stroke->identity];
      stroke->noted->milliseconds = stroke->milliseconds;
    }
    std::uint8_t& flags = first->noted->stroke.flags;
    flags = (flags & ~kChosenMode) | kBeginsSitting | kBehindGap;
    (end - 1)->noted->stroke.flags |= kPauseFollows;
    first = end;
  }
}

std::vector<TimedStroke> JoinNotes(const std::vector<TimedStroke>& notes,
                                   std::vector<LackedStroke> missing) {
  std::ranges::stable_sort(missing, {}, &LackedStroke::place);
  std::vector<TimedStroke> all;
  auto next = missing.begin();
  for (int i = 0; i <= std::ssize(notes); ++i) {
    for (; next != missing.end() && next->place == i; ++next) {
      if (next->noted) all.push_back(*next->noted);
    }
    if (i < std::ssize(notes)) all.push_back(notes[i]);
  }
  return all;
}

}  // namespace

void TakeNotesOfSource(const fs::path& transcript) {
  const fs::path own = GetNotesOfJob(transcript);
  const auto text = PathExists(own) ? nullptr : ReadJobQuietly(transcript);
  // Whoever has emptied a copy begins a job of its own.
  if (!text || !HasWordsOfStrokes(*text)) return;
  text->SetPath(transcript);
  if (const fs::path notes = FindNotes(*text); notes != own) {
    const bool is_volume = !ListNamedRecordings(text->header(), kOthersRecording).empty();
    const Result taken = is_volume ? CopyPart(*text, notes, own) : CopyFileWhole(notes, own);
    if (!taken) return WriteLog(taken.reason());
    if (is_volume) LeaveOutNotesOf(transcript);  // they are in the text already
  }
  TakeNotesOfOtherDays(transcript);
}

void TakeNotesOfOtherDays(const fs::path& transcript) {
  const auto text = ReadJobQuietly(transcript);
  if (!text || WasInterrupted(*text) || !HasWordsOfStrokes(*text)) return;
  const fs::path path = GetNotesOfJob(transcript);
  const std::vector<TimedStroke> own = ReadNotesFile(path);
  // Otherwise some of them have no text yet, and nobody could say any more which.
  if (text->GetInfoInt(DocInfoKey::kNotesInText) < std::ssize(own)) return;
  if (!own.empty() && !AreNotesOf(path, *text)) return;  // another job has got its name
  std::vector<LackedStroke> missing = FindLackedStrokes(*text, own);
  if (missing.empty()) return;
  for (const fs::path& job : ListOtherNotes(path)) TakeFromJob(job, missing);
  const std::vector<TimedStroke> all = JoinNotes(own, std::move(missing));
  if (all.size() == own.size()) return;
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(path);
  if (!notes) return;
  const bool are_written = ReplaceStrokes(*notes, all);
  open.Close(notes);
  if (are_written) LeaveOutNotesOf(transcript);
}

}  // namespace quorvex
