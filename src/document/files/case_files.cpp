#include "document/files/case_files.h"

#include <algorithm>
#include <ctime>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/file_version.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "dictionary/dix_copying.h"
#include "document/document_registry.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "document/files/logged_work.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/files/transcript_file.h"
#include "document/job/job_dictionaries.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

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
/// Whether there were any.
bool CopyDictionaries(const fs::path& from, const fs::path& to) {
  const std::time_t begun = ReadTimeOfCreation(from);
  const bool is_later = begun > ReadTimeOfCreation(to);
  const fs::path folder = FindFileOfJob(from, "DIXJOB", ".dix").parent_path();
  bool has_copied = false;
  for (const fs::path& file : FindFilesOfJob(folder, from, ".dix")) {
    const std::string rest = file.filename().native().substr(from.stem().native().size());
    const fs::path name = to.stem().native() + rest;
    const fs::path target = GetFolderFor(to, "DIXJOB") / name;
    if (PathExists(target) || PathExists(to.parent_path() / name)) continue;
    SaveForCopy(file, DocumentRegistry::Get().dictionaries);
    const Result copied = CopyFileWhole(file, target);
    if (!copied) WriteLog(copied.reason());
    if (copied && is_later) ForgetEntriesSince(begun, target);
    has_copied = has_copied || copied;
  }
  return has_copied;
}

/// Has a transcript list the dictionary of a job as its first one.
void ListDictionaryOf(const fs::path& job, CEngDoc& document) {
  auto& listed = document.EditHeaderKeepingLayout().dictionaries;
  if (!listed.empty()) listed.front().name = NameOwnDictionary(job);
}

/// The sound until then stays that job's: in a link or a copy of it, later testimony of one job
/// would lie in the other's folder, or much would be copied while somebody writes. The copy records
/// into a file of its own, and names this one for its earlier words, as an excerpt does.
void NameRecording(const fs::path& from, CEngDoc& to) {
  const fs::path file = FindFileOfJob(from, "WAVREC", ".wav");
  if (PathExists(file)) AddEarlierRecording(to, StdStringToWString(PathText(file)));
}

/// The job after which a transcript's first dictionary is named, if that isn't the transcript
/// itself.
fs::path FindFormerPlaceOf(const CEngDoc& document) {
  const auto& listed = document.header().dictionaries;
  return listed.empty() ? fs::path() : FindFormerPlace(document.GetPath(), listed.front().name);
}

/// Whether the dictionary of this name is the first one of all new jobs.
bool IsOfAllJobs(std::string_view dictionary) {
  const EditSettings& edit = GetUserSet().settings.edit;
  return edit.use_master_job && !edit.dictionaries.empty() &&
         StoredPath(edit.dictionaries.front().name).stem() == StoredPath(dictionary).filename();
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

bool MoveFile(const fs::path& file, const fs::path& target, bool leaves_copy) {
  if (PathExists(target)) return false;
  if (HasExtension(file, "dix")) SaveForCopy(file, DocumentRegistry::Get().dictionaries);
  std::error_code error;
  if (leaves_copy) {
    fs::copy_file(file, target, error);
  } else {
    fs::rename(file, target, error);
  }
  if (error) WriteLog(PathText(file) + " can't be brought along: " + error.message());
  return !error;
}

/// Whether the dictionary has come along.
bool MoveFiles(const fs::path& from, const fs::path& to) {
  const std::string name = from.stem().native();
  bool has_dictionary = false;
  for (const auto& [type, folder] : kFoldersApart) {
    const bool is_dictionary = type == ".dix";
    // Under its own name a transcript also finds what lies among those of all jobs.
    if (is_dictionary && IsAmongJobs(from) && from.stem() == to.stem()) continue;
    const fs::path source =
        IsJob(from) ? FindFileOfJob(from, folder, type).parent_path() : from.parent_path();
    const fs::path target = source == to.parent_path() ? source : GetFolderFor(to, folder);
    for (const fs::path& file : FindFilesOfJob(source, from, type)) {
      const std::string rest = file.filename().native().substr(name.size());
      const bool is_moved = MoveFile(file, target / (to.stem().native() + rest),
                                     is_dictionary && IsListedBeside(to, NameOwnDictionary(from)));
      has_dictionary = has_dictionary || (is_dictionary && is_moved);
    }
    std::error_code ignored;
    if (IsFolderAside(source)) fs::remove(source, ignored);  // when it's empty now
  }
  return has_dictionary;
}

/// Copies of one transcript each have the notes and the words, and hear what was recorded until
/// then. Whether the words have come along.
bool ShareFiles(const fs::path& from, CEngDoc& to) {
  const bool has_dictionary = CopyDictionaries(from, to.GetPath());
  const fs::path notes = GetNotesOfJob(from);
  const Result copied =
      PathExists(notes) ? CopyFileWhole(notes, GetNotesOfJob(to.GetPath())) : Result::Ok();
  if (!copied) WriteLog(copied.reason());
  NameRecording(from, to);
  return has_dictionary;
}

/// The other jobs that began as the same transcript, wherever they lie now.
std::vector<fs::path> FindCopies(const CEngDoc& document) {
  std::vector<fs::path> copies = FindJobsCreatedAt(document.GetInfoString(DocInfoKey::kDateTime));
  std::erase_if(copies, [&](const auto& copy) { return IsSameFile(copy, document.GetPath()); });
  return copies;
}

/// Whether the files are rather those of another copy of the transcript, which has yet to be opened
/// where it is now.
bool AreSoughtByOriginal(const CEngDoc& document) {
  const auto& own = document.header().dictionaries;
  return std::ranges::any_of(FindCopies(document), [&](const fs::path& other) {
    TranscriptData data;
    if (IsOriginalOf(document.GetPath(), other) || PathExists(GetNotesOfJob(other)) ||
        !ReadTranscriptHeader(other, data)) {
      return false;
    }
    const auto& listed = data.header.dictionaries;
    return listed.empty() || own.empty() || listed.front().name == own.front().name;
  });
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

/// The name under which a transcript has its notes, and with them its sound and its words. Its
/// strokes tell that: its own name may have passed to it from another job, and its former one to
/// the next. Empty if they are nowhere.
fs::path FindPlaceOfFiles(const CEngDoc& document, const fs::path& former) {
  const fs::path& path = document.GetPath();
  const fs::path own = GetNotesOfJob(path);
  bool has_own = PathExists(own);
  if (has_own && !IsJob(path)) return path;
  for (const fs::path& place : ListFormerPlaces(path, former)) {
    const fs::path notes = GetNotesOfJob(place);
    if (IsPartOf(path, place) || notes == own || !AreNotesOf(notes, document)) continue;
    has_own = has_own && !AreNotesOfAnother(own, document);
    if (has_own) return path;
    if (!PathExists(place) || AreNotesOfAnother(notes, place)) return place;
  }
  return has_own ? path : fs::path();
}

bool AreNotesOpen(const fs::path& transcript) {
  return DocumentRegistry::Get().notes.FindOpen(GetNotesOfJob(transcript)) != nullptr;
}

/// Puts aside what belongs to the transcript that had this name before. False while somebody is
/// writing there.
bool MakeRoom(const CEngDoc& document) {
  const fs::path& path = document.GetPath();
  if (AreNotesOpen(path)) return false;
  if (AreNotesOfAnother(GetNotesOfJob(path), document)) PutAllAside(path);
  return true;
}

/// Brings what was left elsewhere when the transcript got another name or place.
void BringFrom(const fs::path& place, CEngDoc& document, const fs::path& former) {
  const fs::path& path = document.GetPath();
  if (AreNotesOpen(place) || !MakeRoom(document)) return;
  const bool has_dictionary =
      AreSoughtByOriginal(document) ? ShareFiles(place, document) : MoveFiles(place, path);
  // Under the listed name may be the words of the next job by now.
  const bool is_listed = !former.empty() && former.stem() == place.stem();
  const bool is_taken = !IsAmongJobs(former) && PathExists(former);
  if (is_listed && (has_dictionary || is_taken)) ListDictionaryOf(path, document);
}

/// A copy that has come back under another name has the words and the sound of its job.
void UseFilesOfSource(const fs::path& source, CEngDoc& copy) {
  const fs::path& path = copy.GetPath();
  const bool shares_files = IsPartOf(path, source) && path.parent_path() == source.parent_path();
  if (!shares_files) NameRecording(source, copy);
  const auto& listed = copy.header().dictionaries;
  const bool lacks_words = !listed.empty() && listed.front().name == NameOwnDictionary(path) &&
                           !PathExists(FindFileOfJob(path, "DIXJOB", ".dix"));
  if (!lacks_words) return;
  if (IsJob(path) && !shares_files) {
    CopyDictionaries(source, path);
  } else {
    ListDictionaryOf(source, copy);
  }
}

/// A copy outside of the jobs uses the files of its own job. A scopist's computer knows nothing of
/// the case in which that lies.
void ListDictionaryOfCase(CEngDoc& copy, const fs::path& former) {
  const fs::path name = copy.GetPath().filename();
  const auto created = ReadCreation(copy.GetPath());
  const bool has_chosen = !former.empty() && former.stem() != name.stem();
  if (has_chosen || PathExists(former) || !created || created->empty() ||
      HasNamesake(copy.GetPath()))
    return;
  for (const fs::path& folder : ListFoldersOfCases()) {
    if (ReadCreation(folder / name) == created) return ListDictionaryOf(folder / name, copy);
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
  if (IsOfAllJobs(dictionary)) return {};
  fs::path other = FindFormerPlace(transcript, dictionary);
  const fs::path beside = transcript.parent_path() / other.filename();
  // On another computer the job may have been in no case.
  if (GetFolderPart(dictionary).empty() && IsRegularFile(beside)) other = beside;
  const bool has_words_of_job = !IsJob(transcript) && other != beside;
  TranscriptData data;
  if (has_words_of_job || other.stem() == transcript.stem() || IsPartOf(transcript, other) ||
      !IsRegularFile(other) || !ReadTranscriptHeader(transcript, data)) {
    return {};
  }
  // That one has only taken the name, and still lists the words that it has had before.
  TranscriptData others;
  if (ReadTranscriptHeader(other, others) && !others.header.dictionaries.empty() &&
      !FindFormerPlace(other, others.header.dictionaries.front().name).empty()) {
    return {};
  }
  // A separated volume has the words of its job until another one gets that name.
  if (!ListNamedRecordings(data.header, kOthersRecording).empty()) {
    return AreNotesOfAnother(GetNotesOfJob(other), transcript) ? other : fs::path();
  }
  const std::time_t created = ReadTimeOfCreation(transcript);
  return created != 0 && ReadTimeOfCreation(other) >= created ? other : fs::path();
}

void TakeOwnDictionary(CEngDoc& document) {
  const fs::path& path = document.GetPath();
  const fs::path former = FindFormerPlaceOf(document);
  // A copy outside of the jobs has the words of its own job.
  const bool has_anothers =
      IsJob(path) && !former.empty() && !IsOfAllJobs(document.header().dictionaries.front().name);
  if (!has_anothers) return;
  CloseJobDictionaries(document);
  CopyDictionaries(former, path);
  ListDictionaryOf(path, document);
}

void LeaveWordsToVolumes(const fs::path& job) {
  const fs::path words = FindFileOfJob(job, "DIXJOB", ".dix");
  const std::string name = NameOwnDictionary(job);
  if (PathExists(job) || WasTakenAway(job) || !PathExists(words) || IsOfAllJobs(name)) return;
  std::vector<fs::path> owners;
  bool has_volume = false;
  bool is_listed = false;
  for (const fs::path& other : ListJobs()) {
    TranscriptData data;
    if (!ReadTranscriptHeader(other, data)) continue;
    const auto& listed = data.header.dictionaries;
    const auto found = std::ranges::find(listed, name, &JobDictionaryRef::name);
    if (found == listed.begin() && found != listed.end()) {
      owners.push_back(other);
      has_volume = has_volume || !ListNamedRecordings(data.header).empty();
    } else {
      is_listed = is_listed || found != listed.end();
    }
  }
  if (!has_volume) return;  // it was made for the new job, or chosen for others
  auto& transcripts = DocumentRegistry::Get().transcripts;
  for (const fs::path& owner : owners) {
    auto document = transcripts.Open(owner);
    if (!document) return;
    TakeOwnDictionary(*document);
    is_listed = !document->Get<Saving>().Finish(false) || is_listed;
    transcripts.Close(document);
  }
  if (!is_listed && !DocumentRegistry::Get().dictionaries.FindOpen(words)) PutWordsAside(job);
}

void BringFilesOfJob(CEngDoc& document) {
  const fs::path& path = document.GetPath();
  fs::path former = FindFormerPlaceOf(document);
  // Parts of a job share its recording, and a block that was written to a file names it.
  const bool is_part = !document.GetUserData(kOthersRecording).empty();
  const fs::path place = is_part ? path : FindPlaceOfFiles(document, former);
  if (!place.empty() && place != path) {
    BringFrom(place, document, former);
    former = FindFormerPlaceOf(document);
  }
  if (!IsJob(path)) ListDictionaryOfCase(document, former);
  // Without notes it is a copy, whatever it and its job are called now.
  const fs::path source = place.empty() ? FindSourceJob(document) : fs::path();
  if (!source.empty()) UseFilesOfSource(source, document);
  if (former.empty()) return;
  const fs::path owner = FindOtherOwner(path, document.header().dictionaries.front().name);
  if (!owner.empty()) CopyDictionaries(owner, path);
  const bool is_of_case = IsJob(path) && former.stem() == path.stem();
  if (is_of_case && PathExists(source) && !PathExists(former)) former = source;
  if (is_of_case && !PathExists(former) && !IsAmongJobs(former)) {
    // Without strokes only its name tells whose they are.
    if (!AreNotesOfAnother(GetNotesOfJob(former), document)) BringFrom(former, document, former);
  } else if (is_of_case && ReadCreation(former) == ReadCreation(path) &&
             (!place.empty() || MakeRoom(document))) {
    CopyDictionaries(former, path);
    if (!is_part) NameRecording(former, document);
    ListDictionaryOf(path, document);
  }
}

}  // namespace quorvex
