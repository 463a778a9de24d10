#include "document/files/earlier_jobs.h"

#include <algorithm>
#include <chrono>
#include <iterator>
#include <set>
#include <string>
#include <string_view>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/transcript_file.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// A second job of the same name gets a folder with a number.
constexpr std::string_view kEarlierJobs = "Earlier jobs";

/// Whether the sound with a transcript's name belongs to a job of which this was a part:
/// "day_2.wav" is the second channel of "day".
bool IsChannelOfOther(const fs::path& folder, const fs::path& transcript) {
  const std::string name = transcript.stem().native();
  const std::size_t cut = name.rfind('_');
  return cut != std::string::npos && PathExists(folder / (name.substr(0, cut) + ".wav"));
}

/// What lies where a transcript looks for its files, or in the folder `aside` there.
std::vector<fs::path> ListFiles(const fs::path& transcript, bool with_words,
                                const fs::path& aside = {}) {
  std::vector<fs::path> files;
  for (const auto& [type, name] : kFoldersApart) {
    if (type == ".dix" && !with_words) continue;
    std::set<fs::path> folders{transcript.parent_path()};
    if (IsJob(transcript)) folders.insert(GetFolderFor(transcript, name));
    for (const fs::path& folder : folders) {
      if (type == ".wav" && IsChannelOfOther(folder, transcript)) continue;
      std::ranges::move(FindFilesOfJob(folder / aside, transcript, type),
                        std::back_inserter(files));
    }
  }
  return files;
}

/// Moves files of a transcript into the first folder beside them that has none of it yet. Returns
/// the name of that.
std::string MoveAside(const std::vector<fs::path>& files, const fs::path& transcript,
                      bool with_words) {
  std::string aside(kEarlierJobs);
  for (int number = 2; !ListFiles(transcript, with_words, aside).empty(); ++number) {
    aside = std::string(kEarlierJobs) + ' ' + std::to_string(number);
  }
  for (const fs::path& file : files) {
    const fs::path folder = file.parent_path() / aside;
    std::error_code error;
    const Result made = MakeDirectory(folder);
    if (made) fs::rename(file, folder / file.filename(), error);
    if (!made || error) WriteLog(PathText(file) + " of an earlier job is used by a new one.");
  }
  return aside;
}

/// Whether another transcript names a recording, as a separated volume or a copy does.
bool IsHeardByOthers(const fs::path& recording) {
  return std::ranges::any_of(ListJobs(), [&](const fs::path& job) {
    TranscriptData data;
    return ReadTranscriptHeader(job, data) &&
           std::ranges::any_of(ListNamedRecordings(data.header), [&](const std::u16string& name) {
             return StoredPath(WStringToStdString(name), job.parent_path()) == recording;
           });
  });
}

/// Whether a recording lies there that a deleted job has left to others who hear it. Somebody may
/// also have begun to record before the first stroke, but not for more than an hour.
bool HasOldSound(const fs::path& transcript) {
  const fs::path recording = FindFileOfJob(transcript, "WAVREC", ".wav");
  std::error_code error;
  const auto written = fs::last_write_time(recording, error);
  return !error && (fs::file_time_type::clock::now() - written > std::chrono::hours(1) ||
                    IsHeardByOthers(recording));
}

}  // namespace

fs::path PutFilesAside(const fs::path& transcript) {
  const fs::path notes = FindPlaceForNotes(transcript);
  const bool is_open = DocumentRegistry::Get().notes.FindOpen(notes) != nullptr;
  const bool is_new = !PathExists(transcript) && !WasTakenAway(transcript);
  const bool has_files = WereWrittenLive(notes) || (!PathExists(notes) && HasOldSound(transcript));
  return is_new && !is_open && has_files ? PutAllAside(transcript) : fs::path();
}

fs::path PutAllAside(const fs::path& transcript, bool with_words) {
  const fs::path notes = FindPlaceForNotes(transcript);
  // Others may list that dictionary, or it was made for the new job.
  with_words = with_words && !IsAmongJobs(transcript);
  const std::vector<fs::path> files = ListFiles(transcript, with_words);
  const std::string aside = MoveAside(files, transcript, with_words);
  return files.empty() ? fs::path() : notes.parent_path() / aside;
}

void PutWordsAside(const fs::path& transcript) {
  std::vector<fs::path> files = ListFiles(transcript, true);
  std::erase_if(files, [](const fs::path& file) { return !HasExtension(file, "dix"); });
  MoveAside(files, transcript, true);
}

bool IsFolderAside(const fs::path& folder) {
  return folder.filename().native().starts_with(kEarlierJobs);
}

std::vector<fs::path> ListPutAside(const fs::path& place) {
  std::vector<fs::path> places;
  std::error_code error;
  const fs::path notes = IsJob(place) ? GetNotesOfJob(place) : place;
  fs::directory_iterator entry(notes.parent_path(), error);
  for (; !error && entry != fs::directory_iterator(); entry.increment(error)) {
    const fs::path folder = entry->path().filename();
    if (IsFolderAside(folder)) places.push_back(place.parent_path() / folder / place.filename());
  }
  return places;
}

fs::path FindAmongEarlierJobs(const fs::path& file, const CEngDoc& document) {
  std::error_code error;
  for (const fs::directory_entry& entry : fs::directory_iterator(file.parent_path(), error)) {
    const fs::path found = entry.path() / file.filename();
    const bool may_be_it = IsFolderAside(entry.path()) && PathExists(found) &&
                           !AreNotesOfAnother(fs::path(found).replace_extension(".not"), document);
    if (may_be_it) return found;
  }
  return {};
}

}  // namespace quorvex
