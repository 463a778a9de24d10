#pragma once

// What was recognised, as bytes: for the speech file, and between processes.

#include <cstdint>
#include <string>
#include <string_view>

#include "audio/speech/recognizer/recognizer.h"

namespace quorvex {

inline constexpr int kPackedNumberSize = 4;

std::string PackNumber(std::int64_t number);
/// `text` is in the user's code page.
std::string PackText(const std::string& text);
std::string PackUtterance(const Utterance& utterance);

/// Reads packed values. Gives zeros and empty texts once the bytes have run out.
class Unpacker {
 public:
  explicit Unpacker(std::string_view bytes) : bytes_(bytes) {}
  std::int32_t Number();
  std::string Text();
  bool failed() const { return failed_; }

 private:
  std::string_view Take(std::size_t size);

  std::string_view bytes_;
  bool failed_ = false;
};

Utterance UnpackUtterance(Unpacker& from);

}  // namespace quorvex
