#include "document/files/case_files.h"

#include <algorithm>
#include <ctime>
#include <set>
#include <string>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "dictionary/dix_copying.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/transcript_file.h"
#include "document/model/stroke_identity.h"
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

/// Whether the notes hold strokes of the transcript. Those of another job may have its name.
bool AreNotesOf(const fs::path& path, const CEngDoc& document) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = PathExists(path) ? open.Open(path) : nullptr;
  if (!notes) return false;
  std::set<std::string> noted;
  for (const TimedStroke& stroke : notes->ReadStrokes(0, notes->GetStrokeCount())) {
    noted.insert(IdentifyStroke(ParagraphUnit(stroke)));
  }
  open.Close(notes);
  for (const CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    for (const ParagraphUnit& unit : at->units().all()) {
      if (noted.contains(IdentifyStroke(unit))) return true;
    }
  }
  return false;
}

/// Whether a transcript has another name than in the program, and has left its files behind. A
/// block that was written to a file names the job's recording.
bool WasRenamed(const CEngDoc& document, const fs::path& former) {
  const fs::path& path = document.GetPath();
  return !PathExists(former) && !IsPartOf(path, former) && document.GetUserData(u"WAV").empty() &&
         !PathExists(GetNotesOfJob(path)) && AreNotesOf(GetNotesOfJob(former), document);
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
    const fs::path source = FindFileOfJob(from, folder, type).parent_path();
    const fs::path target = source == to.parent_path() ? source : GetFolderFor(to, folder);
    for (const fs::path& file : FindFilesOfJob(source, from, type)) {
      const std::string rest = file.filename().native().substr(name.size());
      MoveFile(file, target / (to.stem().native() + rest),
               is_dictionary && IsListedBeside(to, NameOwnDictionary(from)));
    }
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
  if (!dictionaries.empty()) {
    const fs::path owner = FindOtherOwner(path, dictionaries.front().name);
    if (!owner.empty()) return CopyDictionaries(owner, path);
  }
  if (!IsJob(path)) return;
  const fs::path former =
      dictionaries.empty() ? fs::path() : FindFormerPlace(path, dictionaries.front().name);
  if (!former.empty() && former.stem() != path.stem()) {
    if (WasRenamed(document, former)) MoveFiles(former, path);
    return;
  }
  if (IsAmongJobs(path)) return;
  if (!former.empty() && !PathExists(former) && !IsAmongJobs(former)) {
    MoveFiles(former, path);
  } else if (!former.empty() && ReadCreation(former) == ReadCreation(path)) {
    CopyDictionaries(former, path);
    ShareRecording(former, path);
  }
  const fs::path common = PlaceAmongJobs(path);
  if (MayHaveFilesAmongJobs(path) && AreNotesOf(GetNotesOfJob(common), document)) {
    MoveFiles(common, path);
  }
}

}  // namespace quorvex
