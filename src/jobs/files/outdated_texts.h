#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// When a transcript was last changed; one that is open is saved for that, unless it is live. The
/// earliest of all times when there is none.
std::filesystem::file_time_type GetLastChange(const std::filesystem::path& transcript);

/// Collects the files made from a transcript that are older than its last change, and asks once
/// whether they may go out: they still have what was corrected or redacted since.
class OutdatedTexts {
 public:
  void Add(const std::filesystem::path& file, std::filesystem::file_time_type last_change);
  bool MayGoOut() const;

 private:
  std::vector<std::string> names_;
};

}  // namespace quorvex
