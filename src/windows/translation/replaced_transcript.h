#pragma once

#include <filesystem>
#include <string>

namespace quorvex {

/// A transcript that is replaced by a new translation. It is moved to the backup copies of its
/// name, and is restored if the translation doesn't take place.
class ReplacedTranscript {
 public:
  /// Moves the transcript to the backup copies. If that fails, the transcript is unchanged, the
  /// user is told, and it returns false.
  bool PutAside(const std::filesystem::path& path);
  bool IsAside() const { return !path_.empty(); }
  void BringBack();

 private:
  std::filesystem::path path_;
  std::string content_;
};

}  // namespace quorvex
