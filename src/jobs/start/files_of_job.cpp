#include "jobs/start/files_of_job.h"

#include <vector>

#include "audio/files/recording_names.h"
#include "core/files/paths.h"
#include "document/document_registry.h"
#include "document/files/case_files.h"
#include "document/files/earlier_jobs.h"
#include "document/files/job_files.h"
#include "jobs/start/translation_choice.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/emptied_copy.h"
#include "translation/session/notes_of_source.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

fs::path FindFormerText(const fs::path& text) {
  const std::vector<JobDictionaryRef> listed = ReadJobDictionaries(text);
  return listed.empty() ? fs::path() : FindFormerPlace(text, listed.front().name);
}

/// What has the name of a new job already is that of a transcript which was renamed since, or whose
/// folder was.
void LeaveFilesToOthers(const fs::path& text) {
  const bool has_files = PathExists(GetNotesOfJob(text)) || !FindDistantFiles(text).empty();
  if (PathExists(text) || !has_files) return;
  const fs::path folder = text.parent_path();
  std::vector<fs::path> others = FindFiles(folder, "*.qvx");
  if (!GetCaseOf(folder).empty()) {
    std::error_code error;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder.parent_path(), error)) {
      others.push_back(entry.path() / text.filename());
    }
  }
  for (const fs::path& other : others) {
    if (FindFormerText(other) == WholePath(text)) BringFilesTo(other);
  }
}

/// A case that began as the text of another one gets a dictionary of its own with its notes.
fs::path BeginCopiedCase(TranslationChoice& choice) {
  const fs::path other = FindFormerText(choice.text);
  fs::path aside = BeginEmptiedCopy(choice.text);
  auto& listed = choice.dictionaries;
  const bool has_others_words = !other.empty() && !listed.empty() &&
                                FindFormerPlace(choice.text, listed.front().name) == other;
  if (has_others_words && FindFormerText(choice.text).empty()) {
    listed.front().name = NameOwnDictionary(choice.text);
  }
  return aside;
}

}  // namespace

void BringFilesToChosen(const fs::path& text) {
  const bool is_of_case = !GetCaseOf(text.parent_path()).empty();
  const bool may_lack_files = !FindFormerText(text).empty() || !PathExists(GetNotesOfJob(text));
  if (is_of_case || may_lack_files) BringFilesTo(text);
}

fs::path BeginFiles(TranslationChoice& choice, bool is_recording) {
  LeaveFilesToOthers(choice.text);
  const bool has_chosen = choice.has_own_notes || choice.are_notes_open;
  fs::path aside;
  if (!has_chosen && !is_recording) {
    aside = PathExists(choice.text) ? BeginCopiedCase(choice) : PutFilesAside(choice.text);
  }
  if (!has_chosen) TakeNotesOfSource(choice.text);
  if (!PathExists(choice.text) && GetUserSet().settings.translation.record_audio) {
    BeginRecording(choice.text);
  }
  if (PathExists(choice.notes)) return aside;
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  if (auto notes = open.Open(choice.notes)) open.Close(notes);
  return aside;
}

}  // namespace quorvex
