#include "document/files/notes_owner.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "document/files/named_recordings.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"
#include "document/model/stroke_identity.h"
#include "settings/user_set.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

using Strokes = std::set<std::string>;  ///< their identities

/// Text that no stroke has written may have empty ones.
void Add(Strokes& strokes, const ParagraphUnit& unit) {
  if (unit.keys != StenoKeys()) strokes.insert(IdentifyStroke(unit));
}

std::vector<TimedStroke> ParseNotes(std::string_view notes) {
  if (!StrokeFile::IsNotes(notes)) return {};
  std::vector<TimedStroke> strokes;
  StrokeRecord record;
  std::string_view rest = notes.substr(StrokeFile::kMark.size());
  for (; rest.size() >= record.size(); rest.remove_prefix(record.size())) {
    std::ranges::copy(rest.substr(0, record.size()), record.begin());
    strokes.push_back(FromStrokeRecord(record));
  }
  return strokes;
}

/// What notes begin with. Years of them lie in one folder.
std::vector<TimedStroke> ReadFirstStrokes(const fs::path& path, std::size_t count) {
  std::string file(StrokeFile::kMark.size() + count * sizeof(StrokeRecord), '\0');
  std::ifstream stream(path, std::ios::binary);
  stream.read(file.data(), std::ssize(file));
  file.resize(static_cast<std::size_t>(stream.gcount()));
  return ParseNotes(file);
}

Strokes GetStrokesOfNotes(const fs::path& path) {
  Strokes strokes;
  for (const TimedStroke& stroke : ReadNotesFile(path)) Add(strokes, ParagraphUnit(stroke));
  return strokes;
}

Strokes GetStrokes(const CEngDoc& transcript) {
  Strokes strokes;
  for (const CParagraph* at = &transcript.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) Add(strokes, unit);
  }
  return strokes;
}

Strokes ReadStrokesOfText(const fs::path& path) {
  if (const auto open = DocumentRegistry::Get().transcripts.FindOpen(path)) {
    return GetStrokes(*open);
  }
  std::string file;
  TranscriptData data;
  if (!ReadWholeFile(path, file) || !ReadTranscript(file, data)) return {};
  Strokes strokes;
  for (const StoredParagraph& paragraph : data.paragraphs) {
    for (const ParagraphUnit& unit : paragraph.content.units) Add(strokes, unit);
  }
  return strokes;
}

/// On two days, a few strokes may have the same keys at the same time.
bool AreSame(const Strokes& a, const Strokes& b) {
  const Strokes& fewer = a.size() < b.size() ? a : b;
  const Strokes& more = a.size() < b.size() ? b : a;
  const auto shared =
      std::ranges::count_if(fewer, [&more](const auto& stroke) { return more.contains(stroke); });
  return shared > 0 && 2 * shared >= std::ssize(fewer);
}

/// Jobs from which a transcript may come. One that was translated anew has another time of
/// creation, and is known by the names that are left of it.
std::vector<fs::path> ListPossibleSources(const CEngDoc& transcript) {
  const fs::path& path = transcript.GetPath();
  const std::u16string created = transcript.GetInfoString(DocInfoKey::kDateTime);
  std::vector<fs::path> jobs = created.empty() ? std::vector<fs::path>() : ListJobs();
  // A scopist has years of texts without notes, and reading each takes time.
  std::erase_if(jobs, [&](const fs::path& job) {
    return !PathExists(GetNotesOfJob(job)) || ReadCreation(job) != created;
  });
  const auto& dictionaries = transcript.header().dictionaries;
  if (!dictionaries.empty()) jobs.push_back(FindFormerPlace(path, dictionaries.front().name));
  for (const std::u16string& name : ListNamedRecordings(transcript.header())) {
    const fs::path recording = StoredPath(WStringToStdString(name), path.parent_path());
    jobs.push_back(GetTranscriptOf(recording, "WAVREC"));
  }
  std::vector<fs::path> places;
  for (const fs::path& job : jobs) {
    if (job.empty()) continue;
    for (const fs::path& place : {job, path.parent_path() / job.filename()}) {
      if (place != path) places.push_back(place);
      std::ranges::move(ListPutAside(place), std::back_inserter(places));
    }
  }
  return places;
}

bool AreDifferent(const Strokes& a, const Strokes& b) {
  return !a.empty() && !b.empty() && !AreSame(a, b);
}

using Passage = std::span<const TimedStroke>;

/// The first strokes of notes, and those of each passage that was copied in behind them.
std::vector<Passage> ListPassages(const std::vector<TimedStroke>& notes) {
  constexpr std::size_t kEnough = 5;  // another day may have one or two at the same time
  std::vector<Passage> passages;
  for (std::size_t i = 0; i < notes.size(); ++i) {
    const bool is_first = i == 0 || (LacksPlace(notes[i]) && IsBehindGap(notes[i]));
    if (is_first) passages.emplace_back(notes.begin() + i, 0);
    const std::size_t count = passages.back().size();
    if (count < kEnough) passages.back() = {passages.back().data(), count + 1};
  }
  return passages;
}

bool Hold(const std::vector<TimedStroke>& notes, Passage passage) {
  const auto is_same = [](const TimedStroke& a, const TimedStroke& b) {
    return a.stroke.keys == b.stroke.keys && a.time == b.time && a.time != StrokeTime();
  };
  return !std::ranges::search(notes, passage, is_same).empty();
}

}  // namespace

bool AreNotesOf(const fs::path& notes, const CEngDoc& transcript) {
  const Strokes noted = GetStrokesOfNotes(notes);
  return !noted.empty() && AreSame(noted, GetStrokes(transcript));
}

bool AreNotesOfAnother(const fs::path& notes, const CEngDoc& transcript) {
  return AreDifferent(GetStrokesOfNotes(notes), GetStrokes(transcript));
}

bool AreNotesOfAnother(const fs::path& notes, const fs::path& transcript) {
  const Strokes noted = GetStrokesOfNotes(notes);
  return !noted.empty() && AreDifferent(noted, ReadStrokesOfText(transcript));
}

bool AreOfDifferentJobs(const fs::path& a, const fs::path& b) {
  return AreDifferent(ReadStrokesOfText(a), ReadStrokesOfText(b));
}

fs::path FindSourceJob(const CEngDoc& transcript) {
  const Strokes written = GetStrokes(transcript);
  fs::path found;
  // Another volume may have notes with the strokes of some pages.
  auto most = (std::ssize(written) + 1) / 2;
  for (const fs::path& job :
       written.empty() ? std::vector<fs::path>() : ListPossibleSources(transcript)) {
    const Strokes noted = GetStrokesOfNotes(GetNotesOfJob(job));
    const auto shared = std::ranges::count_if(
        written, [&noted](const auto& stroke) { return noted.contains(stroke); });
    if (shared < most) continue;
    most = shared + 1;
    found = job;
  }
  return found;
}

fs::path FindNotes(const CEngDoc& transcript) {
  const fs::path own = GetNotesOfJob(transcript.GetPath());
  const fs::path source = PathExists(own) ? fs::path() : FindSourceJob(transcript);
  return source.empty() ? own : GetNotesOfJob(source);
}

bool HasAllStrokesOf(const fs::path& job, const CEngDoc& copy) {
  Strokes known = GetStrokesOfNotes(GetNotesOfJob(job));
  const Strokes noted = GetStrokesOfNotes(GetNotesOfJob(copy.GetPath()));
  const Strokes written = GetStrokes(copy);
  if (known.empty() || written.empty() || !std::ranges::includes(known, noted)) return false;
  known.merge(ReadStrokesOfText(job));  // there, rules may have changed some
  return std::ranges::includes(known, written);
}

bool HaveMissingStrokesOf(const fs::path& transcript, const fs::path& notes) {
  const Strokes own = GetStrokesOfNotes(GetNotesOfJob(transcript));
  Strokes missing = ReadStrokesOfText(transcript);
  std::erase_if(missing, [&own](const std::string& stroke) { return own.contains(stroke); });
  return AreSame(GetStrokesOfNotes(notes), missing);
}

bool WasRecordedElsewhere(const fs::path& notes, const CEngDoc& copy) {
  constexpr int kFewest = 5;  // in a row; rules may have changed one or two
  const Strokes noted = GetStrokesOfNotes(notes);
  int missing = 0;
  for (const CParagraph* at = &copy.GetFirstParagraph(); at && !noted.empty(); at = at->Next()) {
    for (const ParagraphUnit& stroke : at->units().all()) {
      if (ShownElapsed(stroke.milliseconds) == 0 || stroke.keys == StenoKeys()) continue;
      missing = noted.contains(IdentifyStroke(stroke)) ? 0 : missing + 1;
      if (missing == kFewest) return true;
    }
  }
  return false;
}

std::vector<TimedStroke> ReadNotesFile(const fs::path& path) {
  std::string file;
  return ReadWholeFile(path, file) ? ParseNotes(file) : std::vector<TimedStroke>();
}

std::vector<fs::path> ListOtherNotes(const fs::path& notes) {
  const fs::path all = GetUserSet().ResolveFolder("NOT");
  const std::vector<fs::path> of_cases = ListFoldersWith("not", all);
  std::set<fs::path> folders(of_cases.begin(), of_cases.end());
  folders.insert({all, notes.parent_path()});
  std::vector<fs::path> others;
  for (const fs::path& folder : folders) {
    for (fs::path& other : FindFiles(folder, "*.not")) {
      const bool is_others = !IsSameFile(other, notes) && PathExists(GetTranscriptOf(other));
      if (is_others) others.push_back(std::move(other));
    }
  }
  return others;
}

std::vector<fs::path> FindSources(const fs::path& notes) {
  const std::vector<TimedStroke> strokes = ReadNotesFile(notes);
  const std::vector<Passage> passages = ListPassages(strokes);
  if (passages.empty()) return {};
  const bool are_whole = std::ranges::none_of(
      passages, [](Passage each) { return LacksPlace(each[0]) && IsBehindGap(each[0]); });
  std::vector<fs::path> sources;
  for (fs::path& other : ListOtherNotes(notes)) {
    const std::vector<TimedStroke> others =
        are_whole ? ReadFirstStrokes(other, passages.front().size()) : ReadNotesFile(other);
    const auto are_there = [&](Passage each) { return Hold(others, each); };
    if (std::ranges::any_of(passages, are_there)) sources.push_back(std::move(other));
  }
  return sources;
}

bool WereWrittenLive(const fs::path& notes) {
  return std::ranges::any_of(ReadNotesFile(notes), [](const TimedStroke& stroke) {
    return (stroke.stroke.flags & kReadIn) == 0;
  });
}

}  // namespace quorvex
