#include "jobs/files/earlier_part.h"

#include <algorithm>
#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>

#include "audio/files/wave_head.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "jobs/files/file_steps.h"
#include "writers/notes/stroke_file.h"

namespace quorvex {

namespace fs = std::filesystem;

namespace {

/// The notes or the recording in whose place a file of some length would come.
class GrownFile {
 public:
  GrownFile(const fs::path& file, std::uint64_t coming) : coming_(coming) {
    if (GetFileSize(file) <= coming) return;
    if (HasExtension(file, "wav")) {
      const auto head = ReadWaveHead(file);
      if (!head) return;
      sound_ = static_cast<std::uint64_t>(head->start);
    } else if (!HasExtension(file, "not")) {
      return;
    }
    file_.open(file, std::ios::binary);
    goes_on_ = sound_ > 0 || (Read(0, StrokeFile::kMark.size()) && StrokeFile::IsNotes(present_));
  }

  /// Whether it is longer, and may begin with that one.
  bool GoesOn() const { return goes_on_; }

  /// Whether it has these bytes at a place, but for what tells of the state of notes or sound.
  bool Has(std::uint64_t at, std::string_view bytes) {
    if (!Read(at, bytes.size())) return false;
    if (present_ == bytes) return true;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
      if (present_[i] != bytes[i] && !IsOfState(at + i)) return false;
    }
    return true;
  }

 private:
  bool Read(std::uint64_t at, std::size_t count) {
    present_.resize(count);
    file_.seekg(static_cast<std::streamoff>(at));
    return file_.read(present_.data(), std::ssize(present_)).good();
  }

  /// Strokes begin with marks of the session. In front of the sound stand its sizes, and behind an
  /// odd number of bytes one more.
  bool IsOfState(std::uint64_t at) const {
    if (sound_ == 0) return at >= StrokeFile::kMark.size() && at % sizeof(StrokeRecord) == 0;
    constexpr std::uint64_t kFormat = 8;
    constexpr std::uint64_t kBehindFormat = 36;
    return (at >= kFormat / 2 && at < kFormat) || (at >= kBehindFormat && at < sound_) ||
           at + 1 == coming_;
  }

  std::ifstream file_;
  std::string present_;
  std::uint64_t coming_;
  std::uint64_t sound_ = 0;  ///< where it begins in a recording
  bool goes_on_ = false;
};

}  // namespace

bool IsEarlierPart(const fs::path& coming, const fs::path& present) {
  // Nobody waits until hours of sound are compared.
  constexpr std::uint64_t kPiece = 1 << 20;
  if (!IsRegularFile(coming)) return false;
  const std::uint64_t length = GetFileSize(coming);
  GrownFile grown(present, length);
  std::ifstream file(coming, std::ios::binary);
  const auto has = [&](std::uint64_t from, std::uint64_t to) {
    std::string bytes(to - from, '\0');
    file.seekg(static_cast<std::streamoff>(from));
    return file.read(bytes.data(), std::ssize(bytes)) && grown.Has(from, bytes);
  };
  const std::uint64_t first = std::min(length, kPiece);
  return grown.GoesOn() && has(0, first) && has(std::max(first, length - first), length);
}

bool IsEarlierPart(ZipReader& archive, const ZipItem& coming, const fs::path& present) {
  GrownFile grown(present, coming.size);
  std::uint64_t at = 0;
  return grown.GoesOn() && archive.Read(coming, [&](std::string_view piece) {
    const bool has = grown.Has(at, piece);
    at += piece.size();
    return has;
  });
}

}  // namespace quorvex
