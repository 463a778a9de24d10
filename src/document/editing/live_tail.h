#pragma once

#include <optional>

#include "document/model/paragraph_content.h"

namespace quorvex {

/// A translation has gone on in a paragraph and changed it from `then` to `now`. The function
/// applies the same change to `other`, which has the same end as `then`. It returns nothing when
/// the translation has also changed text that the two don't share.
std::optional<ParagraphContent> WithSameLiveTail(ParagraphContent other,
                                                 const ParagraphContent& then,
                                                 const ParagraphContent& now);

/// The same for what somebody has corrected, when `other` has the same start as `then`.
std::optional<ParagraphContent> WithSameStart(ParagraphContent other, const ParagraphContent& then,
                                              const ParagraphContent& now);

}  // namespace quorvex
