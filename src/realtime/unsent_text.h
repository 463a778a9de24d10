#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

// Text that was written for receivers and waits to go out: the last words, while they may still be
// corrected. A crash must not keep it from them. Files don't say which text was on air, so what
// waits is found again by its place and its letters.

struct UnsentText {
  int to_end = 0;  ///< characters from its first one to the end of the transcript
  std::u16string text;

  bool operator==(const UnsentText&) const = default;
};

/// What waits behind the last character that has gone out, the last text first.
std::vector<UnsentText> ReadUnsentText(const CDocHandle& sent);
/// Marks it as on air, and returns the character before it. Text that somebody has changed since
/// stays as it is.
std::optional<CDocHandle> FindUnsentText(CEngDoc& document, const std::vector<UnsentText>& unsent);

/// The last character, from this one on, before text that was on air.
CDocHandle FindLastUnknown(const CDocHandle& from);
/// Nobody knows any more who has the text between these characters, without the first.
void ForgetAirMarks(const CDocHandle& from, const CDocHandle& to);

}  // namespace quorvex
