#pragma once

#include <filesystem>
#include <string>

namespace quorvex {

/// A transcript that a new translation replaces. It goes to the backup copies of its name, and
/// comes back when nothing comes of the translation.
class ReplacedTranscript {
 public:
  /// False when there is no copy of it, which the user has been told: it stands as it was then.
  bool PutAside(const std::filesystem::path& path);
  bool IsAside() const { return !path_.empty(); }
  void BringBack();

 private:
  std::filesystem::path path_;
  std::string content_;
};

}  // namespace quorvex
