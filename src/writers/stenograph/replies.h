#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex::stenograph {

/// An answer of a writer of this family.
struct Reply {
  std::uint8_t sequence = 0;  ///< of the request that it answers
  std::uint16_t action = 0;
  std::uint16_t size = 0;  ///< of the data as the writer says; 0: there is nothing to read
  bool intact = false;     ///< the checksum of the data is right
  std::string data = {};
};

/// Finds the replies among what the line brings, noise included.
class ReplyParser {
 public:
  void Add(std::string_view bytes) { buffer_ += bytes; }
  std::optional<Reply> Next();
  void Clear() { buffer_.clear(); }

 private:
  std::string buffer_;
};

/// A file in a writer's memory.
struct ListedFile {
  std::string name;
  int strokes = 0;

  bool IsRealtime() const { return name.starts_with("REALTIME"); }
  /// "001" of "FILE.001"; empty for files without a number.
  std::string Number() const;
};

/// The files in the reply to a list request.
std::vector<ListedFile> ReadFileList(const Reply& reply);

inline constexpr std::size_t kStrokeSize = 4;

/// The keys of a stroke of four bytes, on the wire and in stored files.
StenoKeys DecodeKeys(std::string_view stroke);
/// The keys of several such strokes.
std::vector<StenoKeys> DecodeStrokes(std::string_view strokes);
/// Time of day as time files pack it, in steps of almost two seconds.
StrokeTime DecodeTime(std::uint16_t word);

}  // namespace quorvex::stenograph
