#include "document/files/case_files.h"

#include <algorithm>
#include <ctime>
#include <iterator>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "dictionary/dix_copying.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/notes_owner.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The folder for what earlier jobs have left where a new one begins. A second one of the same name
/// gets a folder with a number.
constexpr std::string_view kEarlierJobs = "Earlier jobs";

bool IsFolderAside(const fs::path& folder) {
  return folder.filename().native().starts_with(kEarlierJobs);
}

/// Where a transcript of a case would be if it were among the jobs themselves.
fs::path PlaceAmongJobs(const fs::path& transcript) {
  return GetUserSet().ResolveFolder("JOB") / transcript.filename();
}

/// Parts of a job share its recording and its words.
bool IsPartOf(const fs::path& transcript, const fs::path& job) {
  return transcript.stem().native().starts_with(job.stem().native() + '_');
}

std::time_t ReadTimeOfCreation(const fs::path& transcript) {
  return WideTextToInt64(ReadCreation(transcript).value_or(u""));
}

/// Leaves in a copied dictionary what was defined before that time. Entries without a time are
/// speakers, which every job has in its transcript.
void ForgetEntriesSince(std::time_t time, const fs::path& dictionary) {
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease copy = registry.Open(dictionary);
  if (!copy) return;
  for (const DixEntry& entry : copy->store().Snapshot()) {
    if (entry.created == 0 || entry.created >= time) copy->DeleteEntry(entry);
  }
  registry.Close(copy);
}

/// A copy of another job, or of what all jobs begin with, gets the words of that one, too. If that
/// one began later and has only taken the name, these are the words until then.
void CopyDictionaries(const fs::path& from, const fs::path& to) {
  const std::time_t begun = ReadTimeOfCreation(from);
  const bool is_later = begun > ReadTimeOfCreation(to);
  const fs::path folder = FindFileOfJob(from, "DIXJOB", ".dix").parent_path();
  for (const fs::path& file : FindFilesOfJob(folder, from, ".dix")) {
    const std::string rest = file.filename().native().substr(from.stem().native().size());
    const fs::path name = to.stem().native() + rest;
    const fs::path target = GetFolderFor(to, "DIXJOB") / name;
    if (PathExists(target) || PathExists(to.parent_path() / name)) continue;
    SaveForCopy(file, DocumentRegistry::Get().dictionaries);
    const Result copied = CopyFileWhole(file, target);
    if (!copied) WriteLog(copied.reason());
    if (copied && is_later) ForgetEntriesSince(begun, target);
  }
}

/// The sound until then stays one file for both, which may be large. The copy goes on recording
/// into one of its own, and hears this as sound that was brought from elsewhere.
void ShareRecording(const fs::path& from, const fs::path& to) {
  const fs::path own = FindFileOfJob(to, "WAVREC", ".wav");
  if (PathExists(own)) return;
  const std::size_t name = from.stem().native().size();
  for (const fs::path& file :
       FindFilesOfJob(FindFileOfJob(from, "WAVREC", ".wav").parent_path(), from, ".wav")) {
    const fs::path brought =
        own.parent_path() / (own.stem().native() + " (1)" + file.filename().native().substr(name));
    std::error_code error;
    if (!PathExists(brought)) fs::create_hard_link(file, brought, error);
    if (error) WriteLog("A copied case has no sound of its first days: " + error.message());
  }
}

/// Whether a transcript that is still to be opened under its new name lists this one's dictionary,
/// or one that has it besides its own.
bool IsListedBeside(const fs::path& transcript, const std::string& dictionary) {
  return std::ranges::any_of(FindFiles(transcript.parent_path(), "*.qvx"), [&](const auto& other) {
    TranscriptData data;
    return other != transcript && ReadTranscriptHeader(other, data) &&
           std::ranges::count(data.header.dictionaries, dictionary, &JobDictionaryRef::name) > 0;
  });
}

void MoveFile(const fs::path& file, const fs::path& target, bool leaves_copy) {
  if (PathExists(target)) return;
  if (HasExtension(file, "dix")) SaveForCopy(file, DocumentRegistry::Get().dictionaries);
  std::error_code error;
  if (leaves_copy) {
    fs::copy_file(file, target, error);
  } else {
    fs::rename(file, target, error);
  }
  if (error) WriteLog(PathText(file) + " can't be brought along: " + error.message());
}

void MoveFiles(const fs::path& from, const fs::path& to) {
  const std::string name = from.stem().native();
  for (const auto& [type, folder] : kFoldersApart) {
    const bool is_dictionary = type == ".dix";
    // Under its own name a transcript also finds what lies among those of all jobs.
    if (is_dictionary && IsAmongJobs(from) && from.stem() == to.stem()) continue;
    const fs::path source =
        IsJob(from) ? FindFileOfJob(from, folder, type).parent_path() : from.parent_path();
    const fs::path target = source == to.parent_path() ? source : GetFolderFor(to, folder);
    for (const fs::path& file : FindFilesOfJob(source, from, type)) {
      const std::string rest = file.filename().native().substr(name.size());
      MoveFile(file, target / (to.stem().native() + rest),
               is_dictionary && IsListedBeside(to, NameOwnDictionary(from)));
    }
    std::error_code ignored;
    if (IsFolderAside(source)) fs::remove(source, ignored);  // when it's empty now
  }
}

/// Copies of one transcript each have the notes and the words, and hear what was recorded until
/// then.
void ShareFiles(const fs::path& from, const fs::path& to) {
  if (from.stem() != to.stem()) CopyDictionaries(from, to);
  const Result copied = CopyFileWhole(GetNotesOfJob(from), GetNotesOfJob(to));
  if (!copied) WriteLog(copied.reason());
  ShareRecording(from, to);
}

/// Whether a copy of the transcript, here or there, still lacks its notes, too.
bool IsSoughtByCopy(const fs::path& transcript, const fs::path& place) {
  const auto created = ReadCreation(transcript);
  const auto is_copy = [&](const fs::path& other) {
    return !PathExists(GetNotesOfJob(other)) && !IsSameFile(other, transcript) &&
           ReadCreation(other) == created;
  };
  return std::ranges::any_of(FindFiles(transcript.parent_path(), "*.qvx"), is_copy) ||
         std::ranges::any_of(FindFiles(place.parent_path(), "*.qvx"), is_copy);
}

/// What later jobs have put aside at a place, as if the texts were there, too.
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

/// Where a transcript may have left its files. Outside of the jobs lie copies, which take nothing
/// from where their job may still be.
std::vector<fs::path> ListFormerPlaces(const fs::path& transcript, const fs::path& former) {
  std::vector<fs::path> places{PlaceAmongJobs(transcript), transcript};
  if (!former.empty()) {
    places.insert(places.begin(), {former, transcript.parent_path() / former.filename()});
  }
  std::vector<fs::path> found = IsJob(transcript) ? places : std::vector<fs::path>();
  for (const fs::path& place : places) {
    std::ranges::move(ListPutAside(place), std::back_inserter(found));
  }
  return found;
}

/// Brings what was left elsewhere when the transcript got another name or place. Parts of a job
/// share its recording, and a block that was written to a file names it.
void BringLeftFiles(const CEngDoc& document, const fs::path& former) {
  const fs::path& path = document.GetPath();
  if (!document.GetUserData(u"WAV").empty() || PathExists(GetNotesOfJob(path))) return;
  for (const fs::path& place : ListFormerPlaces(path, former)) {
    if (IsPartOf(path, place) || PathExists(place)) continue;
    if (!AreNotesOf(GetNotesOfJob(place), document)) continue;
    return IsSoughtByCopy(path, place) ? ShareFiles(place, path) : MoveFiles(place, path);
  }
}

/// Whether the sound with a transcript's name belongs to a job of which this was a part:
/// "day_2.wav" is the second channel of "day".
bool IsChannelOfOther(const fs::path& folder, const fs::path& transcript) {
  const std::string name = transcript.stem().native();
  const std::size_t cut = name.rfind('_');
  return cut != std::string::npos && PathExists(folder / (name.substr(0, cut) + ".wav"));
}

/// Puts what a job has of one type into a folder beside it.
void PutAside(const fs::path& folder, const fs::path& transcript, std::string_view type,
              const fs::path& aside) {
  if (type == ".wav" && IsChannelOfOther(folder, transcript)) return;
  for (const fs::path& file : FindFilesOfJob(folder, transcript, type)) {
    std::error_code error;
    const Result made = MakeDirectory(folder / aside);
    if (made) fs::rename(file, folder / aside / file.filename(), error);
    if (!made || error) WriteLog(PathText(file) + " of an earlier job is used by a new one.");
  }
}

}  // namespace

bool MayHaveFilesAmongJobs(const fs::path& transcript) {
  const fs::path common = PlaceAmongJobs(transcript);
  return !GetCaseOf(transcript.parent_path()).empty() && !PathExists(common) &&
         !PathExists(GetNotesOfJob(transcript)) && PathExists(GetNotesOfJob(common));
}

std::string NameOwnDictionary(const fs::path& transcript) {
  const fs::path own = GetFolderFor(transcript, "DIXJOB") / transcript.stem();
  return PathText(MakeRelativePath(own, GetUserSet().ResolveFolder("DIXJOB")));
}

fs::path FindOtherOwner(const fs::path& transcript, std::string_view dictionary) {
  const EditSettings& edit = GetUserSet().settings.edit;
  const bool is_of_all_jobs =
      edit.use_master_job && !edit.dictionaries.empty() &&
      StoredPath(edit.dictionaries.front().name).stem() == StoredPath(dictionary).filename();
  if (is_of_all_jobs) return {};
  fs::path other = FindFormerPlace(transcript, dictionary);
  const fs::path beside = transcript.parent_path() / other.filename();
  // On another computer the job may have been in no case.
  if (GetFolderPart(dictionary).empty() && IsRegularFile(beside)) other = beside;
  const bool has_words_of_job = !IsJob(transcript) && other != beside;
  TranscriptData data;
  if (has_words_of_job || other.stem() == transcript.stem() || IsPartOf(transcript, other) ||
      !IsRegularFile(other) || !ReadTranscriptHeader(transcript, data) ||
      data.header.user_data.contains(u"WAV")) {
    return {};
  }
  const std::time_t created = ReadTimeOfCreation(transcript);
  return created != 0 && ReadTimeOfCreation(other) >= created ? other : fs::path();
}

void BringFilesOfJob(const CEngDoc& document) {
  const fs::path& path = document.GetPath();
  const auto& dictionaries = document.header().dictionaries;
  const fs::path owner =
      dictionaries.empty() ? fs::path() : FindOtherOwner(path, dictionaries.front().name);
  if (!owner.empty()) CopyDictionaries(owner, path);
  const fs::path former =
      dictionaries.empty() ? fs::path() : FindFormerPlace(path, dictionaries.front().name);
  const bool is_of_case = IsJob(path) && !IsAmongJobs(path) && former.stem() == path.stem();
  if (is_of_case && !PathExists(former) && !IsAmongJobs(former)) {
    MoveFiles(former, path);
  } else if (is_of_case && ReadCreation(former) == ReadCreation(path)) {
    CopyDictionaries(former, path);
    ShareRecording(former, path);
  }
  BringLeftFiles(document, former);
}

fs::path PutFilesAside(const fs::path& transcript) {
  const fs::path notes = FindPlaceForNotes(transcript);
  const bool is_open = DocumentRegistry::Get().notes.FindOpen(notes) != nullptr;
  const bool is_new = !PathExists(transcript) && !WasTakenAway(transcript);
  if (!is_new || is_open || !WereWrittenLive(notes)) return {};
  std::string aside(kEarlierJobs);
  for (int number = 2; PathExists(notes.parent_path() / aside / notes.filename()); ++number) {
    aside = std::string(kEarlierJobs) + ' ' + std::to_string(number);
  }
  for (const auto& [type, name] : kFoldersApart) {
    // Others may list that dictionary, or it was made for the new job.
    if (type == ".dix" && IsAmongJobs(transcript)) continue;
    std::set<fs::path> folders{transcript.parent_path()};
    if (IsJob(transcript)) folders.insert(GetFolderFor(transcript, name));
    for (const fs::path& folder : folders) PutAside(folder, transcript, type, aside);
  }
  return notes.parent_path() / aside;
}

}  // namespace quorvex
