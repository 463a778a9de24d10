#pragma once

#include <chrono>
#include <filesystem>
#include <string>
#include <vector>

#include "jobs/manager/job_scan.h"

namespace quorvex {

/// A row of the file manager: a job, or one of its files.
struct JobRow {
  static constexpr int kWholeJob = -1;

  int job = 0;
  int file = kWholeJob;

  bool IsFile() const { return file != kWholeJob; }
  auto operator<=>(const JobRow&) const = default;
};

enum class JobColumn { kName, kCreated, kEdited, kTypes };

/// The jobs of the listed folder with their order, what is selected and the current row. Only
/// ScanJobs and Renew read the disk.
class JobFolder {
 public:
  FileTypeTable types;

  const std::filesystem::path& path() const { return path_; }
  const std::vector<CJobInfo>& jobs() const { return jobs_; }
  bool IsEmpty() const { return jobs_.empty(); }

  /// Reads a folder. Nothing is expanded or selected afterwards. The current job stays so, if it is
  /// still there.
  void ScanJobs(std::filesystem::path folder);
  void ScanJobs() { ScanJobs(path_); }
  /// Scans the folder once more and keeps what is expanded, selected and current. New files of a
  /// job that is selected as a whole are selected too. False when what was current is gone.
  bool Renew();

  // --- Order

  /// Sorts by a column. If the jobs are sorted by it already, the order is reversed.
  void SortBy(JobColumn column);
  JobColumn sort_column() const { return sort_column_; }
  bool is_descending() const { return is_descending_; }

  // --- Rows

  /// Every job, and behind an expanded one its files.
  const std::vector<JobRow>& rows() const { return rows_; }
  /// The place in rows(). A file of a collapsed job is in the job's row.
  int FindRow(JobRow row) const;
  /// The current row. It is a file of a collapsed job after a click on that file's picture.
  JobRow current() const { return current_; }
  void SetCurrent(JobRow row) { current_ = row; }
  /// Moves by rows, up to the first or last one.
  void Move(int steps);
  void Expand(int job, bool on);
  /// Makes the job of this name the current one, if there is one.
  void GoToJob(std::string_view name);
  /// Goes to a job by its name. Characters that follow each other quickly are the start of one.
  void FindByTyping(char16_t character);

  // --- Selection

  void Toggle(JobRow row);
  /// Selects or deselects all jobs from the current one to this one, as Toggle would this one
  /// alone.
  void ToggleUpTo(int job);
  void ClearSelection();
  bool HasSelection() const;
  /// Selects the current row when nothing is selected.
  void EnsureSelection();
  /// The files that are meant, in the order of the list.
  std::vector<std::filesystem::path> GetSelectedPaths() const;
  std::filesystem::path GetJobFilePath(const CJobFileInfo& file) const;

 private:
  void SortJobs(const std::u16string& current_key);
  void ListRows();
  std::u16string CurrentKey() const;

  std::filesystem::path path_;
  std::vector<CJobInfo> jobs_;
  std::vector<JobRow> rows_;
  JobRow current_;
  JobColumn sort_column_ = JobColumn::kName;
  bool is_descending_ = false;
  std::u16string typed_text_;
  std::chrono::steady_clock::time_point typed_time_;
};

/// The selected files that Open and Print take: of a whole job only its transcripts.
std::vector<std::filesystem::path> GetFilesToOpen(const JobFolder& folder);

}  // namespace quorvex
