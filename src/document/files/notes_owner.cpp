#include "document/files/notes_owner.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/files.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/transcript_data.h"
#include "document/files/transcript_file.h"
#include "document/model/stroke_identity.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

using Strokes = std::set<std::string>;  ///< their identities

/// Text that no stroke has written may have empty ones.
void Add(Strokes& strokes, const ParagraphUnit& unit) {
  if (unit.keys != StenoKeys()) strokes.insert(IdentifyStroke(unit));
}

/// The file is read as it is: another program may be writing into it.
std::vector<TimedStroke> ReadNotes(const fs::path& path) {
  std::string file;
  if (!ReadWholeFile(path, file) || !StrokeFile::IsNotes(file)) return {};
  std::vector<TimedStroke> strokes;
  StrokeRecord record;
  std::string_view rest = std::string_view(file).substr(StrokeFile::kMark.size());
  for (; rest.size() >= record.size(); rest.remove_prefix(record.size())) {
    std::ranges::copy(rest.substr(0, record.size()), record.begin());
    strokes.push_back(FromStrokeRecord(record));
  }
  return strokes;
}

Strokes GetStrokesOfNotes(const fs::path& path) {
  Strokes strokes;
  for (const TimedStroke& stroke : ReadNotes(path)) Add(strokes, ParagraphUnit(stroke));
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

bool AreDifferent(const Strokes& a, const Strokes& b) {
  return !a.empty() && !b.empty() && !AreSame(a, b);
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

bool HasAllStrokesOf(const fs::path& job, const CEngDoc& copy) {
  Strokes known = GetStrokesOfNotes(GetNotesOfJob(job));
  const Strokes noted = GetStrokesOfNotes(GetNotesOfJob(copy.GetPath()));
  const Strokes written = GetStrokes(copy);
  if (known.empty() || written.empty() || !std::ranges::includes(known, noted)) return false;
  known.merge(ReadStrokesOfText(job));  // there, rules may have changed some
  return std::ranges::includes(known, written);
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

bool WereWrittenLive(const fs::path& notes) {
  return std::ranges::any_of(ReadNotes(notes), [](const TimedStroke& stroke) {
    return (stroke.stroke.flags & kReadIn) == 0;
  });
}

}  // namespace quorvex
