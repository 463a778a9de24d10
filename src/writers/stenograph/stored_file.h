#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <optional>

#include "core/steno/steno.h"

namespace quorvex::stenograph {

/// The times of stored strokes, which lie in a file of their own: two bytes for each stroke.
class TimeFile {
 public:
  /// Finds the file that belongs to stored notes; there may be none.
  void Open(const std::filesystem::path& notes);
  void Close();

  struct Time {
    StrokeTime time;
    std::int32_t elapsed;  ///< since the first stroke that was asked for
  };
  std::optional<Time> Read(int stroke);

 private:
  std::ifstream file_;
  std::optional<std::int32_t> first_;
};

/// The recording that was made with stored notes; empty when there is none.
std::filesystem::path FindRecording(const std::filesystem::path& notes);

}  // namespace quorvex::stenograph
