#pragma once

#include <cstddef>
#include <filesystem>
#include <map>
#include <string>

namespace quorvex {

/// Where the stream of a session has ended.
struct StreamEnd {
  std::size_t place = 0;
  /// How far receivers may have it. After a crash that is beyond `place`.
  std::size_t reach = 0;

  bool operator==(const StreamEnd&) const = default;
};

/// Where the streams of this computer's sessions have ended, by the names of these. A tablet that
/// has slept asks for what follows the bytes that it has, whether the program was left or has
/// crashed meanwhile.
class StreamEnds {
 public:
  /// Reads where today's streams have ended from this file, and keeps it there from now on. Without
  /// this call it goes with the program.
  void KeepIn(const std::filesystem::path& file);

  StreamEnd Find(const std::u16string& name) const;
  void Note(const std::u16string& name, const StreamEnd& end);
  /// To be called before a part of the stream is sent. Now and then it is written down, in case the
  /// program crashes.
  void NoteSending(const std::u16string& name, std::size_t begin, std::size_t end);

 private:
  std::filesystem::path file_;
  std::map<std::u16string, StreamEnd> ends_;
};

}  // namespace quorvex
