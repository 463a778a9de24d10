#pragma once

#include <string_view>

#include "editor/edit_session.h"

namespace quorvex {

// An automatic index stands between two comments, by which the next one finds it.

inline constexpr std::u16string_view kIndexStart = u"<<INDEX START>>";
inline constexpr std::u16string_view kIndexEnd = u"<<INDEX END>>";

/// The last paragraph of the index that begins with this one; none when no index begins here.
CParagraph* FindEndOfIndex(CParagraph& paragraph);

/// If the transcript has an index, asks whether it is to go, and removes it as one step.
void OfferToRemoveIndex(EditSession& edit);

}  // namespace quorvex
