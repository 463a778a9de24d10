#pragma once

#include <cstdint>
#include <ctime>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "jobs/manager/file_types.h"

namespace quorvex {

// A job is nothing but the files of a folder whose names are the same up to the first "_" or the
// extension, in whatever letter case. Names are text as PathText writes it.

/// "SMITH_1.wav" is "SMITH", "_1" and "wav".
struct JobFileName {
  std::string job;
  std::string suffix;
  std::string extension;

  static JobFileName Of(std::string_view file_name);
  static JobFileName Of(const std::filesystem::path& file);

  std::string title() const { return job + suffix; }
  /// Whether the file has this extension, which is given in capitals.
  bool Is(std::string_view type) const;
  /// The name of a file with another title.
  std::filesystem::path WithTitle(std::string_view title) const;
};

struct CJobFileInfo {
  std::string file_name;  ///< as the disk has it
  JobFileName name;
  int type = 0;  ///< place in the FileTypeTable
  bool selected = false;
  std::time_t created = 0;
  std::time_t accessed = 0;
  std::time_t written = 0;
  std::uint64_t size = 0;
};

struct CJobInfo {
  std::string name;
  std::u16string key;  ///< see JobKey
  bool expanded = false;
  std::time_t created = 0;  ///< of the notes
  std::time_t edited = 0;   ///< of the transcript
  std::uint64_t total_size = 0;
  std::vector<CJobFileInfo> files;

  bool HasSelectedFiles() const;
  void SelectAllFiles(bool on);
  /// None when the job has no such file.
  const CJobFileInfo* FindFile(std::string_view suffix, std::string_view type) const;
};

/// The key that all names of one job have in common, whatever their letter case.
std::u16string JobKey(std::string_view name);

/// The jobs of a folder, in the order of their names. Empty when the folder can't be read.
std::vector<CJobInfo> ReadJobs(const std::filesystem::path& folder, FileTypeTable& types);

}  // namespace quorvex
