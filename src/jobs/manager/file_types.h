#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

struct FileTypeEntry {
  std::string extension;
  std::string description;  ///< "[qvx] Transcript"
};

/// The kinds of files that have been met. A job lists its files in this order.
class FileTypeTable {
 public:
  FileTypeTable();

  /// What the system calls a kind that isn't one of ours; empty when it doesn't know.
  std::function<std::string(const std::string& extension)> ask_system;

  /// The place of a kind in entries(), by its extension in whatever letter case. An unknown one is
  /// added.
  int FindFileType(std::string_view extension);
  const std::string& GetFileTypeDescription(std::string_view extension);
  const std::vector<FileTypeEntry>& entries() const { return entries_; }

  /// Tells the user that a command needs a file of this kind.
  void TellOfNeededType(std::string_view extension);

 private:
  std::string Describe(const std::string& extension) const;

  std::vector<FileTypeEntry> entries_;
};

bool IsAudioOrVideo(std::string_view extension);
inline constexpr std::string_view kAudioAndVideoTypes = "WAV,AVI,VPS,DRA";

/// Whether an extension is in a list such as "WAV, mp3".
bool IsListedType(std::string_view list, std::string_view extension);

}  // namespace quorvex
