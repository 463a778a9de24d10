#pragma once

#include <string>
#include <string_view>

#include "core/text/nearest_letters.h"
#include "document/eng_doc.h"

namespace quorvex {

/// The letters of a transcript in whose place its receivers get a "?". The user sees them as they
/// are, and has to be told.
struct LostLetters {
  explicit LostLetters(CEngDoc& /*document*/) {}

  std::u16string all;
};

/// Text of the transcript as receivers get it: see `ToNearestLetters`.
inline std::string ToReceiversLetters(CEngDoc& document, std::u16string_view text) {
  return ToNearestLetters(text, &document.Get<LostLetters>().all);
}

}  // namespace quorvex
