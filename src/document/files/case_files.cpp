#include "document/files/case_files.h"

#include <set>
#include <string>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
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

/// A copy of another case, or of what all cases begin with, gets the words of that one, too.
void CopyDictionaries(const fs::path& from, const fs::path& to) {
  for (const fs::path& file : FindFilesOfJob(GetFolderFor(from, "DIXJOB"), from, ".dix")) {
    const fs::path target = GetFolderFor(to, "DIXJOB") / file.filename();
    if (PathExists(target) || PathExists(to.parent_path() / file.filename())) continue;
    SaveForCopy(file, DocumentRegistry::Get().dictionaries);
    if (const Result copied = CopyFileWhole(file, target); !copied) WriteLog(copied.reason());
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

/// Whether a transcript has another name than in the program, and has left its files behind. Parts
/// of a job share its recording, and a block that was written to a file names it.
bool WasRenamed(const CEngDoc& document, const fs::path& former) {
  const fs::path& path = document.GetPath();
  const bool is_part = path.stem().native().starts_with(former.stem().native() + '_');
  return !PathExists(former) && !is_part && document.GetUserData(u"WAV").empty() &&
         !PathExists(GetNotesOfJob(path)) && AreNotesOf(GetNotesOfJob(former), document);
}

void MoveFiles(const fs::path& from, const fs::path& to) {
  const std::string name = from.stem().native();
  for (const auto& [type, folder] : kFoldersApart) {
    // The dictionaries of all jobs are listed by their names, and so are those of a case.
    if (type == ".dix" && (IsAmongJobs(from) || from.stem() != to.stem())) continue;
    const fs::path source = FindFileOfJob(from, folder, type).parent_path();
    const fs::path target = source == to.parent_path() ? source : GetFolderFor(to, folder);
    for (const fs::path& file : FindFilesOfJob(source, from, type)) {
      std::error_code ignored;
      const std::string rest = file.filename().native().substr(name.size());
      const fs::path moved = target / (to.stem().native() + rest);
      if (!PathExists(moved)) fs::rename(file, moved, ignored);
    }
  }
}

}  // namespace

bool MayHaveFilesAmongJobs(const fs::path& transcript) {
  const fs::path common = PlaceAmongJobs(transcript);
  return !GetCaseOf(transcript.parent_path()).empty() && !PathExists(common) &&
         !PathExists(GetNotesOfJob(transcript)) && PathExists(GetNotesOfJob(common));
}

void BringFilesOfJob(const CEngDoc& document) {
  const fs::path& path = document.GetPath();
  if (!IsJob(path)) return;
  const auto& dictionaries = document.header().dictionaries;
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
