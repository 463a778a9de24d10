#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace quorvex {

/// To be called for a text or PDF that holds only a part of its transcript, such as a few pages. It
/// may have the name of the whole one.
void KeepAsPartialText(const std::filesystem::path& file);

/// The files for which that was done up to now, wherever they are and whatever they are called
/// since. One that was written again is another file.
class PartialTexts {
 public:
  PartialTexts();
  bool Hold(const std::filesystem::path& file) const;

 private:
  std::vector<std::string> marks_;
};

}  // namespace quorvex
