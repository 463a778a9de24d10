#pragma once

#include <filesystem>
#include <optional>

#include "core/files/descriptor.h"

namespace quorvex {

/// Knows after a crash how many strokes of a job's notes had been translated when something went
/// out last: receivers lack the text of the others. As `HeldWordsFile`, it only outlives the
/// program.
class TranslatedNotes {
 public:
  /// Opens the file of the program that ran before.
  void Open(const std::filesystem::path& file);

  /// Tells how many strokes of these notes have been translated. Their text may go out from now on.
  void Set(const std::filesystem::path& notes, int strokes);
  /// To be called before anything goes out.
  void Keep();
  /// The number for these notes when the program died. None when nobody knows.
  std::optional<int> Count(const std::filesystem::path& notes) const;

 private:
  struct Translated {
    std::filesystem::path notes;
    int strokes = 0;

    bool operator==(const Translated&) const = default;
  };

  std::filesystem::path path_;
  Descriptor file_;  ///< none until something is written
  Translated now_;
  Translated kept_;
  Translated left_;  ///< by the program that ran before
};

}  // namespace quorvex
