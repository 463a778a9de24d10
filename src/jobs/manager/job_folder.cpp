#include "jobs/manager/job_folder.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "jobs/manager/files_apart.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::chrono::seconds kTypingPause{1};

bool ComesBefore(const CJobInfo& a, const CJobInfo& b, JobColumn column) {
  if (column == JobColumn::kCreated) return std::tie(a.created, a.key) < std::tie(b.created, b.key);
  if (column == JobColumn::kEdited) return std::tie(a.edited, a.key) < std::tie(b.edited, b.key);
  return a.key < b.key;
}

}  // namespace

void JobFolder::ScanJobs(fs::path folder) {
  const std::u16string key = CurrentKey();
  path_ = std::move(folder);
  BringFilesOfCase(path_);
  jobs_ = ReadJobs(path_, types);
  SortJobs(key);
}

bool JobFolder::Renew() {
  const std::vector<CJobInfo> before = jobs_;
  const JobRow current = current_;
  ScanJobs();
  for (CJobInfo& job : jobs_) {
    const auto known = std::ranges::find(before, job.key, &CJobInfo::key);
    if (known == before.end()) continue;
    job.expanded = known->expanded;
    const bool is_whole = std::ranges::all_of(known->files, &CJobFileInfo::selected);
    for (CJobFileInfo& file : job.files) {
      const auto old = std::ranges::find(known->files, file.file_name, &CJobFileInfo::file_name);
      file.selected = old == known->files.end() ? is_whole : old->selected;
    }
  }
  ListRows();
  if (before.empty()) return true;
  const CJobInfo& job = before[current.job];
  if (IsEmpty() || CurrentKey() != job.key) return false;
  if (!current.IsFile()) return true;
  const auto& files = jobs_[current_.job].files;
  const auto file =
      std::ranges::find(files, job.files[current.file].file_name, &CJobFileInfo::file_name);
  if (file == files.end()) return false;
  current_.file = static_cast<int>(file - files.begin());
  return true;
}

std::u16string JobFolder::CurrentKey() const {
  return IsEmpty() ? std::u16string() : jobs_[current_.job].key;
}

// --- Order

void JobFolder::SortBy(JobColumn column) {
  is_descending_ = column == sort_column_ && !is_descending_;
  sort_column_ = column;
  SortJobs(CurrentKey());
}

void JobFolder::SortJobs(const std::u16string& current_key) {
  std::ranges::sort(jobs_, [this](const CJobInfo& a, const CJobInfo& b) {
    return is_descending_ ? ComesBefore(b, a, sort_column_) : ComesBefore(a, b, sort_column_);
  });
  const auto found = std::ranges::find(jobs_, current_key, &CJobInfo::key);
  current_ = {found == jobs_.end() ? 0 : static_cast<int>(found - jobs_.begin())};
  ListRows();
}

// --- Rows

void JobFolder::ListRows() {
  rows_.clear();
  for (int job = 0; job < std::ssize(jobs_); ++job) {
    rows_.push_back({job});
    if (!jobs_[job].expanded) continue;
    for (int file = 0; file < std::ssize(jobs_[job].files); ++file) rows_.push_back({job, file});
  }
}

int JobFolder::FindRow(JobRow row) const {
  return static_cast<int>(std::ranges::upper_bound(rows_, row) - rows_.begin()) - 1;
}

void JobFolder::Move(int steps) {
  if (IsEmpty()) return;
  const int last = static_cast<int>(rows_.size()) - 1;
  current_ = rows_[std::clamp(FindRow(current_) + steps, 0, last)];
}

void JobFolder::Expand(int job, bool on) {
  jobs_[job].expanded = on;
  if (!on && current_.job == job) current_ = {job};
  ListRows();
}

void JobFolder::GoToJob(std::string_view name) {
  const auto found = std::ranges::find(jobs_, JobKey(name), &CJobInfo::key);
  if (found != jobs_.end()) current_ = {static_cast<int>(found - jobs_.begin())};
}

void JobFolder::FindByTyping(char16_t character) {
  const auto now = Clock::Get().Steady();
  if (now - std::exchange(typed_time_, now) > kTypingPause) typed_text_.clear();
  typed_text_ += ToUpperChar(character);
  const auto count = static_cast<int>(jobs_.size());
  for (int ahead = 0; ahead < count; ++ahead) {
    const int job = (current_.job + ahead) % count;
    if (!jobs_[job].key.starts_with(typed_text_)) continue;
    // A file that can't be seen must not be what the next command acts on.
    const bool keeps_file = jobs_[job].expanded && current_.file < std::ssize(jobs_[job].files);
    current_ = {job, keeps_file ? current_.file : JobRow::kWholeJob};
    return;
  }
}

// --- Selection

void JobFolder::Toggle(JobRow row) {
  CJobInfo& job = jobs_[row.job];
  if (row.IsFile()) {
    job.files[row.file].selected = !job.files[row.file].selected;
  } else {
    job.SelectAllFiles(!job.HasSelectedFiles());
  }
}

void JobFolder::ToggleUpTo(int job) {
  const bool on = !jobs_[job].HasSelectedFiles();
  for (int i = std::min(job, current_.job); i <= std::max(job, current_.job); ++i) {
    jobs_[i].SelectAllFiles(on);
  }
}

void JobFolder::ClearSelection() {
  for (CJobInfo& job : jobs_) job.SelectAllFiles(false);
}

bool JobFolder::HasSelection() const {
  return std::ranges::any_of(jobs_, &CJobInfo::HasSelectedFiles);
}

void JobFolder::EnsureSelection() {
  if (!IsEmpty() && !HasSelection()) Toggle(current_);
}

std::vector<fs::path> JobFolder::GetSelectedPaths() const {
  const bool has_selection = HasSelection();
  std::vector<fs::path> paths;
  for (int job = 0; job < std::ssize(jobs_); ++job) {
    for (int file = 0; file < std::ssize(jobs_[job].files); ++file) {
      const CJobFileInfo& info = jobs_[job].files[file];
      const bool is_current = current_ == JobRow{job} || current_ == JobRow{job, file};
      if (has_selection ? info.selected : is_current) paths.push_back(GetJobFilePath(info));
    }
  }
  return paths;
}

fs::path JobFolder::GetJobFilePath(const CJobFileInfo& file) const {
  return path_ / file.file_name;
}

std::vector<fs::path> GetFilesToOpen(const JobFolder& folder) {
  std::vector<fs::path> paths;
  bool all_types = true;
  for (const CJobInfo& job : folder.jobs()) {
    if (!job.HasSelectedFiles()) continue;
    if (job.files.size() > 1 && std::ranges::all_of(job.files, &CJobFileInfo::selected)) {
      all_types = false;
    }
    if (job.expanded) all_types = true;
    for (const CJobFileInfo& file : job.files) {
      if (file.selected && (all_types || file.name.Is("QVX"))) {
        paths.push_back(folder.GetJobFilePath(file));
      }
    }
  }
  return paths;
}

}  // namespace quorvex
