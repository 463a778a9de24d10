#include "jobs/manager/whole_files.h"

#include <algorithm>
#include <map>
#include <string>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/files/scratch_folder.h"
#include "core/files/zip_archive.h"
#include "core/prompts.h"
#include "core/text/name_list.h"
#include "document/model/redaction.h"
#include "jobs/manager/file_types.h"
#include "jobs/manager/job_scan.h"
#include "string_ids/jobs.h"
#include "translation/blocks/quiet_reading.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

bool HidesWords(const fs::path& path) {
  const auto transcript = PathExists(path) ? ReadQuietly(path) : nullptr;
  return transcript && HidesAnything(*transcript);
}

bool HidesPackedWords(const fs::path& archive) {
  ZipReader reader;
  if (!reader.Open(archive)) return false;
  const ScratchFolder folder;
  return std::ranges::any_of(reader.items(), [&](const ZipItem& item) {
    const fs::path file = ZipReader::GetTarget(item, folder.path());
    return HasExtension(file, "QVX") && reader.UnzipItemToFile(item, folder.path()) &&
           HidesWords(file);
  });
}

}  // namespace

bool MayMailWhole(const std::vector<fs::path>& files) {
  std::vector<std::string> names;
  std::map<fs::path, bool> hides;
  for (const fs::path& file : files) {
    const bool is_archive = HasExtension(file, "ZIP");
    const bool is_whole = is_archive || HasExtension(file, "QVX") || HasExtension(file, "NOT") ||
                          IsAudioOrVideo(JobFileName::Of(file).extension);
    if (!is_whole) continue;
    const fs::path path = is_archive ? file : fs::path(file).replace_extension(".qvx");
    const auto [known, is_new] = hides.try_emplace(path);
    if (is_new) known->second = is_archive ? HidesPackedWords(path) : HidesWords(path);
    if (known->second) names.push_back(PathText(file.filename()));
  }
  return names.empty() ||
         ShowAlert(str::kFilesHoldRedacted, Buttons::kYesNoSafe, ListNames(names)) == Answer::kYes;
}

}  // namespace quorvex
