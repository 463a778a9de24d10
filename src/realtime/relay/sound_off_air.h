#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace quorvex {

/// Knows which parts of the recordings were made while output was off. Recordings go on for days,
/// and other stations may be sent the whole file at any time, so the profile keeps this.
class SoundOffAir {
 public:
  using Time = std::chrono::steady_clock::time_point;

  /// To be called every 10 ms or so with the file that is being recorded, if one is. `receiver` is
  /// empty for the switch of all outputs, or the address of one that has been switched alone.
  void Follow(const std::string& receiver, const std::filesystem::path& recording, bool is_off,
              Time now);
  /// Puts silence in the place of what this receiver isn't to hear. `sound` stands in the recording
  /// from `begin` on.
  void Silence(const std::string& receiver, const std::filesystem::path& recording,
               std::uint64_t begin, std::span<char> sound, char silence) const;

 private:
  static constexpr std::uint64_t kOpen = std::numeric_limits<std::uint64_t>::max();
  struct Part {
    std::string receiver;
    std::filesystem::path recording;
    std::uint64_t begin = 0;
    std::uint64_t end = kOpen;
    std::optional<Time> switched_on{};  ///< while the last of it is still being written
  };

  void Load();
  void Keep() const;
  void ForgetDeleted(const std::filesystem::path& recording);

  std::vector<Part> parts_;
  std::filesystem::path recording_;
  bool is_loaded_ = false;
};

}  // namespace quorvex
