#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace quorvex {

/// What a Stentura does when it starts with a disk in its drive. Places are offsets into the memory
/// for its dictionaries; each line of a message begins with "C" and ends with a line feed.
class LoadScript {
 public:
  /// "BOOT.SYS" on disk 1, "BOOT1.SYS" on disk 2, and so on.
  static std::string FileName(int disk);

  void Erase(std::uint32_t end);
  void Show(std::string_view message);
  void PutFile(std::uint32_t place, std::uint32_t area_end, std::uint32_t area_start,
               std::string_view file_name);
  /// Asks for that disk and goes on with its script.
  void GoOnWith(int disk);
  void End();

  const std::string& bytes() const { return bytes_; }

 private:
  void Add(char type, std::string_view content);

  std::string bytes_;
};

}  // namespace quorvex
