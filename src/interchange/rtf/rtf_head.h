#pragma once

#include <string_view>

namespace quorvex {

/// What a file says about itself before its first word.
struct RtfHead {
  enum Kind { kUnknown, kDictionary, kTranscript };

  Kind kind = kUnknown;
  bool names_its_letters = false;  ///< else nobody knows whether it came from DOS
};

RtfHead ReadRtfHead(std::string_view rtf);

}  // namespace quorvex
