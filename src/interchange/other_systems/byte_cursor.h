#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

#include "core/files/bytes.h"

namespace quorvex {

/// Up to `count` bytes from `at` on. There are fewer, or none, where `bytes` ends before.
inline std::string_view BytesAt(std::string_view bytes, std::size_t at,
                                std::size_t count = std::string_view::npos) {
  return bytes.substr(std::min(at, bytes.size()), count);
}

inline std::string_view UpToZero(std::string_view field) {
  return field.substr(0, field.find('\0'));
}

/// Walks through a file that may be cut off anywhere, and never leaves it.
class ByteCursor {
 public:
  static constexpr int kEnd = -1;

  explicit ByteCursor(std::string_view bytes = {}, std::size_t place = 0) : bytes_(bytes) {
    Seek(place);
  }

  bool AtEnd() const { return place_ == bytes_.size(); }
  std::size_t place() const { return place_; }
  std::size_t left() const { return bytes_.size() - place_; }
  std::string_view rest() const { return bytes_.substr(place_); }
  void Seek(std::size_t place) { place_ = std::min(place, bytes_.size()); }

  int Peek(std::size_t ahead = 0) const {
    return ahead < left() ? static_cast<std::uint8_t>(bytes_[place_ + ahead]) : kEnd;
  }
  bool NextIsOneOf(std::string_view set, std::size_t ahead = 0) const {
    return ahead < left() && set.find(bytes_[place_ + ahead]) != std::string_view::npos;
  }

  /// The next byte, or 0 at the end.
  std::uint8_t Take() { return AtEnd() ? 0 : static_cast<std::uint8_t>(bytes_[place_++]); }
  std::string_view Take(std::size_t count) {
    const std::string_view taken = bytes_.substr(place_, count);
    place_ += taken.size();
    return taken;
  }
  /// Two bytes, the lower first.
  unsigned TakeShort() {
    const unsigned low = Take();
    return low | Take() << 8;
  }
  bool TakeIf(int byte) {
    if (Peek() != byte) return false;
    Take();
    return true;
  }
  std::string_view TakeWhile(std::string_view set) { return Take(rest().find_first_not_of(set)); }
  std::string_view TakeUpTo(std::string_view set) { return Take(rest().find_first_of(set)); }
  /// Takes all up to the mark, and the mark itself. Returns what stood before it.
  std::string_view TakeThrough(std::string_view mark) {
    const std::string_view taken = Take(rest().find(mark));
    Take(mark.size());
    return taken;
  }
  std::string_view TakeThrough(char mark) { return TakeThrough({&mark, 1}); }

 private:
  std::string_view bytes_;
  std::size_t place_ = 0;
};

}  // namespace quorvex
