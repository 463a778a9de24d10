#include "jobs/files/returned_dictionary.h"

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "dictionary/dix_merge.h"
#include "document/document_registry.h"
#include "document/files/transcript_file.h"
#include "interchange/import_report.h"
#include "jobs/backup/backup_places.h"
#include "settings/user_set.h"
#include "string_ids/jobs.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// The transcript that lies beside a dictionary, or among the jobs when that is kept apart.
fs::path FindTranscriptOf(const fs::path& dictionary) {
  CUserSet& user = GetUserSet();
  const std::string name = PathText(dictionary.stem()) + ".qvx";
  const fs::path beside = StoredPath(name, dictionary.parent_path());
  const fs::path folder = MakeRelativePath(dictionary.parent_path(), user.ResolveFolder("DIXJOB"));
  return PathExists(beside) || folder.is_absolute()
             ? beside
             : StoredPath(name, user.ResolveFolder("JOB") / folder);
}

bool AreVersionsOfOne(const fs::path& coming, const fs::path& present, const fs::path& transcript) {
  const fs::path other = FindTranscriptOf(coming);
  const bool has_job = IsRegularFile(transcript);
  if (has_job && IsRegularFile(other)) {
    const auto created = ReadCreation(transcript);
    return created && !created->empty() && ReadCreation(other) == created;
  }
  return (has_job || IsDictionaryOfAllJobs(present)) &&
         ShowAlert(str::kJoinDictionaries, Buttons::kYesNo, PathText(present)) == Answer::kYes;
}

}  // namespace

bool JoinReturnedDictionary(const fs::path& coming, const fs::path& present,
                            const fs::path& transcript) {
  if (!HasExtension(coming, "dix") || !IsRegularFile(coming) || !IsRegularFile(present) ||
      !AreVersionsOfOne(coming, present, transcript)) {
    return false;
  }
  DixRegistry& registry = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease from = registry.Open(coming);
  DixRegistry::Lease into = registry.Open(present);
  ImportReport report;
  const bool is_joined = from && into;
  if (is_joined) {
    report.Add(str::kDefinitionsDiffer, AddLaterEntries(*into, *from));
    into->UpdateAllViews();
  }
  if (from) registry.Close(from);
  if (into) registry.Close(into);
  report.Show();
  return is_joined;
}

}  // namespace quorvex
