#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "core/result.h"

namespace quorvex {

// A backup on removable disks, which take turns in one folder. Disk 1 has the list of all files,
// unless it is the only one. Every later disk has a marker with its number, which is empty on the
// last. The files follow each other as the list has them, and one that doesn't fit goes on under
// the same name on the next disk.

/// Files are cut only between blocks of this size.
inline constexpr std::size_t kDiskBlock = 32768;

/// The path of a disk's marker, "DISKETTE.2". For disk 1 it is that of the list.
std::filesystem::path GetMarkerPath(const std::filesystem::path& folder, int disk);
bool IsMarker(const std::filesystem::path& file);
/// The numbers of the markers in a folder, in ascending order.
std::vector<int> FindMarkers(const std::filesystem::path& folder);

Result WriteDiskList(const std::filesystem::path& folder,
                     const std::vector<std::filesystem::path>& files);
/// Names as PathText writes them, each once. One that would lead out of its folder is left out.
std::vector<std::string> ReadDiskList(const std::filesystem::path& folder);

Result WriteMarker(const std::filesystem::path& folder, int disk, bool is_last);
bool IsLastDisk(const std::filesystem::path& folder, int disk);

/// Asks for a disk by the text of a string with the number behind it, and names the folder: until
/// the user has set one, it is on the hard disk. False when cancelled.
bool AskForDisk(int prompt, int disk, const std::filesystem::path& folder);

}  // namespace quorvex
