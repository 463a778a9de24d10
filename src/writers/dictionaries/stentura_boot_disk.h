#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "writers/dictionaries/load_script.h"

namespace quorvex {

/// Makes the disks from which a Stentura writer loads a personal dictionary, asking for one after
/// the other. A disk gets its script last: the first one erases the writer's dictionary, and must
/// not do so unless there is something to load.
class CStenturaBootDisk {
 public:
  /// The name of the pair of files that goes to the writer.
  static constexpr std::string_view kDictionaryName = "PERDICT$";

  enum Outcome {
    kDone = 0,
    kFailed = -1,  ///< cancelled, or the user has been told why
    kFileTooLarge = -2,
    kPairTooLarge = -3,
  };

  /// Where the pair lies: see CStenturaDix.
  void SetSourceFolder(const std::filesystem::path& folder) { source_ = folder; }
  /// A dictionary beyond the writer's memory is refused before a disk is asked for; that is for the
  /// caller to tell.
  Outcome Build(const std::filesystem::path& destination);

  /// The destination is a folder that is there anyway: no disk is asked for before it is full.
  bool has_folder = false;
  std::uint32_t memory_size = 0x200000;
  /// The free bytes of the disk in the drive; nothing without a disk.
  std::function<std::optional<std::uint64_t>(const std::filesystem::path&)> free_space = FreeSpace;

 private:
  struct SourceFile {
    std::string name;
    std::string content;
    std::uint32_t place = 0;  ///< in the writer's memory
  };

  static std::optional<std::uint64_t> FreeSpace(const std::filesystem::path& folder);

  bool WriteDisks(SourceFile& nodes, SourceFile& texts, int entries);
  bool StartDisk();
  bool WaitForDisk();
  bool HoldsEarlierScript() const;
  bool PlaceFile(SourceFile& file);
  bool WriteToDisk(std::string_view name, std::string_view content);
  bool FinishDisk();

  std::filesystem::path source_;
  std::filesystem::path destination_;
  int disk_ = 0;
  std::uint64_t free_ = 0;
  LoadScript script_;
  std::vector<std::filesystem::path> unfinished_;  ///< files on a disk that has no script yet
  std::uint32_t next_place_ = 0;
  std::uint32_t area_end_ = 0;
};

}  // namespace quorvex
