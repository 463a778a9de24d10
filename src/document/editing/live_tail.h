#pragma once

#include <optional>

#include "document/model/paragraph_content.h"

namespace quorvex {

/// A translation has gone on in a paragraph, from `then` to `now`. This is what `other`, which
/// ended as `then` did, would have become by the same strokes. None when the translation has
/// reached back into what the two don't share.
std::optional<ParagraphContent> WithSameLiveTail(ParagraphContent other,
                                                 const ParagraphContent& then,
                                                 const ParagraphContent& now);

}  // namespace quorvex
