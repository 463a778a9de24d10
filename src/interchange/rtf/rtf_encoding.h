#pragma once

#include <array>
#include <memory>
#include <string>

#include <unicode/ucnv.h>

namespace quorvex {

/// How a file writes its letters as bytes, by the number of a code page: 437 for DOS, 10000 for a
/// Mac.
class RtfEncoding {
 public:
  /// The user's own code page, for files that name none.
  static constexpr int kUsers = 0;
  static constexpr int kLatin = 1252;

  /// A code page that nobody knows counts as the user's.
  explicit RtfEncoding(int code_page);

  /// Whether the byte is the first of two: letters of the Far East take two bytes.
  bool BeginsPair(unsigned char byte) const { return is_first_of_pair_[byte]; }
  char16_t Decode(unsigned char byte) const { return characters_[byte]; }
  char16_t Decode(unsigned char first, unsigned char second) const;

  /// The code page for the charset of a font: 204 is Cyrillic. kUsers when the number means
  /// nothing.
  static int OfCharset(int charset);

 private:
  struct Closer {
    void operator()(UConverter* converter) const { ucnv_close(converter); }
  };

  std::unique_ptr<UConverter, Closer> converter_;
  std::array<char16_t, 256> characters_;
  std::array<bool, 256> is_first_of_pair_{};
};

}  // namespace quorvex
