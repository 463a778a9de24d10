#pragma once

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "document/files/partial_texts.h"

namespace quorvex {

/// When a transcript was last changed; one that is open is saved for that, unless it is live. The
/// earliest of all times when there is none.
std::filesystem::file_time_type GetLastChange(const std::filesystem::path& transcript);

/// Collects the files made from a transcript that aren't what it is now, and asks whether they may
/// go out: those from before its last change still have what was corrected or redacted since, and
/// others hold only a few of its pages.
class OutdatedTexts {
 public:
  explicit OutdatedTexts(PartialTexts partial = {}) : partial_(std::move(partial)) {}

  void Add(const std::filesystem::path& file, std::filesystem::file_time_type last_change);
  bool MayGoOut() const;

 private:
  PartialTexts partial_;
  std::vector<std::string> old_names_;
  std::vector<std::string> partial_names_;
};

}  // namespace quorvex
