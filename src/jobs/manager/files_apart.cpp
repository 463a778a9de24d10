#include "jobs/manager/files_apart.h"

#include <algorithm>
#include <set>

#include "core/files/path_text.h"
#include "document/files/job_files.h"

namespace quorvex {

namespace fs = std::filesystem;

std::vector<fs::path> FindFilesApart(const fs::path& folder, const CJobInfo& job) {
  if (!std::ranges::all_of(job.files, &CJobFileInfo::selected)) return {};
  // A job of several days has a transcript for each.
  std::set<fs::path> transcripts{folder / NameFromText(job.name + ".qvx")};
  for (const CJobFileInfo& file : job.files) {
    if (file.name.Is("QVX")) transcripts.insert(folder / file.file_name);
  }
  std::set<fs::path> apart;
  for (const fs::path& transcript : transcripts) {
    for (const fs::path& file : FindDistantFiles(transcript)) apart.insert(file);
  }
  return {apart.begin(), apart.end()};
}

}  // namespace quorvex
