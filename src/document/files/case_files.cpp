#include "document/files/case_files.h"

#include <set>
#include <string>

#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/model/stroke_identity.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path FindAmongJobs(const std::string& name) {
  return StoredPath(name + ".qvx", GetUserSet().ResolveFolder("JOB"));
}

/// Where the transcript was when its dictionary got its name. Empty if it is still there, or if its
/// dictionary isn't its own.
fs::path FindFormerPlace(const CEngDoc& document) {
  const auto& dictionaries = document.header().dictionaries;
  if (dictionaries.empty()) return {};
  fs::path former = FindAmongJobs(dictionaries.front().name);
  const bool is_gone = former.stem() == document.GetPath().stem() && !PathExists(former);
  return is_gone && !IsAmongJobs(former) ? former : fs::path();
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

void MoveFiles(const fs::path& from, const fs::path& to) {
  for (const auto& [type, name] : kFoldersApart) {
    // The dictionaries of all jobs are listed by their names.
    if (IsAmongJobs(from) && type == ".dix") continue;
    const fs::path folder = GetFolderFor(to, name);
    for (const fs::path& file : FindFilesOfJob(GetFolderFor(from, name), to, type)) {
      std::error_code ignored;
      const fs::path target = folder / file.filename();
      if (!PathExists(target)) fs::rename(file, target, ignored);
    }
  }
}

}  // namespace

void BringFilesOfCase(const CEngDoc& document) {
  const fs::path& path = document.GetPath();
  if (GetCaseOf(path.parent_path()).empty()) return;
  if (const fs::path former = FindFormerPlace(document); !former.empty()) MoveFiles(former, path);
  const fs::path common = FindAmongJobs(PathText(path.stem()));
  const bool may_lack_files = !PathExists(GetNotesOfJob(path)) && !PathExists(common);
  if (may_lack_files && AreNotesOf(GetNotesOfJob(common), document)) MoveFiles(common, path);
}

}  // namespace quorvex
