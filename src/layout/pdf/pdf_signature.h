#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "core/result.h"

namespace quorvex {

struct PdfSignature {
  std::filesystem::path certificate;  ///< a .pfx or .p12 file, with the private key
  std::string password;               ///< UTF-8
  std::u16string location;
  std::u16string contact;
};

// A file that is to be signed has these as /ByteRange and so many zero bytes as /Contents.
inline constexpr std::string_view kUnsignedByteRange = "[ 0 9999999999 9999999999 9999999999 ]";
inline constexpr std::size_t kSignatureRoom = 16384;

/// Fills in both. The signature covers every other byte of the file.
Result SignFile(std::string& pdf, const PdfSignature& signature);

}  // namespace quorvex
