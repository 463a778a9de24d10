#include "jobs/manager/job_scan.h"

#include <algorithm>
#include <future>
#include <iterator>
#include <map>
#include <memory>
#include <tuple>
#include <utility>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {
namespace {

/// Whether the program or the desktop has made the file for itself. Journals, locks, notes beside
/// backups and files that are just being written come and go by themselves.
bool IsProgramsOwn(const CJobFileInfo& file) {
  return IsDesktopsFile(file.file_name) || file.name.Is("MOD") || file.name.Is("ELG") ||
         (file.file_name.starts_with('.') && (file.name.Is("LOCK") || file.name.Is("ORIGIN"))) ||
         (file.file_name.starts_with(".~") && file.name.Is("TMP"));
}

/// Asks the disk for the file's size and times. False for what is no ordinary file.
bool ReadStatus(int folder, CJobFileInfo& file) {
  struct statx status {};
  if (statx(folder, file.file_name.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0 ||
      !S_ISREG(status.stx_mode)) {
    return false;
  }
  file.size = status.stx_size;
  file.accessed = status.stx_atime.tv_sec;
  file.written = status.stx_mtime.tv_sec;
  // Not every disk knows when a file was made.
  file.created = (status.stx_mask & STATX_BTIME) != 0 ? status.stx_btime.tv_sec : file.written;
  return true;
}

using FilesByJob = std::map<std::u16string, std::vector<CJobFileInfo>>;

FilesByJob ReadFiles(int folder, std::vector<std::string> names) {
  FilesByJob jobs;
  for (std::string& name : names) {
    CJobFileInfo file;
    file.name = JobFileName::Of(std::string_view(TextFromName(name)));
    file.file_name = std::move(name);
    if (IsProgramsOwn(file) || !ReadStatus(folder, file)) continue;
    const std::u16string key = JobKey(file.name.job);
    jobs[key].push_back(std::move(file));
  }
  return jobs;
}

/// The folder's files by their jobs. Each file costs a question to the disk, and these can be asked
/// side by side.
FilesByJob ReadFolder(const std::filesystem::path& folder) {
  constexpr std::size_t kNamesOfShare = 2000;
  const std::unique_ptr<DIR, int (*)(DIR*)> listing(opendir(folder.c_str()), closedir);
  if (!listing) return {};
  std::vector<std::future<FilesByJob>> shares;
  std::vector<std::string> names;
  while (const dirent* entry = readdir(listing.get())) {
    names.emplace_back(entry->d_name);
    if (names.size() < kNamesOfShare) continue;
    shares.push_back(
        std::async(std::launch::async, ReadFiles, dirfd(listing.get()), std::exchange(names, {})));
  }
  FilesByJob jobs = ReadFiles(dirfd(listing.get()), std::move(names));
  for (std::future<FilesByJob>& share : shares) {
    for (auto& [key, files] : share.get()) std::ranges::move(files, std::back_inserter(jobs[key]));
  }
  return jobs;
}

CJobInfo MakeJob(const std::u16string& key, std::vector<CJobFileInfo> files, FileTypeTable& types) {
  // Disks give names in any order.
  std::ranges::sort(files, {}, &CJobFileInfo::file_name);
  CJobInfo job;
  job.key = key;
  job.name = files.front().name.job;
  job.created = files.front().created;
  job.edited = files.front().written;
  for (CJobFileInfo& file : files) {
    file.type = types.FindFileType(file.name.extension);
    job.total_size += file.size;
    if (file.name.Is("NOT")) job.created = file.created;
    if (file.name.Is("QVX")) job.edited = file.written;
  }
  std::ranges::sort(files, [](const CJobFileInfo& a, const CJobFileInfo& b) {
    return std::tie(a.type, a.name.suffix, a.file_name) <
           std::tie(b.type, b.name.suffix, b.file_name);
  });
  job.files = std::move(files);
  return job;
}

}  // namespace

JobFileName JobFileName::Of(std::string_view file_name) {
  const std::size_t dot = std::min(file_name.rfind('.'), file_name.size());
  const std::size_t cut = std::min(file_name.find('_'), dot);
  return {std::string(file_name.substr(0, cut)), std::string(file_name.substr(cut, dot - cut)),
          std::string(file_name.substr(std::min(dot + 1, file_name.size())))};
}

JobFileName JobFileName::Of(const std::filesystem::path& file) {
  return Of(std::string_view(PathText(file.filename())));
}

bool JobFileName::Is(std::string_view type) const {
  return std::ranges::equal(extension, type, [](char a, char b) { return ToUpperChar(a) == b; });
}

std::filesystem::path JobFileName::WithTitle(std::string_view title) const {
  return NameFromText(std::string(title) + (extension.empty() ? "" : "." + extension));
}

bool CJobInfo::HasSelectedFiles() const {
  return std::ranges::any_of(files, &CJobFileInfo::selected);
}

void CJobInfo::SelectAllFiles(bool on) {
  for (CJobFileInfo& file : files) file.selected = on;
}

const CJobFileInfo* CJobInfo::FindFile(std::string_view suffix, std::string_view type) const {
  const auto found = std::ranges::find_if(files, [&](const CJobFileInfo& file) {
    return file.name.Is(type) && JobKey(file.name.suffix) == JobKey(suffix);
  });
  return found == files.end() ? nullptr : &*found;
}

std::u16string JobKey(std::string_view name) {
  const bool has_escapes = name.find('%') != name.npos;
  return ToUpperW(has_escapes ? Utf8ToWide(NameFromText(name)) : StdStringToWString(name));
}

std::vector<CJobInfo> ReadJobs(const std::filesystem::path& folder, FileTypeTable& types) {
  std::vector<CJobInfo> jobs;
  for (auto& [key, files] : ReadFolder(folder))
    jobs.push_back(MakeJob(key, std::move(files), types));
  return jobs;
}

}  // namespace quorvex
