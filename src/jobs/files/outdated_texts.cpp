#include "jobs/files/outdated_texts.h"

#include <algorithm>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/name_list.h"
#include "document/files/change_log.h"
#include "document/files/saving_for_copy.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Whether the file is made from a transcript. Notes, sound and dictionaries aren't.
bool IsMadeFromText(const fs::path& file) {
  constexpr std::string_view kTypes[] = {"TXT", "PDF", "HTM", "RTF"};
  return std::ranges::count(kTypes, ToUpperCase(GetFileExtension(PathText(file)))) > 0;
}

fs::file_time_type GetTime(const fs::path& file) {
  std::error_code error;
  return fs::last_write_time(file, error);  // the earliest time when that fails
}

/// A Return too many must not send what can't be had back.
bool MayGoOutAnyway(int question, const std::vector<std::string>& names) {
  return names.empty() ||
         ShowAlert(question, Buttons::kYesNoSafe, ListNames(names)) == Answer::kYes;
}

}  // namespace

fs::file_time_type GetLastChange(const fs::path& transcript) {
  SaveBeforeExport(transcript);
  return std::max(GetTime(transcript), GetTime(ChangeLog::PathFor(transcript)));
}

void OutdatedTexts::Add(const fs::path& file, fs::file_time_type last_change) {
  if (!IsMadeFromText(file)) return;
  if (GetTime(file) < last_change) old_names_.push_back(PathText(file.filename()));
  if (partial_.Hold(file)) partial_names_.push_back(PathText(file.filename()));
}

bool OutdatedTexts::MayGoOut() const {
  return MayGoOutAnyway(str::kTextsAreOutdated, old_names_) &&
         MayGoOutAnyway(str::kTextsArePartial, partial_names_);
}

}  // namespace quorvex
